#include "game/appearance/show/hull_mesh.h"

#include <glm/gtc/matrix_transform.hpp>

#include "game/appearance/show/ship_paint.h"

namespace kav {
namespace {

using engine::Color;
using engine::lerp;
using engine::Mat4;
using engine::MeshBuilder;
using engine::Vec3;
using engine::Vec4;

constexpr double PLANKS_M = 0.2;                                // the bulwark's thickness
constexpr double PORT_M = 1.0, SILL_M = 0.36, LINTEL_M = 1.14;  // a gun port's width, and its edges above the deck
constexpr int STATIONS = 18;

class HullBuilder {
 public:
  HullBuilder(MeshBuilder& out, const HullShape& shape, const HullMounts& mounts, int level)
      : _out(out), _shape(shape), _mounts(mounts), _paint(ship_paint(level)) {}

  void build() {
    find_stations();
    skin();
    bulwark();
    gun_ports();
    mouldings();
    stem();
    add_both_halves();
    transom();
    taffrail();
    decks();
  }

 private:
  using Line = std::vector<Vec3>;  // a point at each station of the port side

  // At the height `y` amidships, and `out` metres out of the skin.
  Vec3 point(double along, double y, double out = 0.0) const;
  Line line(double y, double out = 0.0) const;
  // Planks between two lines, facing outward when `upper` lies above `lower`. Gun ports stay open if asked to.
  void ribbon(const Line& lower, const Line& upper, const Vec4& paint, bool ports = false);
  // A beam along the whole side, proud of the skin.
  void moulding(double y_from, double y_to, double out, const Vec4& paint);

  void find_stations();
  void skin();
  void bulwark();
  void gun_ports();
  void lid(const Vec3& aft, const Vec3& fore);
  void mouldings();
  void stem();
  void add_both_halves();
  void transom();
  void taffrail();
  void deck(double from_z, double to_z, double y);
  void deck_front(double z, double y, float facing);
  void decks();

