#include "game/hud/show/level_up.h"

#include <gtest/gtest.h>

namespace kav {
namespace {

TEST(LevelUp, CountsEverySlotThatIsEmptyOrTooPoor) {
  ShipState ship = Rules::new_ship(0, "Test", Controller::PLAYER);
  ship.cannons_port = {{1}};
  ship.cannons_starboard.clear();
  ship.harpoons = {{1}};
  const LevelUpProgress progress = Rules::level_up_progress(ship);
  EXPECT_EQ(slots_left(progress), 3);
  EXPECT_EQ(level_up_share(ship), 0.0);
  EXPECT_EQ(upgrade_text(progress), "Upgrade every weapon to Lv 2");
  EXPECT_EQ(rule_note(progress, "Quick Match"), "");
  ship.harpoons = {{2}};
  EXPECT_NEAR(level_up_share(ship), 1.0 / 3.0, 1e-9);

  const LevelUpProgress easy{.need_cannon = 4, .need_harpoon = 3};
  EXPECT_EQ(upgrade_text(easy), "Cannons to Lv 4, harpoons to Lv 3");
  EXPECT_EQ(rule_note(easy, "Quick Match"), "Quick Match: harpoons Lv 3 are enough");
}

}  // namespace
}  // namespace kav
