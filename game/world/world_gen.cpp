#include "game/world/world_gen.h"

#include "engine/log.h"
#include "game/world/island_names.h"

namespace kav {
namespace {

using engine::clamp;
using engine::lerp;
using engine::PI;
using engine::TAU;
using engine::Vec2;
namespace exact = engine::exact;

constexpr double EDGE_MARGIN = 160.0;  // metres without islands inside the rim of the map

constexpr int LANE_COUNT = 3;
constexpr double LANE_WIDTH = 170.0;

constexpr int LARGE_ATTEMPTS = 80;
constexpr double LARGE_GAP = 260.0;

constexpr double HARBOUR_INNER_R = HARBOUR_RINGS.back() + HARBOUR_CLEAR;
constexpr double HARBOUR_EDGE = 90.0;
constexpr double HARBOUR_LANDMARK_R = 88.0;
constexpr Range HARBOUR_SMALL_R{22.0, 46.0};
constexpr double HARBOUR_GAP = 60.0;
constexpr int HARBOUR_VILLAGE = 5;

constexpr double SHORE_SHARE = 0.975;  // of an island's radius, which the highest wave of its shore reaches
constexpr std::array<Range, 3> LARGE_WAVES{{{0.015, 0.03}, {0.01, 0.025}, {0.005, 0.015}}};
constexpr std::array<Range, 3> SMALL_WAVES{{{0.03, 0.08}, {0.02, 0.06}, {0.01, 0.03}}};

// How far caches stand from the shore; crates float.
constexpr engine::ByKind<CacheKind, Range> INLAND{{{4.0, 8.0}, {11.0, 16.0}, {6.0, 13.0}, {}}};
constexpr double SHORE_MARGIN = 2.5;

// A part of a ring about the middle of the map, its distances in map radii.
struct Sector {
  Range angles, distances;
};

// Every draw from the generator changes all that follow, so their order is fixed. No statement makes two of
// them, because a compiler may evaluate the arguments of a call in any order.
class MapMaker {
 public:
  MapMaker(Mode mode, engine::Random rng) : _row(mode_row(mode)), _rng(rng) {
    _map.mode = mode;
    _map.radius = _row.radius;
  }

  WorldMap make() {
    _bumps = exact::Noise(_rng.bits(), 0.035, 3);
    _map.props_seed = _rng.bits();
    lay_lanes();
    if (_row.lobby) {
      place_landmarks();
      place_harbour_islands();
    } else {
      place_large_islands();
      place_small_islands();
    }
    place_anchors();
    return std::move(_map);
  }

 private:
  double draw(const Range& range) { return _rng.real(range[0], range[1]); }
  double draw_angle() { return _rng.unit() * TAU; }

  // --- the sea lanes ------------------------------------------------------------------------------
  void lay_lanes() {
    const double first = _rng.unit() * PI;
    for (int k = 0; k < LANE_COUNT; ++k) {
      const double angle = first + k * PI / LANE_COUNT + _rng.real(-0.2, 0.2);
      const double offset = _rng.real(-0.35, 0.35) * _map.radius;
      const Vec2 to_rim = polar(angle, std::sqrt(_map.radius * _map.radius - offset * offset));
      const Vec2 point = polar(angle + PI / 2.0, offset);
      _map.lanes.push_back({point, polar(angle, 1.0), point - to_rim, point + to_rim});
    }
  }

  bool blocks_lane(const Vec2& pos, double r) const {
    return std::ranges::any_of(_map.lanes, [&](const SeaLane& lane) {
      return std::abs(engine::cross(pos - lane.point, lane.direction)) < r + LANE_WIDTH / 2.0;
    });
  }

  // --- where islands lie --------------------------------------------------------------------------
  bool is_crowded(const Vec2& pos, double r, double gap) const {
    return std::ranges::any_of(_map.islands, [&](const IslandInfo& island) {
      const double needed = r + island.radius + gap;
      return engine::length_squared(island.pos - pos) < needed * needed;
    });
  }

  bool fits(const Vec2& pos, double r, double gap) const {
    return engine::distance(pos, Vec2(0.0f)) + r <= _map.radius - EDGE_MARGIN && !is_crowded(pos, r, gap);
  }

