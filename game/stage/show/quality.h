// How much the game draws: one of three tiers, chosen by the player or else by what the machine can do, and all
// the numbers that follow from it.
//
// Whoever draws takes the profile when it is built, and again whenever it changes (`apply_quality`).
#pragma once

#include <string>

#include "engine/show/scene.h"
#include "game/loot/show/loot_beams.h"
#include "game/match/launch_options.h"
#include "game/naval/show/look_cues.h"
#include "game/presentation/show/fx_governor.h"
#include "game/presentation/show/kav_env.h"
#include "game/presentation/show/kav_ocean.h"
#include "game/stage/show/render_scale.h"
#include "game/world/show/island_show.h"

namespace kav {

enum class Tier { LOW, MEDIUM, HIGH };
inline constexpr engine::Words<Tier> TIER_WORDS{"low", "medium", "high"};
constexpr std::string_view word(Tier t) { return TIER_WORDS[t]; }
constexpr std::string_view name(Tier t) {  // as players read it
  return engine::Words<Tier>{"Low", "Medium", "High"}[t];
}

// A module that draws more or less has a struct of its own for it, which stands here.
struct QualityProfile {
  double render_scale = 1.0;  // its size in each direction before it is enlarged
  engine::Edges edges = engine::Edges::MULTISAMPLED;
  int max_fps = 0;       // 0: by what the screen shows
  int shadow_atlas = 0;  // pixels along each side; 0: the renderer's choice

  OceanQuality ocean;
  EnvQuality env;
  IslandQuality islands;
  BeamQuality beams;
  FleetQuality fleet;
  FxQuality fx;
  CueQuality cues;
  int storm_segments = 0;  // of its wall
  int ship_loops = 0;      // ships near the listener that are heard under way

  int br_ship_cap = 0;  // most ships in a "br" match; 0: no limit
};

QualityProfile profile_for(Tier tier, bool mobile);

// What the machine says about itself.
struct DeviceInfo {
  std::string os{};
  std::string model{};    // Apple's, such as iPhone15,2
  std::string gpu{};      // the graphics card's name
  double ram_gb = 0.0;    // 0: unknown
  bool mobile = false;    // a phone or tablet
  bool software = false;  // nothing but the processor draws
};

Tier tier_for(const DeviceInfo& device);  // of a phone or tablet

class Quality {
 public:
  Quality(const DeviceInfo& device, const LaunchOptions& options);

  // "auto", or a tier's word; anything else counts as "auto". An option of the command line stands above it.
  void set_setting(std::string_view setting);

  Tier auto_tier() const { return _auto_tier; }  // what "auto" comes to on this machine
  Tier tier() const { return _chosen.value_or(_auto_tier); }
  QualityProfile profile() const { return profile_for(tier(), _as_mobile); }
  bool as_mobile() const { return _as_mobile; }  // draws no more than a phone
  // How few pixels of the world will do in a window of this size, if the machine can't keep up.
  ScaleRange scale_range(const engine::Vec2& window) const;
  int ship_cap(Mode mode, int requested) const;  // how many ships to build

 private:
  bool _is_phone, _as_mobile;
  Tier _auto_tier;
  std::optional<Tier> _chosen;  // none: auto
  bool _fixed = false;          // by the command line
};

}  // namespace kav
