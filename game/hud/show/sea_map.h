// The two sea maps: the minimap around the ship that the player follows, and the chart of the whole sea. North is up.
#pragma once

#include "engine/show/ui/containers.h"
#include "game/hud/show/map_watch.h"

namespace kav {

// A disc of sea that fills its rectangle. Whoever shows it asks for a repaint as often as it shall follow the match.
class SeaMap final : public engine::Control {
 public:
  enum class Kind { MINIMAP, CHART };
  SeaMap(Kind kind, const MapSight& sight, std::string map_name = {});

 private:
  bool is_chart() const { return _kind == Kind::CHART; }
  engine::Vec2 on_map(const engine::Vec2& world) const { return _center + (world - _middle) * _px_per_m; }
  // A place on the map, drawn at most so far from its middle.
  engine::Vec2 pinned(const engine::Vec2& place, double most) const;

  void draw(engine::Canvas& canvas) override;
  void draw_sea(engine::Canvas& canvas) const;
  void draw_storm(engine::Canvas& canvas) const;
  void draw_island(engine::Canvas& canvas, const IslandInfo& island);
  void draw_crates(engine::Canvas& canvas) const;
  void draw_ships(engine::Canvas& canvas) const;
  void draw_own_ship(engine::Canvas& canvas) const;

  const Kind _kind;
  const MapSight& _sight;
  const engine::MaterialRef _disc;

  // Of the drawing under way.
  engine::Vec2 _center{0.0f}, _middle{0.0f};  // on the map, and in the world
  float _radius = 0.0f, _px_per_m = 0.0f;
  std::vector<engine::Canvas::Edge> _shore;
};

// The minimap in its ring, with the mark of the north.
class Minimap final : public engine::Control {
 public:
  Minimap(const Kit& kit, const MapSight& sight, std::string holder_name = "Minimap");

  SeaMap& map;
  void set_badge(double size);  // px, of the mark that it can be tapped; 0: it can't

 private:
  void draw_ring_on(engine::Canvas& canvas) const;
  const Kit& _kit;
  engine::Control* _ring;
  double _badge = 0.0;
};

// The chart on its sheet, with compass, legend, and room for a line about the match and one about the storm.
class SeaChart final : public engine::Picture {
 public:
  SeaChart(const Kit& kit, const MapSight& sight, std::string chart_name = {});

  SeaMap& map;
  engine::Label &match_line, &storm_line;
  void show_words(bool on);  // the lines and the legend; not on a chart that is too small to read them

 private:
  engine::Label& add_line(const Kit& kit, const engine::Rect& place, engine::Align align);
  void add_compass(const Kit& kit);

  engine::Control* _legend;
};

// What the chart's symbols mean.
void add_map_legend(engine::Control& row, const engine::TextStyleRef& style);

}  // namespace kav