  // One in the middle from three on, the others about it.
  void place_large_islands() {
    const int count = _row.large_islands;
    const int central = count >= 3 ? 1 : 0;
    const Range distances = central ? Range{0.26, 0.40} : Range{0.12, 0.30};
    const double first = draw_angle();
    for (int k = 0; k < count; ++k) {
      const double angle = first + TAU * (k - central) / std::max(count - central, 1);
      const Sector sector =
          k < central ? Sector{{0.0, TAU}, {0.0, 0.07}} : Sector{{angle - 0.35, angle + 0.35}, distances};
      if (!place_large_island(sector)) engine::log_error("kav_world: could not place large island {}", k);
    }
  }

  bool place_large_island(const Sector& sector) {
    const double r = lerp(125.0, 235.0, clamp((_map.radius - 900.0) / 3300.0, 0.0, 1.0)) * _rng.real(0.9, 1.1);
    for (int attempt = 0; attempt < 2 * LARGE_ATTEMPTS; ++attempt) {
      const double angle = draw(sector.angles);
      const Vec2 pos = polar(angle, draw(sector.distances) * _map.radius);
      const bool keep_lanes = attempt <= LARGE_ATTEMPTS / 2;
      const double gap = attempt < LARGE_ATTEMPTS ? LARGE_GAP : 0.6 * LARGE_GAP;
      if (!fits(pos, r, gap) || (keep_lanes && blocks_lane(pos, r))) continue;
      add_island(pos, r, true);
      return true;
    }
    return false;
  }

  // All over the map, the larger ones toward its middle.
  void place_small_islands() {
    const int count = _row.small_islands;
    const double wide_gap = _map.radius > 2000.0 ? 95.0 : 70.0;
    int placed = 0;
    for (int tries = 1; placed < count && tries <= 400 * count; ++tries) {
      const double angle = draw_angle();
      const double out = std::sqrt(_rng.unit());
      const Vec2 pos = polar(angle, out * (_map.radius - EDGE_MARGIN));
      const double r = clamp(lerp(66.0, 26.0, exact::pow(out, 0.8)) * _rng.real(0.8, 1.2), 22.0, 78.0);
      const double gap = tries < 200 * count ? wide_gap : 0.6 * wide_gap;
      const bool keep_lanes = tries <= 250 * count;
      if (!fits(pos, r, gap) || (keep_lanes && blocks_lane(pos, r))) continue;
      add_island(pos, r, false);
      ++placed;
    }
    if (placed < count) engine::log_error("kav_world: placed {} of {} small islands", placed, count);
  }

  // --- the harbour, whose middle stays open for its ships ---------------------------------------------
  double harbour_rim() const { return _map.radius - HARBOUR_EDGE; }

  void place_landmarks() {
    const double first = draw_angle();
    for (int k = 0; k < _row.large_islands; ++k) {
      const double r = HARBOUR_LANDMARK_R * _rng.real(0.95, 1.05);
      const double nearest = HARBOUR_INNER_R + r;
      const double distance = std::min(nearest + _rng.real(0.0, 10.0), std::max(nearest, harbour_rim() - r));
      IslandInfo& island = add_island(polar(first + TAU * k / _row.large_islands, distance), r, true);
      island.village = HARBOUR_VILLAGE;
      island.name = island.name.substr(0, island.name.rfind(' ')) + " Harbour";
    }
  }

  void place_harbour_islands() {
    const int count = _row.small_islands;
    int placed = 0;
    for (int tries = 1; placed < count && tries <= 300 * count; ++tries) {
      const double r = draw(HARBOUR_SMALL_R);
      const double nearest = HARBOUR_INNER_R + r;
      const double angle = draw_angle();
      const Vec2 pos = polar(angle, _rng.real(nearest, std::max(nearest, harbour_rim() - r)));
      const double gap = tries < 150 * count ? HARBOUR_GAP : 0.6 * HARBOUR_GAP;
      const bool keep_lanes = tries <= 200 * count;
      if (is_crowded(pos, r, gap) || (keep_lanes && blocks_lane(pos, r))) continue;
      add_island(pos, r, false);
      ++placed;
    }
    if (placed < count) engine::log_error("kav_world: harbour placed {} of {} small islands", placed, count);
  }

