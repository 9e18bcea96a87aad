/*
 * Checks the names of keys that a player reads, by action and inside a text, against the control
 * scheme and the letters of the keyboard.
 */
#include "game/controls/show/key_names.h"

#include <gtest/gtest.h>

#include "tests/engine/show/devices.h"

namespace kav {
namespace {

TEST(KeyNames, AreWhatStandsOnThePlayersOwnKeys) {
  const KeyNames us, french{.letters = engine::FRENCH}, bepo{.letters = engine::BEPO};
  const KeyNames pad{ControlScheme::PAD, engine::FRENCH}, touch{ControlScheme::TOUCH, engine::FRENCH};
  const struct {
    Action action;
    std::string_view us, french, bepo, pad, touch;
  } actions[]{{Action::SAIL_UP, "W", "Z", "É", "LS", "SAILS"},
              {Action::CUT, "Hold C", "Hold C", "Hold X", "Hold B", "CUT"},
              {Action::SHIELD, "Q", "A", "B", "X", "SHIELD"},
              {Action::REPAIR, "R", "R", "O", "A", "REPAIR"},
              {Action::MAP, "Tab", "Tab", "Tab", "View", "MAP"}};
  for (const auto& row : actions) {
    EXPECT_EQ(us.of(row.action), row.us);
    EXPECT_EQ(french.of(row.action), row.french);
    EXPECT_EQ(bepo.of(row.action), row.bepo);
    EXPECT_EQ(pad.of(row.action), row.pad);
    EXPECT_EQ(touch.of(row.action), row.touch);
  }
  // Only brackets mark a key: [A] and [M] become Q and the comma on a French keyboard, while the
  // bare A before HUNDRED stays. A gamepad ignores the letters, so its [A] is left as it is below.
  EXPECT_EQ(french.in("A HUNDRED SHIPS: [A] / [D], [Tab] or [M]"), "A HUNDRED SHIPS: Q / D, Tab or ,");
  EXPECT_EQ(pad.in("[A]"), "A") << "a gamepad's own button";
}

}  // namespace
}  // namespace kav
