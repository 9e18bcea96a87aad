#include "game/controls/show/player_actions.h"

namespace kav {
namespace {

using engine::HalfAxis;
using engine::Key;
using engine::MouseButton;
using engine::PadAxis;
using engine::PadButton;

constexpr double BUTTON = 0.55;  // a stick that acts like a button has to be pushed on purpose
constexpr double HELM = 0.2;
constexpr double LOOK = 0.15;

constexpr HalfAxis low(PadAxis axis) { return {axis, -1}; }  // left, or up
constexpr HalfAxis high(PadAxis axis) { return {axis, 1}; }  // right, down, or a trigger

}  // namespace

engine::Actions default_actions() {
  return engine::Actions({
      {"kav_sail_up", BUTTON, {Key::W, Key::UP, low(PadAxis::LEFT_Y), high(PadAxis::RIGHT_TRIGGER)}},
      {"kav_sail_down", BUTTON, {Key::S, Key::DOWN, high(PadAxis::LEFT_Y), high(PadAxis::LEFT_TRIGGER)}},
      {"kav_rudder_left", HELM, {Key::A, Key::LEFT, low(PadAxis::LEFT_X)}},
      {"kav_rudder_right", HELM, {Key::D, Key::RIGHT, high(PadAxis::LEFT_X)}},
      {"kav_fire", BUTTON, {Key::SPACE, MouseButton::LEFT, PadButton::RIGHT_SHOULDER}},
      {"kav_harpoon", BUTTON, {Key::E, MouseButton::RIGHT, PadButton::LEFT_SHOULDER}},
      {"kav_cut", BUTTON, {Key::C, PadButton::EAST}},
      {"kav_spyglass", BUTTON, {Key::F, PadButton::NORTH}},
      {"kav_look_left", LOOK, {low(PadAxis::RIGHT_X)}},
      {"kav_look_right", LOOK, {high(PadAxis::RIGHT_X)}},
      {"kav_look_up", LOOK, {low(PadAxis::RIGHT_Y)}},
      {"kav_look_down", LOOK, {high(PadAxis::RIGHT_Y)}},
      {"kav_zoom_in", BUTTON, {Key::EQUALS, PadButton::UP}},
      {"kav_zoom_out", BUTTON, {Key::MINUS, PadButton::DOWN}},
      {"kav_map", BUTTON, {Key::TAB, Key::M, PadButton::BACK}},
      {"kav_pause", BUTTON, {Key::ESCAPE, Key::P, PadButton::START}},
      {"kav_shield", BUTTON, {Key::Q, PadButton::WEST}},
      {"kav_repair", BUTTON, {Key::R, PadButton::SOUTH}},
  });
}

}  // namespace kav
