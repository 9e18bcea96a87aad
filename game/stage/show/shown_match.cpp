#include "game/stage/show/shown_match.h"

namespace kav {

ShownMatch::ShownMatch(const Stage& stage, PlayedMatch& its_match)
    : played(its_match),
      show(played.match, played.orders(), *stage.assets.get(), stage.quality.profile(), stage.actions,
           stage.machine.display, stage.ui, hints_path(stage.options)),
      haptics(stage.buzzer, played.match),
      touch(played.match, show.camera(), show.input(), stage.actions, stage.ui, haptics,
            {show.scene().camera, [this](const engine::Vec2& at, double pad) { return show.hud().ship_at(at, pad); }}),
      _stage(stage),
      _faces(stage.ui, stage.assets.get()->kit, played.match, show.camera(), show.input(), touch) {
  haptics.listen(played.match.events, show.input(), show.camera());
  touch.listen(played.match.events);
  show.hud().harpooned().cut_tapped.connect(touch, [this] { touch.cut(); });
  show.hud().harpooned().flee_tapped.connect(touch, [this] { touch.flee(); });
  _faces.listen(played.match.events);
  if (stage.audio) {
    _sounds.emplace(*stage.audio, played.match, stage.flow);
    show.lightning().connect<&MatchSounds::on_lightning>(*_sounds);
  }
  stage.machine.renderer.prepare(show.scene());
}

void ShownMatch::frame(double dt) {
  if (!_stage.flow.match_stands()) show.frame(dt, played.since_step());
  touch.frame(dt, show.hud().chart_open());
  haptics.frame(dt);
  const KeyedText* const hint = show.hud().shown().hint;
  _faces.mark(hint ? hint->about : taught);
  _faces.frame(show.hud().shown(), dt);
  if (_sounds) _sounds->frame(_stage.quality.profile().ship_loops);
}

void ShownMatch::show_perf(bool on) {
  if (!on) return perf.reset();
  if (!perf) perf.emplace(_stage.ui, _stage.assets.get()->kit);
}

}  // namespace kav
