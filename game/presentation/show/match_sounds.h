// Gives what happens in a match its sounds.
#pragma once

#include "game/match/match.h"
#include "game/presentation/show/kav_audio.h"

namespace kav {

class MatchSounds final : public engine::Listener {
 public:
  MatchSounds(Audio& audio, Match& match);

  void frame();  // what lasts: ropes, hulls under way, supplies in use

 private:
  bool is_followed(const Ship& ship) const { return &ship == _match.sim.view.focus_ship(); }
  Audio::Place at(const Ship& ship) const;  // none for the followed one: he is there

  void on_collided(const Impact& impact);
  void on_hit(const Hit& hit);
  void on_taken(const LootEntity& entity, Ship* ship);
  void on_supply(Ship& ship, const SupplyUseResult& use);
  void on_upgraded(const Upgrade& upgrade);
  void on_round(const Battle& battle);
  void sound_ships();

  Audio& _audio;
  Match& _match;
  std::vector<Ship*> _near;
  const Ship* _broken = nullptr;  // its shield, by the hit that is told next
};

}  // namespace kav
