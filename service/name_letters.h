// Which names captains may have, and which are taken for each other.
//
// A name has 3 to 16 letters, digits and blanks, written as people write at home: in one alphabet, or in those that go
// together, as Japanese ones do. In alphabets without capitals a sign may be a word, and a single one is enough: 李.
//
// Two names look alike if they do as they are written, or in capitals. Inside their own alphabet people tell letters
// apart, so Hưng isn't Hùng. But nobody tells I from l, or an A from the Cyrillic one.
//
// What looks alike and which alphabets go together comes from Unicode, through ICU, and changes with it. So nobody
// stores what he hears here, and captains keep the names that they have.
#pragma once

#include <string>
#include <string_view>

namespace kav::service {

// Whether people write names with it today, and the game's fonts have it.
bool is_in_use(char32_t letter);

// What is wrong with a name as `engine::composed()` gives it, in a word; "": nothing.
std::string_view fault_of_letters(std::string_view name);

// What a name looks like. Two that have either in common are taken for each other.
struct Likeness {
  std::string written, capitals;
};
Likeness likeness(std::string_view name);

}  // namespace kav::service