  MeshBuilder& _out;
  MeshBuilder _half;  // the port half of what is symmetrical
  const HullShape& _shape;
  const HullMounts& _mounts;
  const ShipPaint& _paint;
  std::vector<double> _stations;      // along the hull
  std::vector<std::size_t> _port_at;  // the stations at which gun ports begin
};

// --- lines along the side ------------------------------------------------------------------------------------

void HullBuilder::find_stations() {
  const double y = _shape.deck_y + SILL_M;
  std::vector<double> ports;
  for (const Mount& gun : _mounts.cannons_port) ports.push_back(gun.position.z - 0.5 * PORT_M);
  const auto near_port = [&](double along) {
    const double z = lerp(_shape.stern_z(y), _shape.stem_z(y), along);
    return std::any_of(ports.begin(), ports.end(), [&](double p) { return z > p - 0.3 && z < p + PORT_M + 0.3; });
  };
  for (int i = 0; i <= STATIONS; ++i) {
    const double even = static_cast<double>(i) / STATIONS;
    const double along = lerp(even, engine::smoothstep(0.0, 1.0, even), 0.6);  // closer at the ends, which are round
    if (!near_port(along)) _stations.push_back(along);
  }
  for (const double port : ports) {
    _stations.push_back(_shape.along(port, y));
    _stations.push_back(_shape.along(port + PORT_M, y));
  }
  std::sort(_stations.begin(), _stations.end());
  for (const double port : ports) {
    const auto at = std::lower_bound(_stations.begin(), _stations.end(), _shape.along(port, y));
    _port_at.push_back(static_cast<std::size_t>(at - _stations.begin()));
  }
}

Vec3 HullBuilder::point(double along, double y, double out) const {
  const double height = _shape.sweep(along, y);
  const Vec3 place = _shape.skin(along, height);
  if (out == 0.0) return place;
  const Vec3 before = _shape.skin(std::max(0.0, along - 0.02), height);
  const Vec3 after = _shape.skin(std::min(1.0, along + 0.02), height);
  const Vec3 normal = engine::normalized(Vec3(after.z - before.z, 0.0f, before.x - after.x));
  const Vec3 moved = place + normal * static_cast<float>(out);
  return {std::max(0.0f, moved.x), moved.y, moved.z};
}

HullBuilder::Line HullBuilder::line(double y, double out) const {
  Line points;
  for (const double along : _stations) points.push_back(point(along, y, out));
  return points;
}

void HullBuilder::ribbon(const Line& lower, const Line& upper, const Vec4& paint, bool ports) {
  MeshBuilder planks;
  for (std::size_t i = 0; i + 1 < lower.size(); ++i) {
    if (ports && std::find(_port_at.begin(), _port_at.end(), i) != _port_at.end()) continue;
    planks.quad(upper[i + 1], upper[i], lower[i], lower[i + 1]);
  }
  planks.smooth_normals();
  _half.color = paint;
  _half.add(planks.take(nullptr));
}

void HullBuilder::moulding(double y_from, double y_to, double out, const Vec4& paint) {
  const Line low = line(y_from, out), high = line(y_to, out);
  ribbon(line(y_from), low, paint);
  ribbon(low, high, paint);
  ribbon(high, line(y_to), paint);
}

// --- the port half -------------------------------------------------------------------------------------------

void HullBuilder::skin() {
  const double deck = _shape.deck_y;
  struct Strake {
    double top;
    const Color& color;
    bool ports = false;
  };
  const Strake strakes[] = {{-0.6 * _shape.draft, _paint.bottom},
                            {-0.2 * _shape.draft, _paint.bottom},
                            {0.12, _paint.bottom},
                            {0.5 * deck, _paint.hull},
                            {deck + SILL_M, _paint.hull},
                            {deck + LINTEL_M, _paint.band, true},
                            {_shape.waist_rail_y, _paint.band}};
  Line lower = line(-_shape.draft);
  for (const Strake& strake : strakes) {
    Line upper = line(strake.top);
    ribbon(lower, upper, painted(strake.color), strake.ports);
    lower = std::move(upper);
  }
}

// Its inner side; the skin is the outer one.
void HullBuilder::bulwark() {
  const double deck = _shape.deck_y;
  const Vec4 paint = painted(_paint.inside);
  const Line sill = line(deck + SILL_M, -PLANKS_M), lintel = line(deck + LINTEL_M, -PLANKS_M);
  ribbon(sill, line(deck - 0.1, -PLANKS_M), paint);
  ribbon(lintel, sill, paint, true);
  ribbon(line(_shape.waist_rail_y, -PLANKS_M), lintel, paint);
}

void HullBuilder::gun_ports() {
  const double sill = _shape.deck_y + SILL_M, lintel = _shape.deck_y + LINTEL_M;
  for (const std::size_t i : _port_at) {
    const double aft = _stations[i], fore = _stations[i + 1];
    const auto corners = [&](double out) {
      return std::array{point(aft, sill, out), point(aft, lintel, out), point(fore, lintel, out),
                        point(fore, sill, out)};
    };
    const auto outer = corners(0.0), inner = corners(-PLANKS_M);
    _half.color = painted(_paint.inside);
    for (std::size_t k = 0; k < 4; ++k) {  // the cut through the planks
      const std::size_t next = (k + 1) % 4;
      _half.quad(outer[k], outer[next], inner[next], inner[k]);
    }
    lid(outer[1], outer[2]);
  }
}

// Stands open above its port, and shows its red inner side.
void HullBuilder::lid(const Vec3& aft, const Vec3& fore) {
  const Vec3 along = fore - aft, up = engine::normalized(Vec3(0.7f, 1.0f, 0.0f));
  const Vec3 x = engine::normalized(along), z = glm::cross(x, up);
  const Vec3 hinge = 0.5f * (aft + fore) + Vec3(0.08f, 0.04f, 0.0f);
  _half.transform = Mat4(Vec4(x, 0), Vec4(up, 0), Vec4(z, 0), Vec4(hinge, 1));
  const float width = glm::length(along), height = 0.7f;
  _half.color = painted(_paint.trim, _paint.trim_stuff);
  _half.box({0.0f, 0.5f * height, 0.0f}, {width + 0.06f, height, 0.08f});
  _half.color = painted(_paint.inside);
  _half.box({0.0f, 0.5f * height, 0.0f}, {width - 0.14f, height - 0.18f, 0.12f});
  _half.transform = Mat4(1.0f);
}

void HullBuilder::mouldings() {
  const double deck = _shape.deck_y, rail = _shape.waist_rail_y;
  moulding(0.06, 0.24, 0.05, painted(_paint.trim));
  moulding(0.46 * deck, 0.6 * deck, 0.1, painted(_paint.wale));
  moulding(deck + 0.1, deck + 0.24, 0.07, painted(_paint.trim, _paint.trim_stuff));

  // The rail lies on the bulwark and covers it.
  constexpr double OUT = 0.1, IN = -PLANKS_M - 0.08;
  const std::array around{line(rail - 0.02), line(rail - 0.02, OUT), line(rail + 0.12, OUT), line(rail + 0.12, IN),
                          line(rail - 0.02, IN)};
  for (std::size_t i = 0; i + 1 < around.size(); ++i) ribbon(around[i], around[i + 1], painted(_paint.trim));
}

void HullBuilder::stem() {
  constexpr int PARTS = 9;
  const float half = static_cast<float>(0.05 * _shape.half_beam + 0.06);
  const double top = _shape.rail_y(1.0) + 0.35;
  const auto place = [&](int i) {
    const double y = lerp(-_shape.draft, top, static_cast<double>(i) / PARTS);
    return Vec3(0.0f, y, _shape.stem_z(y));
  };
  const Vec3 side(half, 0.0f, 0.0f), back(0.0f, 0.0f, -0.4f), front(0.0f, 0.0f, 0.32f);
  _half.color = painted(_paint.wale);
  for (int i = 0; i < PARTS; ++i) {
    const Vec3 low = place(i), high = place(i + 1);
    _half.quad(high + front + side, high + back + side, low + back + side, low + front + side);
    _half.quad(high + front, high + front + side, low + front + side, low + front);
  }
  const Vec3 tip = place(PARTS);
  _half.quad(tip + front, tip + back, tip + back + side, tip + front + side);
}

void HullBuilder::add_both_halves() {
  const engine::Surface half = _half.take(nullptr);
  _out.color = Vec4(1.0f);
  _out.add(half);
  _out.transform = glm::scale(Mat4(1.0f), Vec3(-1.0f, 1.0f, 1.0f));
  _out.add(half);
  _out.transform = Mat4(1.0f);
}

// --- stern and decks -----------------------------------------------------------------------------------------

void HullBuilder::transom() {
  struct Panel {
    double top;
    const Color& color;
  };
  const Panel panels[] = {{-0.5 * _shape.draft, _paint.bottom},
                          {0.12, _paint.bottom},
                          {_shape.sweep(0.0, 0.5 * _shape.deck_y), _paint.hull},
                          {_shape.rail_y(0.0), _paint.band}};
  const Vec3 mirror(-1.0f, 1.0f, 1.0f);
  Vec3 low = _shape.skin(0.0, -_shape.draft);
  for (const Panel& panel : panels) {
    const Vec3 high = _shape.skin(0.0, panel.top);
    _out.color = painted(panel.color);
    _out.quad(high, high * mirror, low * mirror, low);
    low = high;
  }
}

// An arch over the stern, with a board under it.
void HullBuilder::taffrail() {
  constexpr int PARTS = 10;
  const Vec3 corner = _shape.skin(0.0, _shape.rail_y(0.0));
  const auto arch = [&](int i, float up, float fore) {
    const float x = 1.0f - 2.0f * static_cast<float>(i) / PARTS;
    const float height = static_cast<float>(0.32 * _shape.half_beam) * (1.0f - x * x) + 0.12f;
    return Vec3(corner.x * x * 1.04f, corner.y + height + up, corner.z + fore);
  };
  const auto foot = [&](const Vec3& above, float below) { return Vec3(above.x, corner.y - below, above.z); };
  for (int i = 0; i < PARTS; ++i) {
    const Vec3 left = arch(i, 0.0f, -0.02f), right = arch(i + 1, 0.0f, -0.02f);
    _out.color = painted(_paint.hull);
    _out.quad(left, right, foot(right, 0.05f), foot(left, 0.05f));
    const Vec3 inner_left = arch(i + 1, 0.0f, 0.2f), inner_right = arch(i, 0.0f, 0.2f);
    _out.color = painted(_paint.inside);
    _out.quad(inner_left, inner_right, foot(inner_right, 1.2f), foot(inner_left, 1.2f));

    _out.color = painted(_paint.trim, _paint.trim_stuff);
    constexpr float TOP = 0.14f, UNDER = -0.06f, AFT = -0.16f, FORE = 0.3f;
    _out.quad(arch(i, TOP, AFT), arch(i + 1, TOP, AFT), arch(i + 1, UNDER, AFT), arch(i, UNDER, AFT));
    _out.quad(arch(i + 1, TOP, FORE), arch(i, TOP, FORE), arch(i, UNDER, FORE), arch(i + 1, UNDER, FORE));
    _out.quad(arch(i, TOP, FORE), arch(i + 1, TOP, FORE), arch(i + 1, TOP, AFT), arch(i, TOP, AFT));
    _out.quad(arch(i, UNDER, AFT), arch(i + 1, UNDER, AFT), arch(i + 1, UNDER, FORE), arch(i, UNDER, FORE));
  }
}

void HullBuilder::deck(double from_z, double to_z, double y) {
  constexpr int PARTS = 8;
  const auto edge = [&](int i) {
    const double z = lerp(from_z, to_z, static_cast<double>(i) / PARTS);
    return Vec3(std::max(0.0, _shape.half_width(z, y) - 0.5 * PLANKS_M), y, z);
  };
  const Vec3 mirror(-1.0f, 1.0f, 1.0f);
  _out.color = painted(_paint.deck);
  for (int i = 0; i < PARTS; ++i) {
    const Vec3 aft = edge(i), fore = edge(i + 1);
    _out.quad(fore, fore * mirror, aft * mirror, aft);
  }
}

// The wall below the edge of a raised deck, with a beam along it.
void HullBuilder::deck_front(double z, double y, float facing) {
  const float height = static_cast<float>(y - _shape.deck_y);
  const float width = static_cast<float>(2.0 * (_shape.half_width(z, y) - 0.5 * PLANKS_M));
  const Vec3 middle(0.0f, _shape.deck_y + 0.5f * height, z);
  _out.color = painted(_paint.hull);
  _out.box(middle - Vec3(0, 0, 0.05f * facing), {width, height, 0.1f});
  _out.color = painted(_paint.trim);
  _out.box(middle + Vec3(0, 0.5f * height, 0.02f * facing), {width, 0.16f, 0.2f});
}

void HullBuilder::decks() {
  deck(_shape.quarter_z - 0.1, _shape.fore_z + 0.1, _shape.deck_y);
  deck(_shape.stern_z(_shape.quarter_y) + 0.05, _shape.quarter_z, _shape.quarter_y);
  deck(_shape.fore_z, _shape.stem_z(_shape.fore_y) - 0.1, _shape.fore_y);
  deck_front(_shape.quarter_z, _shape.quarter_y, 1.0f);
  deck_front(_shape.fore_z, _shape.fore_y, -1.0f);
}

}  // namespace

void build_hull(MeshBuilder& out, const HullShape& shape, const HullMounts& mounts, int level) {
  HullBuilder(out, shape, mounts, level).build();
}

}  // namespace kav
