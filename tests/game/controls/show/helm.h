// A small match with its player at the controls: events go in as from the devices, frames and steps run as in
// the game.
#pragma once

#include <gtest/gtest.h>

#include "game/controls/show/kav_input.h"
#include "game/naval/show/deck_crew.h"
#include "tests/engine/show/devices.h"
#include "tests/game/naval/sea.h"

namespace kav {

inline engine::InputEvent key(engine::Key key, bool down = true) {
  return {.kind = engine::InputEvent::Kind::KEY, .key = key, .down = down};
}
inline engine::InputEvent click(engine::MouseButton button = engine::MouseButton::LEFT) {
  return {.kind = engine::InputEvent::Kind::MOUSE_BUTTON, .mouse_button = button, .down = true};
}
inline engine::InputEvent mouse_moves(float x, float y) {
  return {.kind = engine::InputEvent::Kind::MOUSE_MOTION, .motion = {x, y}};
}
inline engine::InputEvent axis(engine::PadAxis axis, float value) {
  return {.kind = engine::InputEvent::Kind::PAD_AXIS, .pad_axis = axis, .value = value};
}
inline engine::InputEvent pad(engine::PadButton button) {
  return {.kind = engine::InputEvent::Kind::PAD_BUTTON, .pad_button = button, .down = true};
}

// The player lies in open water and heads along +z, so that port is toward +x. Nobody else sails.
class Helm : public testing::Test {
 protected:
  static constexpr double FRAME = 1.0 / 60.0;  // two to a step

  void SetUp() override {
    while (sea.world.island_at(origin, 150.0) >= 0 && origin.x < 800.0f) origin.x += 10.0f;
    for (int i = 0; i < 4; ++i) place(sim.ships()[static_cast<std::size_t>(i)], {0.0f, -1000.0f * i});
    sea.input = &input;
    camera.listen(sea.events, sim.view);
    input.feedback.connect([this](const std::string& text) { said.push_back(text); });
  }

  void place(Ship& ship, const engine::Vec2& pos, double yaw = 0.0) { ship.teleport(origin + pos, yaw); }
  void set_level(Ship& ship, int level) {
    ship.state.level = level;
    ship.refresh();
  }

  // The devices' events come first in a frame.
  void send(const engine::InputEvent& event) {
    actions.handle(event);
    input.handle(event);
    camera.handle(event);
  }
  void tap(engine::Key k) {
    send(key(k));
    send(key(k, false));
  }
  void step() { sea.step(); }
  void look(double seconds) {  // frames without a step
    for (int i = 0; i < std::lround(seconds / FRAME); ++i) camera.frame(FRAME);
  }
  void run(double seconds) {
    for (int i = 0; i < std::lround(seconds / STEP); ++i) {
      step();
      look(STEP);
    }
  }
  std::vector<std::string> news() { return std::exchange(said, {}); }

  Sea sea{Mode::PRACTICE, 4};
  Sim& sim = sea.sim;
  Ship &ship = sim.ships()[0], &enemy = sim.ships()[1], &third = sim.ships()[2];
  engine::Vec2 origin{0.0f};
  double wave = 0.0;
  std::optional<BattleSight> battle;

  engine::TestDisplay display;
  engine::CameraView view;
  engine::Actions actions = default_actions();
  Camera camera{
      view,
      sim,
      actions,
      {[this](double, double) { return wave; }, [this](const engine::Vec2& pos) { return sea.world.height_at(pos); },
       [](const Ship& s) {
         return ShipPose{s.pos2(), s.yaw()};
       },
       [this](const Ship&) { return battle ? &*battle : nullptr; },
       [](const Ship&, std::size_t) { return ShownFighter(); }}};
  DirectOrders orders{sim, sea.combat, ship};
  Input input{sim, orders, camera, actions, display};
  std::vector<std::string> said;
};

}  // namespace kav
