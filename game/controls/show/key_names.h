// What texts call whatever the player presses.
//
// Keys are bound by their place and called by what stands on them: the one that raises the sails is W on a US keyboard
// and Z on a French one. So a text says [W], as on a US keyboard, and what stands on the player's own is put there.
#pragma once

#include "engine/show/display.h"
#include "game/controls/show/player_actions.h"
#include "game/rules/words.h"

namespace kav {

enum class ControlScheme { KBM, TOUCH, PAD };
inline constexpr std::array<std::string_view, 3> CONTROL_SCHEME_WORDS{"kbm", "touch", "pad"};
constexpr std::string_view word(ControlScheme c) { return word_of(CONTROL_SCHEME_WORDS, c); }

struct KeyNames {
  ControlScheme scheme = ControlScheme::KBM;
  engine::KeyLetters letters = engine::US_LETTERS;  // of his keyboard, whatever he uses
  bool operator==(const KeyNames&) const = default;

  std::string of(Action action) const;           // as a keycap shows it: "F", "Hold C", "RB", "SAILS"
  std::string cap(std::string_view name) const;  // "W": "Z"; "Tab" and a gamepad's "A" stay what they are
  std::string in(std::string_view text) const;   // "[W] / [S]": "Z / S"
};

}  // namespace kav
