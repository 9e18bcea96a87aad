#include "game/hud/show/token.h"

#include <gtest/gtest.h>

#include "tests/game/ui_kits/show/shown_kit.h"

namespace kav {
namespace {

TEST(Token, HealthHasItsColoursAndTheFallenAreCrossedOut) {
  ShownKit shown;
  auto& token = shown.root.make<Token>(shown.kit);
  token.place({0, 0}, {52, 58});
  for (const auto& [health, color] : {std::pair{0.9, C_GOOD}, {0.5, C_WARN}, {0.2, C_DANGER}}) {
    token.show({.health = health});
    EXPECT_TRUE(shown.shows(color)) << health;
  }
  token.show({.health = 0.9, .down = true});
  EXPECT_TRUE(shown.shows(C_DANGER));
  EXPECT_FALSE(shown.shows(C_GOOD));
}

}  // namespace
}  // namespace kav
