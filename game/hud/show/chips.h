// Single marks of items: in messages, in the ship log and in rows of crew.
#pragma once

#include "engine/fixed_list.h"
#include "engine/show/ui/tween.h"
#include "game/hud/show/drawn.h"

namespace kav {

// An item without levels, on glass.
void draw_plain_item(engine::Canvas& canvas, const Kit& kit, const engine::Rect& rect, const engine::SpriteRef& icon,
                     double alpha = 1.0);

// An item's icon on the colour of its level.
struct ChipIconShown {
  int level = 0;  // 0: the place of an item that is missing
  engine::SpriteRef icon;
  bool plain = false;  // an item without levels
  double alpha = 1.0;
  bool operator==(const ChipIconShown&) const = default;
};
class ChipIcon final : public Drawn<ChipIconShown> {
 public:
  using Drawn::Drawn;
  void pop(engine::Tweens& tweens);  // it is news

 private:
  void draw(engine::Canvas& canvas) override;

  double _pop = 1.0;  // 0 to 1; 1: none runs
};

// A weapon slot in the ship log.
struct TileShown {
  enum class Kind { ITEM, EMPTY, NEXT } kind = Kind::EMPTY;  // NEXT: a higher ship level opens it
  int level = 1;                                             // of the item, or that ship level
  engine::SpriteRef icon;
  bool operator==(const TileShown&) const = default;
};
class Tile final : public Drawn<TileShown> {
 public:
  using Drawn::Drawn;

 private:
  engine::Vec2 content_size() const override { return engine::Vec2(56.0f); }
  void draw(engine::Canvas& canvas) override;
};

// What the living crew is armed with, one pill a head.
struct CrewPillsShown {
  engine::FixedList<int, 10> guns;  // levels
  double width = 0.0;               // to fit into; 0: any
  bool operator==(const CrewPillsShown&) const = default;
};
class CrewPills final : public Drawn<CrewPillsShown> {
 public:
  using Drawn::Drawn;
  bool show(const CrewPillsShown& now);

 private:
  engine::Vec2 content_size() const override;
  void draw(engine::Canvas& canvas) override;
  double pill_width() const;
};

}  // namespace kav
