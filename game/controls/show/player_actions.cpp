/*
 * Builds the default binding of every action: a table pairs each with its name, threshold and
 * inputs, is sorted by enum value and goes into engine::Actions without the enum. No input stands
 * in two rows. KeyNames::of spells out keys and buttons by hand, so a changed binding here needs a
 * change there as well.
 */
#include "game/controls/show/player_actions.h"

#include <algorithm>

namespace kav {
namespace {

using engine::HalfAxis;
using engine::Key;
using engine::MouseButton;
using engine::PadAxis;
using engine::PadButton;

constexpr double BUTTON = 0.55;  // a stick that acts like a button has to be pushed on purpose
// Steering and looking start at a lighter push: a stick at 0.3 passes HELM and LOOK but not
// BUTTON, so it can steer without setting the sails.
constexpr double HELM = 0.2;
constexpr double LOOK = 0.15;

// One axis serves two opposed actions, a half each: LEFT_X below zero is RUDDER_LEFT, above it
// RUDDER_RIGHT.
constexpr HalfAxis low(PadAxis axis) { return {axis, -1}; }  // left, or up
constexpr HalfAxis high(PadAxis axis) { return {axis, 1}; }  // right, down, or a trigger
// The stick that steers sets the sails, too. Rolled from one side to the other it only steers.
constexpr HalfAxis SAILS_UP{PadAxis::LEFT_Y, -1, true}, SAILS_DOWN{PadAxis::LEFT_Y, 1, true};

}  // namespace

engine::Actions default_actions() {
  using enum Action;
  using Bound = std::pair<Action, engine::Action>;
  // The number of rows must equal KINDS<Action>, so one too few or too many fails to compile.
  std::array<Bound, engine::KINDS<Action>> all = std::to_array<Bound>({
      {SAIL_UP, {"kav_sail_up", BUTTON, {Key::W, Key::UP, SAILS_UP, high(PadAxis::RIGHT_TRIGGER)}}},
      {SAIL_DOWN, {"kav_sail_down", BUTTON, {Key::S, Key::DOWN, SAILS_DOWN, high(PadAxis::LEFT_TRIGGER)}}},
      {RUDDER_LEFT, {"kav_rudder_left", HELM, {Key::A, Key::LEFT, low(PadAxis::LEFT_X)}}},
      {RUDDER_RIGHT, {"kav_rudder_right", HELM, {Key::D, Key::RIGHT, high(PadAxis::LEFT_X)}}},
      {FIRE, {"kav_fire", BUTTON, {Key::SPACE, MouseButton::LEFT, PadButton::RIGHT_SHOULDER}}},
      {HARPOON, {"kav_harpoon", BUTTON, {Key::E, MouseButton::RIGHT, PadButton::LEFT_SHOULDER}}},
      {CUT, {"kav_cut", BUTTON, {Key::C, PadButton::EAST}}},
      {SPYGLASS, {"kav_spyglass", BUTTON, {Key::F, PadButton::NORTH}}},
      {LOOK_LEFT, {"kav_look_left", LOOK, {low(PadAxis::RIGHT_X)}}},
      {LOOK_RIGHT, {"kav_look_right", LOOK, {high(PadAxis::RIGHT_X)}}},
      {LOOK_UP, {"kav_look_up", LOOK, {low(PadAxis::RIGHT_Y)}}},
      {LOOK_DOWN, {"kav_look_down", LOOK, {high(PadAxis::RIGHT_Y)}}},
      {ZOOM_IN, {"kav_zoom_in", BUTTON, {Key::EQUALS, PadButton::UP}}},
      {ZOOM_OUT, {"kav_zoom_out", BUTTON, {Key::MINUS, PadButton::DOWN}}},
      {MAP, {"kav_map", BUTTON, {Key::TAB, Key::M, PadButton::BACK}}},
      {PAUSE, {"kav_pause", BUTTON, {Key::ESCAPE, Key::P, PadButton::START}}},
      {SHIELD, {"kav_shield", BUTTON, {Key::Q, PadButton::WEST}}},
      {REPAIR, {"kav_repair", BUTTON, {Key::R, PadButton::SOUTH}}},
      {SKIP_LESSON, {"kav_skip_lesson", BUTTON, {Key::BACKSPACE, PadButton::LEFT}}},
      {UNDERSTOOD, {"kav_understood", BUTTON, {Key::ENTER, PadButton::RIGHT}}},
  });
  // The enum is dropped below, and an action is then told by its place alone. With one row for
  // each, FIRE, whose value is 4, lands at index 4, in whatever order the rows are written.
  std::sort(all.begin(), all.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
  std::vector<engine::Action> actions;
  for (auto& [action, bound] : all) actions.push_back(std::move(bound));
  return engine::Actions(std::move(actions));
}

}  // namespace kav
