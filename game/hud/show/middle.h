// What stands in the middle of the upper or the lower edge has the room that thumbs and the readouts in the corners
// leave. Lengths are as ScreenLayout::place takes them.
#pragma once

#include "game/hud/show/hud_frame.h"

namespace kav {

enum class Edge { UPPER, LOWER };

// How wide the room is for something so high, so far from the edge.
float middle_width(const HudBase& base, const HudFrame& frame, Edge edge, float away, float height);

// Puts a panel there: in the very middle if that is free, else beside it. What is wider than its room becomes smaller.
void place_in_middle(const HudBase& base, const HudFrame& frame, engine::Control& panel, Edge edge, float away);

}  // namespace kav
