#include "game/controls/show/kav_input.h"

namespace kav {
namespace {

using engine::Vec2;
using Kind = engine::InputEvent::Kind;

// Kept until a step takes them. Those that are held as well need their press for what it may say.
constexpr std::array LATCHED{Action::SAIL_UP, Action::SAIL_DOWN, Action::FIRE,     Action::HARPOON,
                             Action::SHIELD,  Action::REPAIR,    Action::SPYGLASS, Action::CUT};

constexpr double PAD_USED = 0.4;  // a stick that rests may tremble
constexpr double FEEDBACK_S = 1.6;
constexpr double SCAN_S = 0.2;
constexpr float SPOTTED_AT_M = 3.0f;  // above the sea: a hull's middle

// A harpoon's reach is measured from its launcher to the other hull; these are for the ships' centres.
constexpr double HARPOON_AIM = 1.6;                            // times the range: a ship looked at so far away is meant
constexpr double HARPOON_NEAR_M = 15.0, HARPOON_FAR_M = 12.0;  // beyond the range: worth a try, out of the question

double off_bow_deg(const Ship& ship, const Ship& other) {
  return std::abs(engine::degrees(engine::exact::signed_angle(ship.heading(), other.pos2() - ship.pos2())));
}

}  // namespace

Input::Input(Sim& sim, Combat& combat, Camera& camera, engine::Actions& actions, engine::Display& display)
    : _sim(sim), _combat(combat), _camera(camera), _actions(actions), _display(display) {}

// --- devices ----------------------------------------------------------------------------------------------

void Input::handle(const engine::InputEvent& event) {
  if (event.kind == Kind::PAD_BUTTON || (event.kind == Kind::PAD_AXIS && std::abs(event.value) > PAD_USED)) {
    _using_gamepad = true;
  } else if (event.kind == Kind::KEY || event.kind == Kind::MOUSE_BUTTON) {
    _using_gamepad = false;
  }
  if (!enabled || (_scheme == ControlScheme::TOUCH && event.kind == Kind::MOUSE_BUTTON)) return;
  for (const Action action : LATCHED) {
    if (_actions[action].pressed_by_event()) press(action);
  }
}

bool Input::take(Action action) {
  const bool pressed = _pressed[index_of(action)];
  _pressed.reset(index_of(action));
  return pressed;
}

bool Input::cancel_press(Action action) { return take(action); }

void Input::release_all() {
  _actions.release();
  _pressed.reset();
  end_holds();
}

void Input::set_scheme(ControlScheme scheme) {
  if (scheme == _scheme) return;
  _scheme = scheme;
  _using_gamepad = scheme == ControlScheme::PAD;
  if (scheme == ControlScheme::TOUCH) {  // these may stem from a click that was a touch
    cancel_press(Action::FIRE);
    cancel_press(Action::HARPOON);
  }
  capture_mouse(_wants_mouse && enabled);
}

void Input::capture_mouse(bool on) {
  _wants_mouse = on;
  if (!_display.has_mouse()) return;
  _camera.mouse_look = on && _scheme != ControlScheme::TOUCH;
  _display.capture_mouse(_camera.mouse_look);
}

// --- the step ---------------------------------------------------------------------------------------------

void Input::tick(double dt) {
  Ship& ship = *_sim.player();
  if (!enabled || !ship.afloat()) {
    _pressed.reset();
    end_holds();
    return;
  }
  set_sails(ship, dt);
  set_rudder(ship);
  // A shot ordered in a deck battle is lost, not fired after it.
  if (take(Action::FIRE) && !ship.locked) fire_broadside(ship);
  if (take(Action::HARPOON) && !ship.locked) fire_harpoon(ship);
  if (take(Action::SHIELD)) use_supply(ship, SupplyAction::SHIELD);
  if (take(Action::REPAIR)) use_supply(ship, SupplyAction::REPAIR);
  cut_lines(ship);
  look_out(ship, dt);
}

void Input::end_holds() {
  // Only if it was the player's: a bot may sail his ship now.
  if (_cutting) _combat.set_cutting(*_sim.player(), false);
  _cutting = false;
  _camera.set_spyglass(0);
  _inspected = nullptr;
}

void Input::set_sails(Ship& ship, double dt) {
  if (take(Action::SAIL_UP)) ship.throttle = std::min(ship.throttle + 1, SPEEDS.max_throttle);
  if (take(Action::SAIL_DOWN) && ship.throttle > 0) --ship.throttle;
  const bool holds_at_stop = ship.throttle == 0 && _actions[Action::SAIL_DOWN].pressed();
  _astern_s = holds_at_stop ? _astern_s + dt : 0.0;
  if (_astern_s >= SPEEDS.reverse_hold_s) ship.throttle = SPEEDS.min_throttle;
}

void Input::set_rudder(Ship& ship) const {
  ship.rudder = _actions[Action::RUDDER_RIGHT].strength() - _actions[Action::RUDDER_LEFT].strength();
}

void Input::fire_broadside(Ship& ship) {
  const Side side = _camera.aim_side();
  if (ship.state.cannons(side).empty()) return say(fmt::format("No cannons on the {} side", word(side)));
  if (Rules::loaded_cannons(ship.state, side) == 0) {
    return say(fmt::format("{} cannons reloading…", side == Side::PORT ? "Port" : "Starboard"));
  }
  const int shots = _combat.fire_broadside(ship, side, _camera.aim_point(), _camera.aim_target());
  if (shots == 0) return say(fmt::format("Out of the firing arc — aim abeam (±{:.0f}°)", CANNON.beam_arc_deg));
  fired_broadside.emit(side, shots);
}

void Input::fire_harpoon(Ship& ship) {
  if (_sim.is_lobby()) return say("Harpoons ready at launch");
  if (ship.state.harpoons.empty()) return say("No harpoon launcher — loot one!");
  const double range = Rules::harpoon().range;
  Ship* target = _camera.aim_target(HARPOON_AIM * range);
  if (!target) target = nearest_harpoonable();
  if (!target) return say(fmt::format("No ship in harpoon range ({:.0f} m)", range));
  if (!_combat.fire_harpoon(ship, *target)) return say(harpoon_refusal(ship, *target));
  fired_harpoon.emit();
}

Ship* Input::nearest_harpoonable() const {
  const Ship& own = *_sim.player();
  Ship* nearest = nullptr;
  double least = Rules::harpoon().range + HARPOON_NEAR_M;
  for (Ship* ship : _sim.alive_ships()) {
    const double distance = engine::distance(ship->pos2(), own.pos2());
    if (ship == &own || distance >= least || off_bow_deg(own, *ship) > Rules::harpoon().bow_arc_deg) continue;
    nearest = ship;
    least = distance;
  }
  return nearest;
}

std::string Input::harpoon_refusal(const Ship& ship, const Ship& target) const {
  const double range = Rules::harpoon().range, distance = engine::distance(ship.pos2(), target.pos2());
  if (target.locked) return "They're busy in a deck battle";
  if (distance > range + HARPOON_FAR_M) {
    return fmt::format("Too far for the harpoon ({:.0f} m / {:.0f} m)", std::floor(distance), range);
  }
  if (off_bow_deg(ship, target) > Rules::harpoon().bow_arc_deg) {
    return "Turn your bow toward them: the harpoon only fires forward";
  }
  if (!_combat.harpoon_ready(ship)) return "Harpoon reloading…";
  return fmt::format("Get a little closer for the harpoon ({:.0f} m)", range);
}

void Input::use_supply(Ship& ship, SupplyAction action) {
  _last_supply = {action, std::nullopt, _sim.match_time()};
  const Refusal result = _sim.use_supply(ship, action);
  _last_supply.result = result;
  supply_pressed.emit(action, result);
  if (result != Refusal::NONE && result != Refusal::CANCELLED) say(Rules::refusal_text(action, result));
}

// Held before a line strikes, it cuts from the next step on.
void Input::cut_lines(Ship& ship) {
  const bool held = _combat.held(ship);
  if (take(Action::CUT) && !held) say("No harpoon lines on you");
  const bool cuts = held && !ship.locked && _actions[Action::CUT].pressed();
  if (cuts != _cutting) _combat.set_cutting(ship, cuts);
  _cutting = cuts;
}

void Input::look_out(const Ship& ship, double dt) {
  const int level = ship.state.spyglass;
  if (take(Action::SPYGLASS) && level == 0 && !ship.locked) say("No spyglass yet — loot one!");
  const bool raised = level > 0 && !ship.locked && _actions[Action::SPYGLASS].pressed();
  _camera.set_spyglass(raised ? level : 0);
  if (!raised) _inspected = nullptr;
  _scan_s = raised ? _scan_s + dt : 0.0;
  if (_scan_s < SCAN_S) return;
  _scan_s -= SCAN_S;
  spot_ships(ship);
}

void Input::spot_ships(const Ship& ship) {
  Ship* target = _camera.aim_target();
  _inspected = target && _sim.view.can_inspect(ship, *target) ? target : nullptr;
  for (Ship* other : _sim.alive_ships()) {
    const engine::Vec3 middle = other->position() + engine::Vec3(0.0f, SPOTTED_AT_M, 0.0f);
    if (other != &ship && _camera.in_spyglass_view(middle)) _sim.view.mark_spotted(*other);
  }
}

// --- what it says -----------------------------------------------------------------------------------------

void Input::say(std::string text) {
  _said = std::move(text);
  _said_at = _sim.match_time();
  feedback.emit(_said);
}

std::string_view Input::current_feedback() const {
  return _sim.match_time() - _said_at <= FEEDBACK_S ? std::string_view(_said) : std::string_view();
}

}  // namespace kav
