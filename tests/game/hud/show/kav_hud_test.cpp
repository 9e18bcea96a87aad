#include "game/hud/show/kav_hud.h"

#include <gtest/gtest.h>

#include "engine/show/ui/layout_check.h"
#include "game/hud/show/hud_controls.h"
#include "tests/engine/show/devices.h"
#include "tests/game/naval/sea.h"
#include "tests/game/ui_kits/show/shown_kit.h"

namespace kav {
namespace {

using engine::Control, engine::Label, engine::Vec2;

constexpr double FRAME = 1.0 / 60.0;

// A match as its player reads it.
struct Bridge {
  explicit Bridge(Mode mode = Mode::QUICK) : sea(mode, 6) {
    camera.listen(sea.events, sea.sim.view);
    hud.listen(sea.events, input);
    hud.set_shown(true);
    input.capture_mouse(true);
    for (Ship& other : sea.sim.ships()) other.teleport({0.0f, 300.0f * static_cast<float>(other.id())}, 0.0);
    sea.storm.start();
    run(0.2);
  }

  void look(double seconds) {
    for (int i = 0; i < std::lround(seconds / FRAME); ++i) {
      camera.frame(FRAME);
      hud.frame(FRAME);
      shown.ui.frame(FRAME);
    }
  }
  void run(double seconds) {
    for (int i = 0; i < std::lround(seconds / STEP); ++i) {
      sea.step();
      look(STEP);
    }
  }
  void level(Ship& of, int to) {
    of.state.level = to;
    of.refresh();
    const ShipCaps caps = Rules::caps(to);
    for (auto* slots : {&of.state.cannons_port, &of.state.cannons_starboard}) slots->clear();
    of.state.harpoons.clear();
    for (int i = 0; i < caps.cannons_per_side; ++i) {
      of.state.cannons_port.push_back({to});
      of.state.cannons_starboard.push_back({to});
    }
    for (int i = 0; i < caps.harpoons; ++i) of.state.harpoons.push_back({to});
    of.state.crew.clear();
    for (int i = 0; i < caps.crew; ++i) of.state.crew.push_back({DECK.crew_hp, Weapon::RIFLE});
  }
  void hook(Ship& attacker, Ship& victim) {
    attacker.teleport(victim.pos2() - Vec2(0.0f, 40.0f), 0.0);
    attacker.state.harpoons = {{}};
    ASSERT_TRUE(sea.combat.fire_harpoon(attacker, victim));
    run(1.2);
    ASSERT_TRUE(sea.combat.held(victim));
  }

  const Label* label(std::string_view text) { return label(shown.ui.layer(10), text); }
  static const Label* label(const Control& below, std::string_view text) {
    if (const auto* same = dynamic_cast<const Label*>(&below); same && same->text() == text) return same;
    for (const auto& child : below.children()) {
      if (const Label* found = Bridge::label(*child, text)) return found;
    }
    return nullptr;
  }

  // All that stands in a readout now, from left to right and down.
  std::string words(std::string_view readout) { return words(*shown.ui.layer(10).find(readout)); }
  static std::string words(const Control& below) {
    if (!below.shown()) return "";
    std::string all;
    if (const auto* label = dynamic_cast<const Label*>(&below)) all = label->text();
    for (const auto& child : below.children()) {
      const std::string more = words(*child);
      if (!all.empty() && !more.empty()) all += " | ";
      all += more;
    }
    return all;
  }

