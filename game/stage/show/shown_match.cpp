#include "game/stage/show/shown_match.h"

namespace kav {

ShownMatch::ShownMatch(const Stage& stage, std::unique_ptr<PlayedMatch> its_match)
    : _stage(stage),
      _played(std::move(its_match)),
      played(*_played),
      show(played.match, played.orders(), stage.assets, stage.quality.profile(), stage.actions, stage.machine.display,
           stage.ui, hints_path(stage.options)) {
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
