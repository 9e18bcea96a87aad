// Where the ships of a match stand on the canvas, and what is in the way there.
#pragma once

#include "game/hud/show/hud_frame.h"

namespace kav {

// A place so many metres above a ship as it is drawn; none while that lies behind the camera.
std::optional<engine::Vec2> screen_of(const HudBase& base, const Ship& ship, double height);
std::optional<engine::Vec2> screen_of(const HudBase& base, const engine::Vec3& point);
double name_height(const Ship& ship);  // above its masts, in metres
inline constexpr double LENS = 0.43;   // radius of the spyglass's, as a share of the canvas's height

// Around a ship; without area while it lies behind the camera.
engine::Rect ship_screen_box(const HudBase& base, const Ship& ship);

// The ship that a player touches there, or misses by so little; none of them: nullptr. Its name will do, too.
Ship* ship_at(const HudBase& base, const HudFrame& frame, const engine::Vec2& point, double pad);

// The reticle, the prompt below it, or a nameplate, that a rectangle would come too close to; none when it is free.
const engine::Rect* in_the_way(const HudFrame& frame, const engine::Rect& rect, double gap);
// How far it must rise to be free.
float lift_clear(const HudFrame& frame, const engine::Rect& rect, double gap);

// Where something stands at the least cost, clear of all that is taken; none: only at a higher one. A pixel up costs 1,
// one down 2 and one aside 3, as it names a ship below it.
std::optional<engine::Rect> nearest_free(const engine::Rect& wanted, const engine::Rect& room,
                                         std::span<const engine::Rect> taken, float most = engine::INF);

}  // namespace kav
