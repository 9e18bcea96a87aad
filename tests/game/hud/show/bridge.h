// A match as its player reads it, for tests of the HUD.
#pragma once

#include <gtest/gtest.h>

#include "game/controls/show/touch_layout.h"
#include "game/hud/show/kav_hud.h"
#include "game/naval/show/deck_crew.h"
#include "tests/engine/show/devices.h"
#include "tests/engine/test_platform.h"
#include "tests/game/naval/sea.h"
#include "tests/game/ui_kits/show/shown_kit.h"

namespace kav {

inline constexpr double FRAME_S = 1.0 / 60.0;

// Joins a simulated match, camera, input and HUD without a window. Tests change the match through
// sea, ship and enemy, let time pass with run() or look(), and then read the HUD with label(),
// parts() or words(). Changes show only after a frame has been drawn.
struct Bridge {
  // Whoever comes back to his ship sees a match that has gone on for a while.
  explicit Bridge(Mode mode = Mode::QUICK, std::string hints_file = {}, double match_s = 0.0)
      : hints_path(std::move(hints_file)), sea(mode, 6) {
    // Passes before camera and HUD listen, so they hear nothing of that time.
    sea.sim.pass_time(match_s);
    camera.listen(sea.events, sea.sim.view);
    hud.listen(sea.events, input);
    hud.set_shown(true);
    input.capture_mouse(true);
    // Spreads the ships 300 apart by id, so that a test has to bring together those that should
    // meet.
    for (Ship& other : sea.sim.ships()) other.teleport({0.0f, 300.0f * static_cast<float>(other.id())}, 0.0);
    sea.storm.start();
    run(0.2);
  }

  // Draws frames while the match stands still. The camera goes first because the HUD reads the
  // view it sets, and the controls follow the HUD. Time is rounded to whole frames: 0.2 seconds
  // are 12, and less than half a frame draws none.
  void look(double seconds) {
    for (int i = 0; i < std::lround(seconds / FRAME_S); ++i) {
      camera.frame(FRAME_S);
      hud.frame(FRAME_S);
      shown.ui.frame(FRAME_S);
    }
  }
  // Draws after each step, so the HUD follows the match closely instead of seeing only its end.
  void run(double seconds) {
    for (int i = 0; i < std::lround(seconds / STEP); ++i) {
      sea.step();
      look(STEP);
    }
  }
  // Fills every slot the level allows with gear of that level and a crew in full health. The lists
  // are emptied first, so calling it again does not add to them. The captain keeps the health he
  // has.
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
  void sail_into_storm() {
    // The storm moves on first, as the radius read below must be the one that holds afterwards.
    sea.storm.tick(300.0);
    ship.teleport({0.0f, static_cast<float>(sea.storm.safe_radius()) + 900.0f}, 0.0);
  }
  void hook(Ship& attacker, Ship& victim) {
    // Comes within 40 of the victim with a single harpoon, then gives it 1.2 seconds to catch. A
    // failed ASSERT leaves only this method, and the calling test goes on.
    attacker.teleport(victim.pos2() - engine::Vec2(0.0f, 40.0f), 0.0);
    attacker.state.harpoons = {{}};
    ASSERT_TRUE(sea.combat.fire_harpoon(attacker, victim));
    run(1.2);
    ASSERT_TRUE(sea.combat.held(victim));
  }

  const engine::Label* label(std::string_view text) { return label(shown.ui.layer(10), text); }
  // Goes depth first and returns the first label whose whole text matches, or null. Hidden labels
  // are found too, so a test that cares has to ask shown() itself.
  static const engine::Label* label(const engine::Control& below, std::string_view text) {
    if (const auto* same = dynamic_cast<const engine::Label*>(&below); same && same->text() == text) return same;
    for (const auto& child : below.children()) {
      if (const engine::Label* found = Bridge::label(*child, text)) return found;
    }
    return nullptr;
  }

