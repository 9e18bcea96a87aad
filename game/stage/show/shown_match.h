// A match with its pictures and sounds, whoever decides it, in the hands of its player. The match outlives them.
#pragma once

#include "game/hud/show/touch_faces.h"
#include "game/match/played_match.h"
#include "game/stage/show/match_show.h"
#include "game/stage/show/match_sounds.h"
#include "game/stage/show/perf_pill.h"
#include "game/stage/show/stage.h"

namespace kav {

class ShownMatch {
 public:
  ShownMatch(const Stage& stage, PlayedMatch& its_match);

  void frame(double dt);  // real seconds, after the steps. What stands still is heard all the same
  void show_perf(bool on);

  PlayedMatch& played;
  MatchShow show;
  Haptics haptics;
  Touch touch;
  std::optional<MarkedControl> taught;  // what a lesson is about
  std::optional<PerfPill> perf;         // while it is shown

 private:
  const Stage& _stage;
  TouchFaces _faces;
  std::optional<MatchSounds> _sounds;  // none: nothing is heard
};

}  // namespace kav
