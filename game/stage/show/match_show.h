// All that a player sees of a match, with his hands on the helm. The match outlives it.
//
// The match doesn't know that it is watched: it runs step for step as it would alone. What happens in
// it moves pictures, and the only thing here that moves the match is the player's input, in its own place
// in the step.
#pragma once

#include "game/appearance/show/ship_parts.h"
#include "game/controls/show/battle_view.h"
#include "game/controls/show/kav_input.h"
#include "game/hud/show/kav_hud.h"
#include "game/loot/show/cache_show.h"
#include "game/loot/show/loot_beams.h"
#include "game/loot/show/loot_show.h"
#include "game/match/match.h"
#include "game/naval/show/bow_spray.h"
#include "game/naval/show/combat_show.h"
#include "game/naval/show/crew_show.h"
#include "game/naval/show/look_cues.h"
#include "game/naval/show/match_fx.h"
#include "game/naval/show/ship_fires.h"
#include "game/naval/show/supply_fx.h"
#include "game/naval/show/upgrade_bursts.h"
#include "game/presentation/show/kav_env.h"
#include "game/presentation/show/kav_ocean.h"
#include "game/presentation/show/launch_mist.h"
#include "game/stage/show/quality.h"
#include "game/world/show/island_show.h"
#include "game/world/show/storm_show.h"

namespace kav {

// What every match of a run draws with. Making it takes a while.
struct MatchAssets {
  MatchAssets(const engine::Files& files, const Models& manifest, engine::Fonts& fonts);

  const Models& models;
  SeaTextures sea;
  AirTextures air;
  FxTextures fx;
  IslandTextures islands;
  LootMeshes loot;
  ShipParts ships;
  CrewParts crews;
  Kit kit;
};

class MatchShow {
 public:
  // `orders` are those of the player's ship. What hints have taught him is kept in a file, if one is named.
  MatchShow(Match& match, ShipOrders& orders, const MatchAssets& assets, const QualityProfile& quality,
            engine::Actions& actions, engine::Display& display, engine::Ui& ui, std::string hints_path = {});
  ~MatchShow() { _match.input = nullptr; }

  engine::Scene& scene() { return _scene; }
  Camera& camera() { return _camera; }
  Input& input() { return _input; }
  Hud& hud() { return _hud; }
  engine::Signal<const engine::Vec3&>& lightning() { return _storm.lightning; }  // where it strikes
  Fx& fx() { return _fx; }
  const Ocean& ocean() const { return _ocean; }
  const FleetShow& fleet() const { return _fleet; }
  void begin_in_mist() { _mist.rise(); }

  void handle(const engine::InputEvent& event);  // what nobody in front of the match has used

  // Runs after the steps of a frame. `since_step` is the match time since the last one: ships are drawn on their way
  // from step to step.
  void frame(double dt, double since_step);
  void fade();  // until the next frame: a match that stands still loses its colours
  void apply_quality(const QualityProfile& quality);
  void give_controls(bool look, bool sail);  // what the player may do now

 private:
  void connect();

  Match& _match;
  int _steps_shown = 0;
  engine::Scene _scene;

  // In the order in which they are built.
  Ocean _ocean;
  Env _env;
  LaunchMist _mist;
  IslandShow _islands;
  StormShow _storm;
  LootShow _loot;
  LootBeams _beams;
  FleetShow _fleet;
  CombatShow _combat;
  Fx _fx;
  CacheShow _caches;
  MatchFx _match_fx;
  SupplyFx _supply_fx;
  ShipFires _fires;
  UpgradeBursts _upgrades;
  BowSpray _bow_spray;
  LookCues _cues;
  CrewShow _crews;
  BattleView _battle_view;
  Camera _camera;
  Input _input;
  Hud _hud;
};

}  // namespace kav