  // --- the shape of an island -------------------------------------------------------------------------
  IslandInfo& add_island(const Vec2& pos, double r, bool large) {
    IslandInfo island;
    island.pos = pos;
    island.radius = r;
    island.large = large;
    island.index = static_cast<int>(_map.islands.size());
    island.bumps = _bumps;
    draw_shore(island);
    if (large) {
      draw_large_ground(island);
    } else {
      draw_small_ground(island);
    }
    const double peak_angle = draw_angle();
    island.peak_off = polar(peak_angle, island.rv * _rng.real(0.05, 0.2));
    island.peak_r = island.rv * _rng.real(0.26, 0.34);
    island.name = _names.next(large, _rng);
    trace_outline(island);
    return _map.islands.emplace_back(std::move(island));
  }

  void draw_shore(IslandInfo& island) {
    const auto& waves = island.large ? LARGE_WAVES : SMALL_WAVES;
    for (int i = 0; i < 3; ++i) island.amps[i] = static_cast<float>(draw(waves[i]));
    for (float& phase : island.phs) phase = static_cast<float>(draw_angle());
    island.rv = SHORE_SHARE * island.radius / (1.0 + island.amps[0] + island.amps[1] + island.amps[2]);
  }

  void draw_large_ground(IslandInfo& island) {
    set_beach(island, _rng.real(16.0, 22.0), 1.5);
    island.hill = _rng.real(14.0, 22.0);
    island.peak_h = _rng.real(38.0, 62.0);
    island.depth = 9.0;
  }

  void draw_small_ground(IslandInfo& island) {
    const double roll = _rng.unit();
    if (island.radius < 32.0 && roll < 0.3) {
      island.kind = IslandKind::SANDBAR;
    } else if (roll > 0.78) {
      island.kind = IslandKind::ROCKY;
    }
    const bool sandbar = island.kind == IslandKind::SANDBAR;
    set_beach(island, sandbar ? 0.95 * island.rv : clamp(0.22 * island.rv, 7.0, 14.0), 1.15);
    island.hill = _rng.real(2.5, 5.0) + 0.06 * island.rv;
    if (sandbar) island.hill = 0.3;
    if (island.kind == IslandKind::ROCKY) island.hill = _rng.real(6.0, 11.0);
    island.depth = 5.0;
  }

  static void set_beach(IslandInfo& island, double width, double height) {
    island.beach_u = clamp(1.0 - width / island.rv, 0.05, 0.95);
    island.beach_h = height;
  }

  static void trace_outline(IslandInfo& island) {
    const int points = island.large ? 48 : 24;
    for (int i = 0; i < points; ++i) {
      const double angle = TAU * i / points;
      island.outline.push_back(island.pos + polar(angle, island.shore_r(angle)));
    }
  }

  // --- the caches -------------------------------------------------------------------------------------
  void place_anchors() {
    for (const IslandInfo& island : _map.islands) {
      const int huts = island.large ? 0 : _row.small_huts;
      const int count = island.large ? _row.large_caches : huts + _row.small_chests;
      const double first = draw_angle();
      for (int k = 0; k < count; ++k) {
        const double angle = first + (k + _rng.real(-0.35, 0.35)) * TAU / count;
        add_anchor(island, island.large ? CacheKind::LARGE : k < huts ? CacheKind::HUT : CacheKind::CHEST, angle);
      }
    }
  }

  void add_anchor(const IslandInfo& island, CacheKind kind, double angle) {
    const double shore = island.shore_r(angle);
    const double inland = draw(INLAND[kind]);
    const double wanted = island.kind == IslandKind::SANDBAR ? 0.45 * shore : shore - inland;
    // Within a ship's reach, but first of all on dry land: a large island's shore can dip deeper than that.
    const double reachable = std::max(island.radius - LOOT.cache_inland_max + 2.0, 2.0);
    const Vec2 local = polar(angle, std::min(std::max(wanted, reachable), shore - SHORE_MARGIN));

    LootAnchor anchor;
    anchor.pos = engine::on_sea(island.pos + local, island.height_local(local));
    anchor.kind = kind;
    anchor.island = island.index;
    anchor.table = island.large ? _row.table_large : _row.table_small;
    anchor.index = static_cast<int>(_map.anchors.size());
    anchor.facing = polar(angle, 1.0);
    _map.anchors.push_back(anchor);
  }

  const ModeRow& _row;
  engine::Random _rng;
  IslandNames _names;
  exact::Noise _bumps{0};
  WorldMap _map;
};

}  // namespace

WorldMap generate_map(Mode mode, engine::Random rng) { return MapMaker(mode, rng).make(); }

}  // namespace kav
