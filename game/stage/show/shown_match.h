// A match with its pictures and sounds, whoever decides it.
#pragma once

#include "game/match/played_match.h"
#include "game/stage/show/match_show.h"
#include "game/stage/show/match_sounds.h"
#include "game/stage/show/stage.h"

namespace kav {

class ShownMatch {
 public:
  ShownMatch(const Stage& stage, std::unique_ptr<PlayedMatch> played);

  void frame(double dt);  // real seconds, after the steps. What stands still is heard all the same

 private:
  const Stage& _stage;
  const std::unique_ptr<PlayedMatch> _played;

 public:
  PlayedMatch& played;
  MatchShow show;

 private:
  std::optional<MatchSounds> _sounds;  // none: nothing is heard
};

}  // namespace kav
