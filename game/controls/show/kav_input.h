// The player's hands: what he presses, from its event to the next step of the match.
//
// He acts through his ship's orders alone; what else stands here reads the match, to find his target and the words for
// what was refused. Frames and steps don't match: a press is kept until a step has taken it, once, whether several
// steps run in its frame or none. What is held counts as it stands when a step runs. Every refusal is one short text.
#pragma once

#include <bitset>

#include "game/controls/show/kav_camera.h"
#include "game/controls/show/key_names.h"
#include "game/match/match.h"
#include "game/naval/ship_orders.h"

namespace kav {

std::optional<ControlScheme> scheme_of(const engine::InputEvent& event);  // none: it may come without the player

// Without a result while the sim is handling it: what the sim signals meanwhile is the player's own doing.
struct SupplyPress {
  SupplyAction action = SupplyAction::SHIELD;
  std::optional<Refusal> result;
  double at = -engine::INF;  // match seconds
};

class Input final : public MatchInput, public engine::Listener {
 public:
  // `orders` are those of the player's ship.
  Input(Sim& sim, ShipOrders& orders, Camera& camera, engine::Actions& actions, engine::Display& display);

  bool enabled = true;             // else presses are lost, and the ship sails on as it does
  std::optional<int> sail_target;  // where a lever stands, as Ship::throttle; none: nobody has used it since the keys

  // --- devices ------------------------------------------------------------------------------------------
  void handle(const engine::InputEvent& event);  // before the user interface sees it
  void press(Action action) { _pressed.set(index_of(action)); }
  bool cancel_press(Action action);  // for whoever used the click himself; whether there was one
  void release_all();
  void set_scheme(ControlScheme scheme);
  void capture_mouse(bool on);
  ControlScheme scheme() const { return _scheme; }
  KeyNames keys() const { return {_scheme, _display.letters()}; }

  // --- the step -----------------------------------------------------------------------------------------
  void tick(double dt) override;
  Ship* nearest_harpoonable(bool ahead = true) const;  // or on any side of the player's ship; nullptr for none
  Ship* inspected() const { return _inspected; }       // at which the raised spyglass points

  // --- what it says -------------------------------------------------------------------------------------
  void say(std::string text);
  std::string_view current_feedback() const;  // for a short while after it was said
  const SupplyPress& last_supply() const { return _last_supply; }
  void answer(SupplyAction action, Refusal result);  // to the use of a supply. A server's comes later

  engine::Signal<const std::string&> feedback;
  engine::Signal<Side, int> fired_broadside;  // and how many cannons
  engine::Signal<> fired_harpoon;
  engine::Signal<SupplyAction, Refusal> supply_pressed;

 private:
  bool take(Action action);
  std::string refusal_text(OrderRefusal why, const Ship* target = nullptr) const;
  void end_holds();

  void steer(const Ship& ship, double dt);
  int wanted_sails(int throttle, double dt);
  void fire_broadside(const Ship& ship);
  void fire_harpoon();
  void use_supply(SupplyAction action);
  void cut_lines();
  void look_out(const Ship& ship, double dt);
  void spot_ships(const Ship& ship);
  void hold_view(const Ship& ship);

  Sim& _sim;
  ShipOrders& _orders;
  Camera& _camera;
  engine::Actions& _actions;
  engine::Display& _display;

  std::bitset<ACTION_COUNT> _pressed;  // and not yet taken by a step
  ControlScheme _scheme = ControlScheme::KBM;
  bool _wants_mouse = false;

  double _astern_s = 0.0;  // for which sail-down has been held at a stop
  bool _cutting = false;
  double _scan_s = 0.0;  // since the spyglass last looked for ships
  Ship* _inspected = nullptr;

  std::string _said;
  double _said_at = -engine::INF;  // match seconds
  SupplyPress _last_supply;
};

}  // namespace kav
