// What must not be guessed. Whoever holds a secret never logs it.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

std::string random_bytes(std::size_t size);
std::string random_letters(std::string_view of, std::size_t size);
std::string new_token();  // 128 random bits as 32 hexadecimal digits, lower case

using Secret = std::array<std::uint64_t, 2>;
Secret new_secret();

// SipHash-2-4 of a number, in some nanoseconds. Whoever has seen the hashes of any others can't tell this one, nor with
// which secret they were made.
std::uint64_t keyed_hash(const Secret& secret, std::uint64_t number);

// Of a password, which takes a tenth of a second, so that nobody who has the hashes finds it out by trying all words.
std::string slow_hash(std::string_view password, std::string_view salt);

// Takes the same time wherever they differ, so that nobody can find out a secret letter by letter.
bool is_same_secret(std::string_view a, std::string_view b);
void wipe(std::string& secret);  // and leaves it empty

}  // namespace engine
