// Shows what happens in a match: guns that fire, splashes, splinters, loot, ships that run into something, grow or
// sink.
#pragma once

#include "game/naval/show/fleet_show.h"
#include "game/presentation/show/kav_fx.h"

namespace kav {

class MatchFx : public engine::Listener {
 public:
  MatchFx(Fx& fx, const FleetShow& fleet, const Ocean& ocean);

  void listen(MatchEvents& events);  // after the fleet

  void deck_hit(const engine::Vec3& pos) { _deck_hits.play(pos); }
  void level_up(const Ship& ship);
  // A piece of a ship that has grown better, at a place that moves with `frame`. Level 0 is for the crew.
  void upgrade_burst(const engine::Vec3& pos, int level, const engine::Mat4& frame, double size);

 private:
  void on_shot(const Shot& shot);
  void on_splashed(const Splash& splash);
  void on_hit(const Hit& hit);
  void on_lobby_hit(const Hit& hit);
  void on_shield_broke(Ship& ship);
  void on_harpooned(const Harpooned& news);
  void on_collided(const Impact& impact);
  void on_eliminated(const Elimination& news);
  void on_looted(const LootEntity& entity, Ship* ship);

  void splinter(const engine::Vec3& pos, const engine::Vec3& outward, double flash);  // size, 1 for a small gun's

  const FleetShow& _fleet;
  const Ocean& _ocean;
  FxPool _muzzles, _twangs, _splashes, _hull_hits, _sparks, _deck_hits, _pickups, _level_ups, _sinkings, _collisions,
      _upgrades, _shield_hits, _shield_breaks, _lobby_hits;
};

}  // namespace kav
