// The two sea maps: the minimap around the ship that the player follows, and the chart of the whole sea. North is up.
#pragma once

#include "game/hud/show/map_watch.h"

namespace kav {

// A disc of sea in the middle of its rectangle; nothing reaches beyond it.
class SeaMap final : public engine::Control {
 public:
  enum class Kind { MINIMAP, CHART };
  SeaMap(Kind kind, const MapSight& sight, std::string map_name = {});

 private:
  void draw(engine::Canvas& canvas) override;
  engine::Vec2 on_map(const engine::Vec2& world) const;

  void draw_sea(engine::Canvas& canvas) const;
  void draw_storm(engine::Canvas& canvas) const;
  void draw_islands(engine::Canvas& canvas);
  void draw_crates(engine::Canvas& canvas) const;
  void draw_ships(engine::Canvas& canvas) const;
  void draw_own_ship(engine::Canvas& canvas) const;

  const Kind _kind;
  const MapSight& _sight;
  engine::MaterialRef _disc;
};

// The minimap in its ring, with the mark of the north.
class Minimap final : public engine::Control {
 public:
  Minimap(const Kit& kit, const MapSight& sight, std::string holder_name = "P1_Minimap");
  SeaMap& map() { return _map; }

 private:
  SeaMap& _map;
};

// The chart's sheet: title, map, compass letters, legend, and room for a line about the match and one about the storm.
class SeaChart final : public engine::Control {
 public:
  SeaChart(const Kit& kit, const MapSight& sight, std::string chart_name = {});
  SeaMap& map() { return *_map; }
  engine::Label& match_line() { return *_match_line; }
  engine::Label& storm_line() { return *_storm_line; }

 private:
  void add_compass(const Kit& kit);
  void add_legend(const Kit& kit);

  SeaMap* _map;
  engine::Label* _match_line;
  engine::Label* _storm_line;
};

}  // namespace kav
