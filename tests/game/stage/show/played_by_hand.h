// A whole game in a player's hands: the game hears of nothing but the device that he holds.
//
// One who sails or aims acts anew in each frame, as a player does: see until().
#pragma once

#include "engine/exact.h"
#include "tests/game/stage/show/started_game.h"

namespace kav {

enum class Held { KEYS_AND_MOUSE, PAD, PAD_BESIDE_ANOTHER };  // the other one lies on the table and trembles

// Where arrow keys lead from what has the focus, and by which of them.
inline std::map<const engine::Control*, std::vector<engine::Way>> ways_through(engine::Ui& ui) {
  engine::Control* const start = ui.focused();
  std::map<const engine::Control*, std::vector<engine::Way>> ways{{start, {}}};
  std::vector<engine::Control*> reached{start};
  for (std::size_t i = 0; i < reached.size(); ++i) {
    const bool slides = dynamic_cast<engine::Slider*>(reached[i]);
    for (const engine::Way way : {engine::Way::UP, engine::Way::DOWN, engine::Way::LEFT, engine::Way::RIGHT}) {
      if (slides && (way == engine::Way::LEFT || way == engine::Way::RIGHT)) continue;  // they move its knob
      ui.set_focus(reached[i]);
      ui.frame(0.0);  // what is scrolled away comes into view
      ui.move_focus(way);
      std::vector<engine::Way> there = ways[reached[i]];
      there.push_back(way);
      if (ways.try_emplace(ui.focused(), std::move(there)).second) reached.push_back(ui.focused());
    }
  }
  ui.set_focus(start);
  return ways;
}

class PlayedByHand : public StartedGame {
 protected:
  using Kind = engine::InputEvent::Kind;

  // As a player starts it, not as a trial: with motion, and with the results' calm moment.
  void open(std::vector<std::string_view> args, Held what) {
    _held = what;
    display.restless.clear();
    for (int axis = 0; what == Held::PAD_BESIDE_ANOTHER && axis < 4; ++axis) {
      display.restless.push_back(
          {.kind = Kind::PAD_AXIS, .pad_axis = static_cast<engine::PadAxis>(axis), .pad = 1, .value = 0.02f});
    }
    const std::string settings = "--kav-settings_path=" + folder + "/settings.cfg";
    args.insert(args.end(), {"--kav-quality=low", settings});
    game.emplace(parse_args(args), *assets, *menu_assets,
                 Machine{display, renderer, clock, online, account, platform, device, true, mixer});
  }
  // Until it is done, acting before each frame. False: it took too long.
  template <class Done, class Act>
  bool until(double seconds, const Done& done, const Act& act) {
    for (int i = 0; i < std::lround(seconds / FRAME); ++i) {
      if (done()) return true;
      act();
      game->frame(FRAME);
    }
    return done();
  }

  // --- at sea -----------------------------------------------------------------------------------------------

