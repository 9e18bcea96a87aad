#include "game/naval/seats.h"

#include "game/naval/kav_sim.h"

namespace kav {

Seats::Seats(Sim& sim) : _sim(sim), _seats(sim.ships().size()) {}

void Seats::set_local_player(Ship& ship) {
  _sim._player = &ship;
  _sim.view.follow(ship);
}

void Seats::set_human(const Ship& ship, bool on) { _seats[ship.id()].human = on; }

void Seats::set_controller(Ship& ship, Controller controller, bool caretaker) {
  ship.state.controller = controller;
  _seats[ship.id()].caretaker = caretaker && controller == Controller::BOT;
}

bool Seats::is_human(const Ship& ship) const {
  if (_sim.role() == Role::SERVER) return _seats[ship.id()].human;
  return &ship == _sim.player() && ship.state.controller == Controller::PLAYER;
}

void Seats::human_ships(std::vector<Ship*>& out) const {
  out.clear();
  for (Ship* ship : _sim.alive_ships()) {
    if (is_human(*ship)) out.push_back(ship);
  }
}

bool Seats::is_watched(const engine::Vec2& pos, double r) const {
  const auto near = [&](const engine::Vec2& eye) { return engine::length_squared(eye - pos) <= r * r; };
  if (_sim.role() != Role::SERVER) return near(_sim.view.focus_pos());
  return std::ranges::any_of(_sim.alive_ships(),
                             [&](const Ship* ship) { return is_human(*ship) && near(ship->pos2()); });
}

void Seats::activate(Ship& ship, const std::string& name) {
  ship.state.name = name;
  ship.state.alive = true;
  _sim.set_in_play(ship, !_seats[ship.id()].unknown);
}

void Seats::deactivate(Ship& ship) {
  ship.state.alive = false;
  ship.throttle = 0;
  ship.rudder = 0.0;
  ship.speed = 0.0;
  _sim.set_in_play(ship, false);
  _seats[ship.id()].human = _seats[ship.id()].caretaker = false;
}

void Seats::set_known(Ship& ship, bool known) {
  _seats[ship.id()].unknown = !known;
  _sim.set_in_play(ship, known && ship.afloat());
}

}  // namespace kav
