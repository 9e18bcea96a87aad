#include "game/hud/show/middle.h"

namespace kav {
namespace {

using engine::Rect, engine::Vec2;

constexpr float GAP = 10.0f;

// On the canvas.
Rect free_room(const HudBase& base, const HudFrame& frame, Edge edge, float away, float height) {
  const ScreenLayout& screen = base.screen;
  const auto scale = static_cast<float>(screen.scale);
  Rect room = screen.room(base.root.size()).grown({-GAP * scale, 0.0f, -GAP * scale, 0.0f});
  const float middle = room.center().x;
  room.pos.y = edge == Edge::UPPER ? room.pos.y + away * scale : room.end().y - (away + height) * scale;
  room.size.y = height * scale;
  const auto leave = [&](const Rect& taken) {
    if (!taken.overlaps(room)) return;
    const float from = taken.center().x < middle ? taken.end().x + GAP * scale : room.pos.x;
    const float to = taken.center().x < middle ? room.end().x : taken.pos.x - GAP * scale;
    room = {{from, room.pos.y}, {std::max(to - from, 1.0f), room.size.y}};
  };
  if (!frame.chart_open) std::ranges::for_each(screen.controls, leave);  // thumbs rest while he reads it
  std::ranges::for_each(frame.corners, leave);
  return room;
}

}  // namespace

float middle_width(const HudBase& base, const HudFrame& frame, Edge edge, float away, float height) {
  return free_room(base, frame, edge, away, height).size.x / static_cast<float>(base.screen.scale);
}

void place_in_middle(const HudBase& base, const HudFrame& frame, engine::Control& panel, Edge edge, float away) {
  const Vec2 size = panel.min_size();
  const Rect room = free_room(base, frame, edge, away, size.y);
  const auto scale = static_cast<float>(base.screen.scale);
  const float fits = std::min(room.size.x / std::max(size.x * scale, 1.0f), 1.0f);
  const float half = 0.5f * size.x * scale * fits, middle = base.screen.room(base.root.size()).center().x;
  const float first = room.pos.x + half, last = std::max(room.end().x - half, first);
  const float aside = engine::clamp(middle, first, last) - middle;
  const bool is_above = edge == Edge::UPPER;
  base.screen.place(panel, {0.5f, is_above ? 0.0f : 1.0f}, {aside / scale, is_above ? away : -away}, Vec2(0.0f),
                    {0.0f, is_above ? 1.0f : -1.0f});
  panel.scale *= fits;
}

}  // namespace kav
