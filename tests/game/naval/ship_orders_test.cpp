#include "game/naval/ship_orders.h"

#include <gtest/gtest.h>

#include "tests/game/naval/sea.h"
#include "tests/game/world/maps.h"

namespace kav {
namespace {

using engine::Vec3;
using Refused = OrderRefusal;

// The ship lies at the origin and looks along +z, so that port is toward +x; the other one lies 40 m ahead.
struct Bridge : Sea {
  explicit Bridge(Mode mode = Mode::PRACTICE) : Sea(mode, 2, World(map_with(mode, {}))) {
    ship.teleport({0.0f, 0.0f}, 0.0);
    other.teleport({0.0f, 40.0f}, 0.0);
    ship.state.harpoons = {{}};
  }
  Ship &ship = sim.ships()[0], &other = sim.ships()[1];
  DirectOrders orders{sim, combat, ship};
};

TEST(ShipOrders, AHarpoonIsRefusedWithTheReason) {
  const struct {
    Refused why;
    void (*hinder)(Bridge&);
  } cases[] = {
      {Refused::NONE, [](Bridge&) {}},
      {Refused::BUSY, [](Bridge& b) { b.ship.locked = true; }},
      {Refused::NO_HARPOON, [](Bridge& b) { b.ship.state.harpoons.clear(); }},
      {Refused::TARGET_SPARED, [](Bridge& b) { b.other.guard.no_hook = true; }},
      {Refused::TARGET_BUSY, [](Bridge& b) { b.other.locked = true; }},
      {Refused::TARGET_FAR,
       [](Bridge& b) {
         b.other.teleport({0.0f, -80.0f}, 0.0);
       }},
      {Refused::TARGET_NOT_AHEAD,
       [](Bridge& b) {
         b.other.teleport({0.0f, -30.0f}, 0.0);
       }},
      {Refused::HARPOON_RELOADING, [](Bridge& b) { b.ship.state.harpoons[0].reload = 1.0; }},
      {Refused::TARGET_OUT_OF_REACH,
       [](Bridge& b) {
         b.other.teleport({67.0f, 25.0f}, 0.0);
       }},
  };
  for (const auto& [why, hinder] : cases) {
    Bridge bridge;
    hinder(bridge);
    EXPECT_EQ(bridge.orders.harpoon(&bridge.other), why) << static_cast<int>(why);
    EXPECT_EQ(bridge.combat.projectiles().size(), why == Refused::NONE ? 1u : 0u) << static_cast<int>(why);
  }
  EXPECT_EQ(Bridge().orders.harpoon(nullptr), Refused::NO_TARGET);
  EXPECT_EQ(Bridge(Mode::HARBOR).orders.harpoon(nullptr), Refused::IN_HARBOUR);
}

TEST(ShipOrders, ABroadsideGoesToTheShipThatIsMeantElseToThePoint) {
  Bridge bridge;
  const Vec3 abeam(50.0f, 0.0f, 0.0f);
  EXPECT_EQ(bridge.orders.fire(Side::PORT, {abeam, &bridge.other}), Refused::OUT_OF_ARC);
  bridge.ship.locked = true;
  EXPECT_EQ(bridge.orders.fire(Side::PORT, {abeam}), Refused::BUSY);
  bridge.ship.locked = false;
  EXPECT_EQ(bridge.orders.fire(Side::PORT, {abeam}), Refused::NONE);
  EXPECT_EQ(bridge.orders.fire(Side::PORT, {abeam}), Refused::CANNONS_RELOADING);
  bridge.ship.state.cannons_port.clear();
  EXPECT_EQ(bridge.orders.fire(Side::PORT, {abeam}), Refused::NO_CANNONS);
}

}  // namespace
}  // namespace kav