  ShownKit shown;
  Sea sea;
  Ship &ship = sea.sim.ships()[0], &enemy = sea.sim.ships()[1];
  engine::TestDisplay display;
  engine::CameraView view;
  engine::Actions actions = default_actions();
  Camera camera{view,
                sea.sim,
                sea.boarding,
                actions,
                {[](double, double) { return 0.0; }, [](const Vec2&) { return -10.0; },
                 [](const Ship& s) {
                   return ShipPose{s.pos2(), s.yaw()};
                 }}};
  DirectOrders orders{sea.sim, sea.combat, ship};
  Input input{sea.sim, orders, camera, actions, display};
  Hud hud{shown.ui, shown.kit, sea, view, camera, input};
};

TEST(Hud, FitsEveryWindowInEveryMoment) {
  const std::pair<std::string_view, std::function<void(Bridge&)>> moments[] = {
      {"a new ship", [](Bridge&) {}},
      {"a ship with all it can carry",
       [](Bridge& bridge) {
         bridge.level(bridge.ship, 4);
         bridge.ship.state.supplies = {2, 2, 2, 2};
         bridge.ship.state.captain.hp = 50.0;
         bridge.input.say("Turn your bow toward them: the harpoon only fires forward");
       }},
      {"a raised spyglass", [](Bridge& bridge) { bridge.camera.set_spyglass(2); }},
      {"harpooned", [](Bridge& bridge) { bridge.hook(bridge.enemy, bridge.ship); }},
      {"in a deck battle",
       [](Bridge& bridge) {
         bridge.level(bridge.ship, 4);
         bridge.level(bridge.enemy, 4);
         bridge.sea.boarding.start(bridge.enemy, bridge.ship);
       }},
      {"in the storm",
       [](Bridge& bridge) {
         bridge.sea.storm.tick(300.0);
         bridge.ship.teleport({0.0f, static_cast<float>(bridge.sea.storm.safe_radius()) + 900.0f}, 0.0);
       }},
      {"the chart", [](Bridge& bridge) { bridge.hud.open_chart(true); }},
      {"the chart and the fullest log",
       [](Bridge& bridge) {
         bridge.level(bridge.ship, 3);
         bridge.ship.state.cannons_port.pop_back();
         bridge.ship.state.plating = bridge.ship.state.crew_armor = bridge.ship.state.captain_armor = 4;
         bridge.ship.state.captain.weapon = Weapon::GOLD_RIFLE;
         bridge.ship.state.spyglass = 3;
         bridge.hud.open_chart(true);
       }},
      {"sunk", [](Bridge& bridge) { bridge.sea.sim.referee.eliminate(bridge.ship, &bridge.enemy, Cause::SUNK); }},
  };
  for (const auto& [moment, arrange] : moments) {
    Bridge bridge;
    arrange(bridge);
    bridge.run(0.6);
    for (const Vec2& window : {Vec2(1280, 720), Vec2(1920, 1080), Vec2(2560, 1080), Vec2(1440, 1080)}) {
      bridge.shown.ui.set_window(window);
      bridge.look(0.4);
      const Control& root = bridge.shown.ui.layer(10);
      for (const std::string& fault : engine::layout_faults(root, {.text = MIN_TEXT})) {
        ADD_FAILURE() << moment << ", " << window.x << "x" << window.y << ": " << fault;
      }
    }
  }
}

TEST(Hud, TellsWhenTheStormComesAndWhereToFlee) {
  Bridge bridge;
  Storm& storm = bridge.sea.storm;
  const auto at = [&](double seconds) {
    storm.tick(storm.seconds_to_next() - seconds);
    bridge.look(0.2);
    return bridge.words("P2_Storm");
  };
  const auto color = [&] { return bridge.label("0:10")->style().color; };
  EXPECT_EQ(at(10.0), "STORM IN | 0:10 | In safe zone");
  EXPECT_EQ(color(), C_TEXT);
  EXPECT_EQ(at(9.4), "STORM IN | 0:10 | In safe zone");
  EXPECT_EQ(color(), C_WARN);

  const auto away = [&](double metres) {
    const Vec2 way(0.0f, static_cast<float>(storm.next_radius() + metres));
    bridge.ship.teleport(storm.next_center() + way, 0.0);
    bridge.sea.sim.view.update();
    bridge.look(0.2);
    return bridge.words("P2_Storm");
  };
  EXPECT_EQ(away(85.0), "STORM IN | 0:10 | 85 m to safety");
  storm.tick(storm.seconds_to_next() + 0.1);
  EXPECT_EQ(away(85.0), "STORM CLOSING | 85 m to safety");
  EXPECT_EQ(away(2500.0), "STORM CLOSING | 2.5 km to safety");
  EXPECT_EQ(bridge.words("C4_StormWarn"), "IN THE STORM | −" + short_number(storm.damage_per_second()) + " hull/s");
}

TEST(Hud, SaysWhatIsRefusedUsedAndLooted) {
  Bridge bridge(Mode::PRACTICE);
  EXPECT_EQ(bridge.words("C1_StatusPill"), "");
  bridge.input.say("No harpoon lines on you");
  bridge.look(1.0);
  EXPECT_EQ(bridge.words("C1_StatusPill"), "No harpoon lines on you");
  bridge.look(1.0);
  EXPECT_EQ(bridge.words("C1_StatusPill"), "");

  bridge.ship.state.supplies = {1, 0, 0, 0};
  ASSERT_EQ(bridge.sea.sim.use_supply(bridge.ship, SupplyAction::SHIELD), Refusal::NONE);
  bridge.look(0.2);
  EXPECT_EQ(bridge.words("C1_StatusPill"), "Small Shield Keg | Q | stop");
  bridge.sea.sim.cancel_supply(bridge.ship);
  bridge.look(0.2);
  EXPECT_EQ(bridge.words("C1_StatusPill"), "Small Shield Keg stopped — nothing used up");
}

TEST(Hud, AHookClosesTheChartOnceAndNamesTheWaysOut) {
  Bridge bridge(Mode::PRACTICE);
  bridge.hud.open_chart(true);
  bridge.hook(bridge.enemy, bridge.ship);
  EXPECT_FALSE(bridge.hud.chart_open());
  EXPECT_TRUE(bridge.words("C5_Harpooned").starts_with("HARPOONED! | Boarding in | SHOOT"))
      << bridge.words("C5_Harpooned");
  bridge.hud.open_chart(true);
  bridge.run(0.2);
  EXPECT_TRUE(bridge.hud.chart_open()) << "opened on purpose";

  EXPECT_FALSE(cuts_too_late({.eta_board = 4.9, .eta_cut = 4.2}));
  EXPECT_TRUE(cuts_too_late({.eta_board = 4.9, .eta_cut = 5.1}));
  EXPECT_FALSE(cuts_too_late({.eta_board = engine::INF, .eta_cut = 5.1}));
}

TEST(Hud, ADeckBattleShowsBothCrewsAndItsEnd) {
  Bridge bridge(Mode::PRACTICE);
  bridge.level(bridge.ship, 4);
  bridge.sea.boarding.start(bridge.ship, bridge.enemy);
  bridge.run(0.3);
  const std::string words = bridge.words("C7_Boarding");
  EXPECT_TRUE(words.starts_with("BOARDING | Round 1 | YOU | " + bridge.enemy.state.name)) << words;
  EXPECT_NE(words.find("+3 | WINNING"), words.npos) << words;
  bridge.sea.events.battle_finished.emit(bridge.ship, bridge.enemy);
  bridge.look(0.2);
  EXPECT_NE(bridge.words("C7_Boarding").find("YOU TOOK THEIR SHIP!"), words.npos);

  const BattleFighter gold{.hp = 1.0, .weapon = Weapon::GOLD_RIFLE}, fallen{.hp = 0.0};
  EXPECT_EQ(side_attack({gold, fallen}), DECK.attack[index_of(Weapon::GOLD_RIFLE)]);
}

TEST(Hud, TheCaptainsHealthShowsWhileItIsPoor) {
  Bridge bridge(Mode::PRACTICE);
  const auto shows = [&](double hp, double seconds) {
    bridge.ship.state.captain.hp = hp;
    bridge.look(seconds);
    return !bridge.words("P4_CaptainChip").empty();
  };
  EXPECT_FALSE(shows(200.0, 0.2));
  EXPECT_TRUE(shows(119.0, 0.2));
  EXPECT_TRUE(shows(120.0, 3.5));
  EXPECT_TRUE(shows(119.0, 0.2));
  EXPECT_TRUE(shows(120.0, 3.5));
  EXPECT_FALSE(shows(120.0, 1.0));
}

TEST(BarGhost, StandsForAMomentAndThenCloses) {
  BarGhost ghost(1.0);
  EXPECT_EQ(ghost.frame(1.0, FRAME), 1.0);
  const auto after = [&](double frac, double seconds) {
    double shown = 0.0;
    for (int i = 0; i < std::lround(seconds / FRAME); ++i) shown = ghost.frame(frac, FRAME);
    return shown;
  };
  EXPECT_EQ(after(0.7, 0.58), 1.0);
  EXPECT_NEAR(after(0.7, 0.2), 0.85, 0.05);
  EXPECT_EQ(after(0.7, 0.2), 0.7);
  EXPECT_EQ(ghost.frame(0.9, FRAME), 0.9) << "a repair lifts it";
}

}  // namespace
}  // namespace kav
