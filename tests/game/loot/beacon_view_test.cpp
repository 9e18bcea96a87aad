#include "game/loot/beacon_view.h"

#include <gtest/gtest.h>

#include "tests/game/naval/sea.h"

namespace kav {
namespace {

TEST(BeaconView, TellsACaptainWhatIsWorthHisWay) {
  Sea sea(Mode::PRACTICE, 2);
  Ship &captain = sea.sim.ships()[0], &other = sea.sim.ships()[1];
  Rules::apply_item(captain.state, Items::make(ItemType::SPYGLASS, 0, 2));
  const auto with = [](int spyglass) {
    LootEntity barrel{.kind = LootKind::BARREL};
    barrel.items.push_back(Items::make(ItemType::SPYGLASS, 0, spyglass));
    return barrel;
  };
  EXPECT_EQ(beacon_view(with(3), &captain), BeaconView::NORMAL);
  EXPECT_EQ(beacon_view(with(1), &captain), BeaconView::FADED);
  EXPECT_EQ(beacon_view(with(1), nullptr), BeaconView::NORMAL) << "who watches sees all of them";

  LootEntity thrown = with(1);
  thrown.dropper = captain.id();
  EXPECT_EQ(beacon_view(thrown, &captain), BeaconView::HIDDEN);
  EXPECT_EQ(beacon_view(thrown, &other), BeaconView::NORMAL) << "he has none";
  thrown = with(3);
  thrown.dropper = captain.id();
  thrown.ignores_dropper = true;
  EXPECT_EQ(beacon_view(thrown, &captain), BeaconView::HIDDEN) << "he can't take it yet";
}

}  // namespace
}  // namespace kav