  // How far the action is pressed; 0 lets go. Sticks and triggers know more than all or nothing.
  void hold(Action action, double strength = 1.0) {
    using enum Action;
    using engine::HalfAxis, engine::Key, engine::MouseButton, engine::PadAxis, engine::PadButton;
    const struct {
      Action action;
      engine::Binding keys, pad;
    } rows[] = {{SAIL_UP, Key::W, HalfAxis{PadAxis::RIGHT_TRIGGER, 1}},
                {SAIL_DOWN, Key::S, HalfAxis{PadAxis::LEFT_TRIGGER, 1}},
                {RUDDER_LEFT, Key::A, HalfAxis{PadAxis::LEFT_X, -1}},
                {RUDDER_RIGHT, Key::D, HalfAxis{PadAxis::LEFT_X, 1}},
                {FIRE, MouseButton::LEFT, PadButton::RIGHT_SHOULDER},
                {HARPOON, MouseButton::RIGHT, PadButton::LEFT_SHOULDER},
                {CUT, Key::C, PadButton::EAST},
                {SPYGLASS, Key::F, PadButton::NORTH},
                {MAP, Key::TAB, PadButton::BACK},
                {PAUSE, Key::ESCAPE, PadButton::START},
                {SHIELD, Key::Q, PadButton::WEST},
                {REPAIR, Key::R, PadButton::SOUTH},
                {SKIP_LESSON, Key::BACKSPACE, PadButton::LEFT},
                {UNDERSTOOD, Key::ENTER, PadButton::RIGHT}};
    const auto& row = *std::ranges::find(rows, action, [](const auto& its) { return its.action; });
    const engine::Binding& by = _held == Held::KEYS_AND_MOUSE ? row.keys : row.pad;
    engine::InputEvent event{.down = strength > 0.0, .pos = engine::NOWHERE};
    if (const auto* const key = std::get_if<Key>(&by)) {
      event.key = *key;
    } else if (const auto* const button = std::get_if<MouseButton>(&by)) {
      event.kind = Kind::MOUSE_BUTTON;
      event.mouse_button = *button;
    } else if (const auto* const pad_button = std::get_if<PadButton>(&by)) {
      event.kind = Kind::PAD_BUTTON;
      event.pad_button = *pad_button;
    } else {
      return push(std::get<HalfAxis>(by).axis, std::get<HalfAxis>(by).direction * strength);
    }
    display.events.push_back(event);
  }
  void push(engine::PadAxis axis, double value) {
    display.events.push_back({.kind = Kind::PAD_AXIS, .pad_axis = axis, .value = static_cast<float>(value)});
  }
  void tap(Action action) {
    hold(action);
    game->frame(FRAME);
    hold(action, 0.0);
    game->frame(FRAME);
  }
  void steer(double rudder) {  // −1 to 1, to the right
    if (_held != Held::KEYS_AND_MOUSE) return push(engine::PadAxis::LEFT_X, rudder);
    hold(Action::RUDDER_LEFT, rudder < -0.3);
    hold(Action::RUDDER_RIGHT, rudder > 0.3);
  }
  void set_sails(int throttle) {
    for (int i = 0; i < 8 && sim().player()->throttle != throttle; ++i) {
      tap(sim().player()->throttle < throttle ? Action::SAIL_UP : Action::SAIL_DOWN);
      run(0.1);  // a step has to take it
    }
  }
  void steer_to(const engine::Vec2& pos) { steer(engine::clamp(-2.0 * off_bow(pos), -1.0, 1.0)); }
  void look_at(const engine::Vec2& pos) {
    const engine::CameraView& view = game->show()->scene().camera;
    const double right_deg = engine::degrees(engine::wrap_angle(game->show()->camera().yaw_offset() - off_bow(pos)));
    const double slope = view.pos.y / engine::distance(engine::flat(view.pos), pos);
    const double down_deg = engine::degrees(std::atan(slope) + std::asin(view.forward.y));
    if (_held == Held::KEYS_AND_MOUSE) {
      const auto px = [](double degrees) { return engine::clamp(degrees, -10.0, 10.0) / 0.12; };
      display.events.push_back(
          {.kind = Kind::MOUSE_MOTION, .pos = engine::NOWHERE, .motion = {px(right_deg), px(down_deg)}});
      return;
    }
    for (const auto& [axis, degrees] :
         {std::pair(engine::PadAxis::RIGHT_X, right_deg), {engine::PadAxis::RIGHT_Y, down_deg}}) {
      const double push_by = engine::clamp(degrees / 30.0, -1.0, 1.0);
      push(axis, std::abs(degrees) < 0.5 ? 0.0 : std::copysign(0.15, push_by) + 0.85 * push_by);
    }
  }

  // --- in the menus -----------------------------------------------------------------------------------------

  std::string_view screen() const {
    const std::optional<ScreenKey> key = game->menus().current_screen();
    return key ? word(*key) : "";
  }
  std::string_view focus() const {
    const engine::Control* const focused = game->menus().ui.focused();
    return focused ? std::string_view(focused->name) : "";
  }
  engine::Control* find(std::string_view name) {
    run(0.7);  // what a screen keeps off as it opens is over
    engine::Control* const control = game->menus().root().find(screen())->find(name);
    EXPECT_TRUE(control && control->shown()) << name << " on " << screen();
    return control;
  }
  engine::Vec2 in_window(const engine::Rect& drawn) const {
    return drawn.center() * static_cast<float>(game->menus().ui.stretch());
  }
  void click(std::string_view name) {
    const engine::Control* const control = find(name);
    ASSERT_TRUE(control);
    const engine::Vec2 at = in_window(control->canvas_rect());
    display.events = {{.kind = Kind::MOUSE_MOTION, .pos = at},
                      {.kind = Kind::MOUSE_BUTTON, .down = true, .pos = at},
                      {.kind = Kind::MOUSE_BUTTON, .down = false, .pos = at}};
    game->frame(FRAME);
  }
  void press_pad(engine::PadButton button) {
    display.events = {{.kind = Kind::PAD_BUTTON, .pad_button = button, .down = true},
                      {.kind = Kind::PAD_BUTTON, .pad_button = button, .down = false}};
    game->frame(FRAME);
  }
  // By mouse, or step by step by pad.
  void choose(std::string_view name) {
    if (_held == Held::KEYS_AND_MOUSE) return click(name);
    const engine::Control* const wanted = find(name);
    ASSERT_TRUE(wanted);
    const auto ways = ways_through(game->menus().ui);
    ASSERT_TRUE(ways.contains(wanted)) << name << " can't be reached on " << screen();
    constexpr std::array ARROWS{engine::PadButton::LEFT, engine::PadButton::RIGHT, engine::PadButton::UP,
                                engine::PadButton::DOWN};  // by Way
    for (const engine::Way way : ways.at(wanted)) press_pad(ARROWS[static_cast<std::size_t>(way)]);
    ASSERT_EQ(focus(), name) << "on " << screen();
    press_pad(engine::PadButton::SOUTH);
  }

  DeviceInfo device;

 private:
  // Of the player's ship; to port is positive, as of the view.
  double off_bow(const engine::Vec2& pos) {
    const Ship& ship = *sim().player();
    return engine::wrap_angle(engine::exact::yaw_of(pos - ship.pos2()) - ship.yaw());
  }

  Held _held = Held::KEYS_AND_MOUSE;
};

}  // namespace kav
