// What a ship, her captain and her crew can be made to look like. It changes nothing in play.
#pragma once

#include "game/rules/words.h"

namespace kav {

// A look's place is its number on the wire. Whoever adds one is led by the compiler to all that it needs.
enum class Look { CLASSIC, KRAKEN, DAVY_JONES };
inline constexpr auto LOOKS = engine::ALL<Look>;
inline constexpr engine::Words<Look> LOOK_WORDS{"classic", "kraken", "davy_jones"};
constexpr std::string_view word(Look look) { return LOOK_WORDS[look]; }

// One that only a newer game knows is the classic one.
constexpr Look known_look(std::uint8_t number) {
  return number < LOOKS.size() ? static_cast<Look>(number) : Look::CLASSIC;
}
constexpr Look known_look(std::string_view word) { return kind_of(LOOK_WORDS, word).value_or(Look::CLASSIC); }

// Those of ship, captain and crew, by their numbers: whoever only passes them on needn't know them.
using Looks = std::array<std::uint8_t, 3>;

template <class T>
using ByLook = engine::ByKind<Look, T>;

}  // namespace kav
