// Gives what happens in a match its sounds, and the match its music.
#pragma once

#include "game/match/match.h"
#include "game/presentation/show/kav_audio.h"
#include "game/stage/show/flow.h"

namespace kav {

// What fits the game and its match, if there is one, with so much of the storm where the listener is.
MusicState music_of(Flow flow, const Match* match, double storm);

class MatchSounds final : public engine::Listener {
 public:
  MatchSounds(Audio& audio, Match& match, const FlowState& flow);

  // What lasts: ropes, so many ships under way, supplies in use. And what the steps since the last call come to.
  void frame(int ships);

  void on_lightning(const engine::Vec3& pos) { _audio.play("thunder", pos); }

 private:
  struct Break {  // of a shield
    const Ship* ship;
    const Ship* attacker;  // none: not known
  };
  struct Raised {
    const Ship* ship;
    unsigned levels;  // a bit for each
  };

  bool is_followed(const Ship* ship) const { return ship == _match.sim.view.focus_ship(); }
  Audio::Place at(const Ship& ship) const;  // none for the followed one: he is there
  void play_on(const Ship& ship, std::string_view name, const engine::Vec3& pos, double db = 0.0);

  void on_collided(const Impact& impact);
  void on_hit(const Hit& hit);
  void on_lobby_hit(const Hit& hit);
  void on_taken(const LootEntity& entity, Ship* ship);
  void on_looted(const Looted& load);
  void on_full(const LootEntity& entity, Ship& ship);
  void on_refused(const SupplyRefusal& refusal);
  void on_supply(Ship& ship, const SupplyUseResult& use);
  void on_upgraded(const Upgrade& upgrade);
  void on_level(Ship& ship, int level);
  void on_closing(bool begins);
  void on_phase(const Storm& storm);
  void on_round(const Battle& battle);
  void sound_breaks();
  void sound_upgrades();
  void sound_ships(int most);
  void sound_under_way(const Ship& ship);
  void sound_supplies();

  Audio& _audio;
  const SoundSettings& _settings;
  Match& _match;
  const FlowState& _flow;
  std::vector<Ship*> _near;  // the nearest first
  std::vector<Break> _breaks;
  std::vector<Raised> _raised;
  std::vector<double> _leveled_at;  // match time, by ship
};

}  // namespace kav
