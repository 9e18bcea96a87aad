#include "game/online/server_events.h"

#include <gtest/gtest.h>

#include "tests/game/naval/sea.h"
#include "tests/game/world/maps.h"

namespace kav {
namespace {

TEST(ServerEvents, AreToldWhenTheShipsAreWhereTheyHappened) {
  Sea sea(Mode::QUICK, 3, World(map_with(Mode::QUICK, {})), Role::REPLICA);
  std::vector<std::string> told;
  sea.events.shield_broke.connect([&](Ship& ship) { told.push_back(fmt::format("broke {}", ship.id())); });
  sea.events.upgraded.connect([&](const Upgrade& news) { told.push_back(fmt::format("better {}", news.ship.id())); });
  sea.events.looted.connect([&](const Looted&) { told.emplace_back("looted"); });
  sea.events.crew_lost.connect([&](Ship&, int left) { told.push_back(fmt::format("crew {}", left)); });
  using Lines = std::vector<std::string>;

  const Timeline time;
  const ShownFleet fleet(sea, time);
  ServerEvents events(sea, fleet);
  events.add({.step = 50, .event = wire::ShieldBroke{1}});
  events.add({.step = 51, .event = wire::ShieldBroke{200}});  // no such ship
  events.add({.step = 52, .event = wire::Upgrade{.ship = 1}});
  events.add({.step = 52, .event = wire::Upgrade{.ship = 0}});
  events.add({.step = 52, .event = wire::Looted{.ship = 0}});
  events.add({.step = 52, .event = wire::CrewLost{0, 1}});
  events.tell(49.9);
  EXPECT_EQ(told, (Lines{"better 0", "looted", "crew 1"})) << "what befalls himself is there at once, and in order";
  events.tell(50.0);
  EXPECT_EQ(told.back(), "broke 1");
  events.tell(60.0);
  EXPECT_EQ(told.back(), "better 1");

  for (int i = 0; i < 401; ++i) events.add({.step = 100, .event = wire::ShieldBroke{2}});
  events.tell(60.0);
  EXPECT_EQ(told.size(), 5u + 401u) << "a backlog isn't kept";
}

TEST(ServerEvents, TellTheCaptainWhatHeGotAndWhatWasRefused) {
  Sea sea(Mode::QUICK, 3, World(map_with(Mode::QUICK, {})), Role::REPLICA);
  std::vector<std::string> told;
  sea.events.looted.connect([&](const Looted& news) { told.push_back(fmt::format("got {}", news.items.size())); });
  sea.events.leveled_up.connect([&](Ship&, int level) { told.push_back(fmt::format("level {}", level)); });
  sea.events.supply_full.connect(
      [&](const LootEntity& barrel, Ship&) { told.emplace_back(word(barrel.items[0].type)); });
  sea.events.crew_lost.connect([&](Ship&, int left) { told.push_back(fmt::format("crew {}", left)); });
  sea.events.supply_refused.connect([&](const SupplyRefusal& news) { told.emplace_back(REFUSAL_WORDS[news.why]); });
  const Timeline time;
  const ShownFleet fleet(sea, time);
  ServerEvents events(sea, fleet);
  const auto tell_all = [&](double step) {
    events.add({.step = 100, .event = wire::Looted{.ship = 0, .results = {LootResult()}}});
    events.add({.step = 100, .event = wire::LeveledUp{0, 2}});
    events.add({.step = 100, .event = wire::SupplyFull{0, Supply::REPAIR_BIG}});
    events.add({.step = 100, .event = wire::SupplyRefused{.ship = 0, .why = Refusal::HOOKED}});
    events.add({.step = 100, .event = wire::CrewLost{0, 1}});
    events.tell(step);
    return std::exchange(told, {});
  };
  using Lines = std::vector<std::string>;
  EXPECT_EQ(tell_all(110.0), (Lines{"got 1", "level 2", "repair_big", "hooked", "crew 1"}));
  EXPECT_EQ(tell_all(400.0), (Lines{"got 1", "level 2"})) << "after a break of the link";
}

}  // namespace
}  // namespace kav
