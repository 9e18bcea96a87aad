#include "game/stage/show/shown_match.h"

namespace kav {

ShownMatch::ShownMatch(const Stage& stage, PlayedMatch& its_match)
    : played(its_match),
      show(played.match, played.orders(), stage.assets, stage.quality.profile(), stage.actions, stage.machine.display,
           stage.ui, hints_path(stage.options)),
      _stage(stage) {
  if (stage.audio) {
    _sounds.emplace(*stage.audio, played.match, stage.flow);
    show.lightning().connect<&MatchSounds::on_lightning>(*_sounds);
  }
  stage.machine.renderer.prepare(show.scene());
}

void ShownMatch::frame(double dt) {
  if (!_stage.flow.match_stands()) show.frame(dt, played.since_step());
  if (_sounds) _sounds->frame(_stage.quality.profile().ship_loops);
}

}  // namespace kav