  // What the drawn parts of one kind in a readout show now, in the same order as words().
  template <class Part>
  auto parts(std::string_view readout) {
    // Holds copies of what each part's own shown() returns, which later frames do not change. On a
    // plain Control, as in gather, shown() tells instead whether it is visible.
    std::vector<std::decay_t<decltype(std::declval<Part>().shown())>> found;
    const auto gather = [&](const engine::Control& below, const auto& again) -> void {
      // A hidden control hides all below it, so the search ends here.
      if (!below.shown()) return;
      if (const auto* part = dynamic_cast<const Part*>(&below)) found.push_back(part->shown());
      for (const auto& child : below.children()) again(*child, again);
    };
    gather(*shown.ui.layer(10).find(readout), gather);
    return found;
  }

  // All that stands in a readout now, from left to right and down.
  std::string words(std::string_view readout) { return words(*shown.ui.layer(10).find(readout)); }
  // Puts a control's own text before that of its children and skips empty ones, so YOU, an empty
  // label and 12 give "YOU | 12".
  static std::string words(const engine::Control& below) {
    if (!below.shown()) return "";
    std::string all;
    if (const auto* label = dynamic_cast<const engine::Label*>(&below)) all = label->text();
    for (const auto& child : below.children()) {
      const std::string more = words(*child);
      if (!all.empty() && !more.empty()) all += " | ";
      all += more;
    }
    return all;
  }

  // Members are built in the order they stand in, and later ones take references to earlier ones:
  // the HUD needs nearly all of them and comes last.
  const std::string hints_path;
  ShownKit shown;
  Sea sea;
  Ship &ship = sea.sim.ships()[0], &enemy = sea.sim.ships()[1];
  const Ship* crew_hidden = nullptr;  // whose people a hull hides
  engine::TestDisplay display;
  engine::CameraView view;
  engine::Actions actions = default_actions();
  Camera camera{view,
                sea.sim,
                actions,
                {[](double, double) { return 0.0; }, [](const engine::Vec2&) { return -10.0; },
                 [](const Ship& s) {
                   return ShipPose{s.pos2(), s.yaw()};
                 },
                 [](const Ship&) -> const BattleSight* { return nullptr; },
                 [this](const Ship& s, std::size_t) {
                   // Every fighter of a ship gets the same place, 4 above it, and half health.
                   // crew_hidden is read at each call, so a test can change it between frames.
                   return ShownFighter{.over_head = s.position() + engine::Vec3(0, 4, 0),
                                       .health = 0.5,
                                       .stands = true,
                                       .hidden = &s == crew_hidden};
                 }}};
  DirectOrders orders{sea.sim, sea.combat, ship};
  Input input{sea.sim, orders, camera, actions, display};
  Hud hud{shown.ui, shown.kit, sea, view, camera, input, hints_path};
};

// Abeam of the player's ship, where the camera looks.
inline void place_ahead(Bridge& bridge, Ship& ship, double metres, double aside = 0.0) {
  // Turns the flat view direction by a quarter: ahead (1, 0) gives right (0, 1), so 100 metres and
  // 20 aside end at (100, 20) from the player's ship.
  const engine::Vec2 ahead = engine::normalized(engine::flat(bridge.view.forward)), right(-ahead.y, ahead.x);
  ship.teleport(bridge.ship.pos2() + ahead * static_cast<float>(metres) + right * static_cast<float>(aside), 0.0);
}

// Gives it that device's window.
inline constexpr const char* SMALLEST_PHONE = "the smallest phone";
inline ScreenLayout take_up(Bridge& bridge, const char* device) {
  LaunchOptions options{.touch = device};
  // Compares addresses, not letters, so callers pass the constant itself.
  if (device == SMALLEST_PHONE) options.window = {1334, 750};  // two pixels to a point
  const auto [width, height] = window_size(options);
  engine::Ui& ui = bridge.shown.ui;
  // Must come before size() and stretch() are read, which follow from the window.
  ui.set_window({width, height});
  return touch_screen(options, engine::TestPlatform(), ui.size(), ui.stretch());
}

}  // namespace kav
