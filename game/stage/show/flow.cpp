#include "game/stage/show/flow.h"

#include "engine/log.h"

namespace kav {

void FlowState::set(Flow flow) {
  if (flow == _now) return;
  _now = flow;
  engine::log("[kav] flow -> {}", word(flow));
  if (!in_match() || flow == Flow::WON) _paused = false;
  changed.emit();
}

void FlowState::set_paused(bool on) {
  if (on == _paused || !in_match()) return;
  _paused = on;
  engine::log("[kav] {}", on ? "paused" : "goes on");
  changed.emit();
}

}  // namespace kav
