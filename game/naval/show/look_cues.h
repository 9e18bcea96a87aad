// What surrounds a ship whose hull wears a look: black ink with reaching arms, or a pale green fog. It lies around her
// while she is slow, and under way she leaves it behind. Only the few ships that matter most to the eye have it.
#pragma once

#include "game/naval/show/fleet_show.h"
#include "game/presentation/show/fx_governor.h"

namespace kav {

// What the quality setting says about it.
struct CueQuality {
  int most = 4;           // ships, up to LookCues::MOST
  bool own_only = false;  // only the player's
  bool lite = false;      // thinner, and gone sooner
};

// How a look's surroundings grow with her level.
struct FxLevel {
  double size = 0.0, dens = 0.0, life = 0.0;  // shares of the greatest, and s that a trail lasts
  int strands = 0;
  double ooze = 1.0;  // how much wider they are around a ship that lies still
};
FxLevel fx_level(Look look, int level, bool lite = false);

class LookCues {
 public:
  static constexpr std::size_t MOST = 6;

  LookCues(engine::Scene& scene, const Sim& sim, const FleetShow& fleet, const Models& models,
           const FxGovernor& governor, const engine::TextureRef& noise);

  void apply_quality(const CueQuality& quality) { _quality = quality; }
  void frame(double dt, const Ship& followed);  // after the fleet and the camera

  double shown(const Ship& ship) const;  // 0 to 1

 private:
  struct Passed {  // a place, by her stern
    engine::Vec2 pos{0.0f}, port{0.0f};
    double time = 0.0, seen = 0.0, run = 0.0;  // run: m that she has gone
  };
  struct Cue {
    const Ship* ship = nullptr;  // none: free
    Look look = Look::CLASSIC;
    bool wanted = false;  // else it fades
    double fade = 0.0;
    double way = 0.0;   // share of her full speed, which follows slowly
    double flow = 0.0;  // m that the pattern around her has drifted astern
    FxLevel level;
    engine::FixedList<Passed, 32> path;  // the oldest first
  };
  struct Candidate {
    const Ship* ship = nullptr;
    double rank = 0.0;  // the least first
  };
  Look hull_look(const Ship& ship) const;
  void choose(const Ship& followed);
  double rank(const Ship& ship, const Ship& followed) const;
  const Cue* find(const Ship& ship) const;
  void begin(const Ship& ship);
  void sail(Cue& cue, double dt);
  void draw_around(const Cue& cue, int layer);
  void draw_behind(const Cue& cue, int layer);

  const engine::Scene& _scene;
  const Sim& _sim;
  const FleetShow& _fleet;
  const Models& _models;
  const FxGovernor& _governor;
  CueQuality _quality;
  engine::InstancesNode &_rings, &_trails;
  std::array<Cue, MOST> _cues;
  std::vector<Candidate> _candidates;
  int _until_choice = 0;  // frames
  double _time = 0.0;
};

}  // namespace kav
