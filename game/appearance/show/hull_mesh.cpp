/*
 * Turns a HullShape into triangles: it picks stations along the hull, lays lines of points through
 * them at chosen heights, and fills the space between two lines with a ribbon of quads. The port
 * half of the symmetrical parts gathers in a builder of its own and is then added to both sides,
 * while the stern and the decks cross the middle and go straight into the output. Heights are
 * given amidships and HullShape lifts them with the sweep of the rail, so planks, ports and
 * mouldings bend together.
 */
#include "game/appearance/show/hull_mesh.h"

#include "game/appearance/show/ship_paint.h"
#include "game/appearance/show/timber.h"

namespace kav {
namespace {

using engine::Color;
using engine::lerp;
using engine::Mat4;
using engine::MeshBuilder;
using engine::Vec2;
using engine::Vec3;
using engine::Vec4;

constexpr double PLANKS_M = 0.2;  // the bulwark's thickness
constexpr int STATIONS = 18;

class HullBuilder {
 public:
  HullBuilder(MeshBuilder& out, const HullShape& shape, const HullMounts& mounts, int level, const Skin& skin)
      : _out(out), _shape(shape), _mounts(mounts), _paint(ship_paint(level, skin)) {}

  void build() {
    find_stations();
    skin();
    bulwark();
    gun_ports();
    mouldings();
    stem();
    // The port half has to be complete here: what went into _half later would not reach the
    // output, and a part of full width put into it earlier would be there twice.
    add_to_both_sides(_out, _half.take(nullptr));
    transom();
    taffrail();
    decks();
  }

 private:
  struct Line {
    std::vector<Vec3> points;  // one at each station of the port side
    Vec2 edges = PLAIN_EDGES;  // how far they are from the edges of the board that they bound
  };

  // At the height `y` amidships, and `out` metres out of the skin.
  Line line(double y, double out = 0.0, const Vec2& edges = PLAIN_EDGES) const;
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
  void transom();
  void taffrail();
  void deck(double from_z, double to_z, double y);
  void deck_front(double z, double y, float facing);
  void decks();

  MeshBuilder& _out;
  MeshBuilder _half;  // the port half of what is symmetrical
  const HullShape& _shape;
  const HullMounts& _mounts;
  const ShipPaint _paint;
  std::vector<double> _stations;      // along the hull
  // An entry i means that the port spans stations i to i + 1, so no other station may lie between
  // its two edges.
  std::vector<std::size_t> _port_at;  // the stations at which gun ports begin
};

// --- lines along the side ------------------------------------------------------------------------------------

void HullBuilder::find_stations() {
  // The shares of the length are measured at the height of the sill. Other heights reuse the same
  // shares, so the columns of points lean with the stem and the stern.
  const double y = _shape.sill_y;
  std::vector<double> ports;
  for (const Mount& gun : _mounts.cannons_port) ports.push_back(gun.position.z - 0.5 * HullShape::PORT_M);
  // True from 0.3 m behind a port to 0.3 m before it. Dropping even stations there keeps a port in
  // one piece and avoids slivers beside it; the port's own edges are added afterwards.
  const auto near_port = [&](double along) {
    const double z = lerp(_shape.stern_z(y), _shape.stem_z(y), along);
    return std::any_of(ports.begin(), ports.end(),
                       [&](double p) { return z > p - 0.3 && z < p + HullShape::PORT_M + 0.3; });
  };
  for (int i = 0; i <= STATIONS; ++i) {
    const double even = static_cast<double>(i) / STATIONS;
    // The first of the 18 steps is about 0.028 of the length instead of 0.056, and the one just
    // past the middle about 0.072.
    const double along = lerp(even, engine::smoothstep(0.0, 1.0, even), 0.6);  // closer at the ends, which are round
    if (!near_port(along)) _stations.push_back(along);
  }
  for (const double port : ports) {
    _stations.push_back(_shape.along(port, y));
    _stations.push_back(_shape.along(port + HullShape::PORT_M, y));
  }
  std::sort(_stations.begin(), _stations.end());
  // Indices hold only once the stations are sorted. The same expression as above gives the same
  // value, so the search lands on the port's aft edge.
  for (const double port : ports) {
    const auto at = std::lower_bound(_stations.begin(), _stations.end(), _shape.along(port, y));
    _port_at.push_back(static_cast<std::size_t>(at - _stations.begin()));
  }
}

// One point for each station, in their order. Two lines therefore pair up point by point, which
// ribbon() relies on.
HullBuilder::Line HullBuilder::line(double y, double out, const Vec2& edges) const {
  Line made{.edges = edges};
  for (const double along : _stations) made.points.push_back(_shape.on_line(along, y, out));
  return made;
}

void HullBuilder::ribbon(const Line& lower, const Line& upper, const Vec4& paint, bool ports) {
  // A builder of its own, so that smoothing the normals blends the planks of this ribbon and
  // leaves its edges against other ribbons sharp.
  MeshBuilder planks;
  for (std::size_t i = 0; i + 1 < lower.points.size(); ++i) {
    // Leaves out the quad between the two edges of a port. This fits only a ribbon that runs from
    // sill to lintel, or the hole would be too high or too low.
    if (ports && std::find(_port_at.begin(), _port_at.end(), i) != _port_at.end()) continue;
    planks.quad(upper.points[i + 1], upper.points[i], lower.points[i], lower.points[i + 1]);
    for (std::size_t corner = 0; corner < 4; ++corner) {
      // The quad's four vertices are the last ones added: the first two lie on the upper line, the
      // other two on the lower.
      planks.vertices()[planks.vertices().size() - 4 + corner].uv = corner < 2 ? upper.edges : lower.edges;
    }
  }
  planks.smooth_normals();
  _half.color = paint;
  _half.add(planks.take(nullptr));
}

// Three ribbons make the beam: its underside from the skin outward, its face, and its top back to
// the skin. The side against the hull is left out.
void HullBuilder::moulding(double y_from, double y_to, double out, const Vec4& paint) {
  const float width = static_cast<float>(y_to - y_from);
  // Each line carries its distance to both edges of the face. With a width of 0.14 the low line
  // gets 0 and 0.14, the high one 0.14 and 0.
  const Line low = line(y_from, out, {worn_edge(0.0), worn_edge(width)});
  const Line high = line(y_to, out, {worn_edge(width), worn_edge(0.0)});
  ribbon(line(y_from), line(y_from, out), paint);
  ribbon(low, high, paint);
  ribbon(line(y_to, out), line(y_to), paint);
}

// --- the port half -------------------------------------------------------------------------------------------

void HullBuilder::skin() {
  struct Strake {
    double top;
    const Color& color;
    double ledge = INFINITY;  // the height of what juts out above and shades it
    bool ports = false;
  };
  const double rail = _shape.waist_rail_y;
  // From the keel up, each strake beginning where the last one ended, so the tops have to climb or
  // a ribbon would face inward. The extra steps under water follow the round of the bilge.
  const Strake strakes[] = {{-0.6 * _shape.draft, _paint.bottom},
                            {-0.2 * _shape.draft, _paint.bottom},
                            {_shape.line_y, _paint.bottom},
                            {_shape.wale_y, _paint.hull, _shape.wale_y},
                            {_shape.band_y, _paint.hull, _shape.band_y},
                            {_shape.sill_y, _paint.band, rail},
                            {_shape.lintel_y, _paint.band, rail, true},
                            {rail, _paint.band, rail}};
  double bottom = -_shape.draft;
  for (const Strake& strake : strakes) {
    // The shade depends on the distance below the ledge. The rail is 1.3 above the deck, so the
    // sill at 0.36 gets nook(0.94) and the lintel at 1.14 gets nook(0.16). A line between two
    // strakes is made twice, as each may have another ledge.
    const auto edge = [&](double y) {
      const bool shaded = strake.ledge < INFINITY;
      return line(y, 0.0, {PLAIN_EDGE, shaded ? nook(strake.ledge - y) : PLAIN_EDGE});
    };
    ribbon(edge(bottom), edge(strake.top), painted(strake.color, Stuff::HULL), strake.ports);
    bottom = strake.top;
  }
}

// Its inner side; the skin is the outer one.
void HullBuilder::bulwark() {
  const double deck = _shape.deck_y, rail = _shape.waist_rail_y;
  const Vec4 paint = painted(_paint.inside);
  // Set in by the thickness of the planks, and shaded toward both the deck and the rail.
  const auto inside = [&](double y) { return line(y, -PLANKS_M, {nook(y - deck), nook(rail - y)}); };
  // The higher line is passed as the lower one, which turns the ribbon to face inboard. It starts
  // 0.1 below the deck, so no gap shows along the deck's edge.
  ribbon(inside(_shape.sill_y), inside(deck - 0.1), paint);
  ribbon(inside(_shape.lintel_y), inside(_shape.sill_y), paint, true);
  ribbon(inside(rail), inside(_shape.lintel_y), paint);
}

void HullBuilder::gun_ports() {
  const double sill = _shape.sill_y, lintel = _shape.lintel_y;
  for (const std::size_t i : _port_at) {
    const double aft = _stations[i], fore = _stations[i + 1];
    // In order around the opening: aft sill, aft lintel, fore lintel, fore sill. The cut walks
    // this ring, and corners 1 and 2 are the upper edge that the lid hangs from.
    const auto corners = [&](double out) {
      return std::array{_shape.on_line(aft, sill, out), _shape.on_line(aft, lintel, out),
                        _shape.on_line(fore, lintel, out), _shape.on_line(fore, sill, out)};
    };
    // The same two depths as the skin and the inner side of the bulwark, so the cut closes the
    // space between them.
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
  // The lid's height leans 0.7 outward for each 1 upward, about 35 degrees from upright.
  const Vec3 along = fore - aft, up = engine::normalized(Vec3(0.7f, 1.0f, 0.0f));
  const Vec3 x = engine::normalized(along), z = glm::cross(x, up);
  const Vec3 hinge = 0.5f * (aft + fore) + Vec3(0.08f, 0.04f, 0.0f);
  // The lid is modelled around its hinge: x along the port, y up the open lid, z through its
  // thickness.
  _half.transform = Mat4(Vec4(x, 0), Vec4(up, 0), Vec4(z, 0), Vec4(hinge, 1));
  const float width = glm::length(along), height = 0.7f;
  _half.color = painted(_paint.trim, _paint.trim_stuff);
  beam(_half, {0.0f, 0.5f * height, 0.0f}, {width + 0.06f, height, 0.08f});
  _half.color = painted(_paint.inside);
  // Smaller but thicker than the board, 0.12 against 0.08, so it stands 2 cm out of both faces and
  // leaves a rim of trim around it.
  beam(_half, {0.0f, 0.5f * height, 0.0f}, {width - 0.14f, height - 0.18f, 0.12f});
  // The builder is shared, and what follows is given in the ship's frame.
  _half.transform = Mat4(1.0f);
}

void HullBuilder::mouldings() {
  constexpr double LINE_M = HullShape::LINE_M;
  const double rail = _shape.waist_rail_y;
  moulding(_shape.line_y, _shape.line_y + LINE_M, 0.05, painted(_paint.trim, Stuff::HULL));
  moulding(_shape.wale_y, _shape.wale_top, 0.1, painted(_paint.wale, Stuff::HULL));
  moulding(_shape.band_y, _shape.band_y + LINE_M, 0.07, painted(_paint.trim, _paint.trim_stuff));

  // The rail lies on the bulwark and covers it.
  constexpr double OUT = 0.1, IN = -PLANKS_M - 0.08, LOW = -0.02, HIGH = 0.12;
  // For a line on the rail, with its distances to the two edges of the face it bounds. The faces
  // are 0.14 high and 0.38 wide, from 0.1 outside the skin to 0.08 inboard of the planks.
  const auto around = [&](double up, double out, double to_one_edge, double to_other) {
    return line(rail + up, out, {worn_edge(to_one_edge), worn_edge(to_other)});
  };
  const Vec4 paint = painted(_paint.trim);
  // Underside, outer face, top and inner face, going around the rail. Each takes as its lower line
  // the edge where the one before ended, which keeps all four facing outward from the timber.
  ribbon(line(rail + LOW), line(rail + LOW, OUT), paint);
  ribbon(around(LOW, OUT, 0.0, HIGH - LOW), around(HIGH, OUT, HIGH - LOW, 0.0), paint);
  ribbon(around(HIGH, OUT, 0.0, OUT - IN), around(HIGH, IN, OUT - IN, 0.0), paint);
  ribbon(around(HIGH, IN, 0.0, HIGH - LOW), around(LOW, IN, HIGH - LOW, 0.0), paint);
}

// Only the port half of the timber: a flat side, then a bevel to a ridge at x = 0, where it meets
// its mirror image. It follows the curve of the stem from the keel to 0.35 above the rail.
void HullBuilder::stem() {
  constexpr int PARTS = 9;
  const float half = static_cast<float>(0.05 * _shape.half_beam + 0.06);
  const double top = _shape.rail_y(1.0) + 0.35;
  const auto place = [&](int i) {
    const double y = lerp(-_shape.draft, top, static_cast<double>(i) / PARTS);
    return Vec3(0.0f, y, _shape.stem_z(y));
  };
  const Vec3 side(half, 0.0f, 0.0f), back(0.0f, 0.0f, -0.4f), front(0.0f, 0.0f, 0.3f), ridge(0.0f, 0.0f, 0.4f);
  _half.color = painted(_paint.wale, Stuff::HULL);
  for (int i = 0; i < PARTS; ++i) {
    const Vec3 low = place(i), high = place(i + 1);
    board(_half, high + back + side, low + back + side, low + front + side, high + front + side);
    board(_half, high + front + side, low + front + side, low + ridge, high + ridge);
  }
  const Vec3 tip = place(PARTS);
  // Closes the top. The last two corners lie at half the timber's thickness, the first two on the
  // middle plane.
  _half.quad(tip + ridge, tip + back, tip + back + side, tip + front + side);
}

// --- stern and decks -----------------------------------------------------------------------------------------

void HullBuilder::transom() {
  struct Panel {
    double top;
    const Color& color;
  };
  // The upper edges are swept or taken from the rail at the stern, as the side's own lines have
  // risen there.
  const Panel panels[] = {{-0.5 * _shape.draft, _paint.bottom},
                          {_shape.line_y, _paint.bottom},
                          {_shape.sweep(0.0, 0.5 * _shape.deck_y), _paint.hull},
                          {_shape.rail_y(0.0), _paint.band}};
  const Vec3 mirror(-1.0f, 1.0f, 1.0f);
  // At the keel the skin has no width, so the lowest panel narrows to a point.
  Vec3 low = _shape.skin(0.0, -_shape.draft);
  for (const Panel& panel : panels) {
    const Vec3 high = _shape.skin(0.0, panel.top);
    _out.color = painted(panel.color, Stuff::HULL);
    // The stern is built across its whole width by negating x, which is why it goes into _out and
    // not into _half.
    _out.quad(high, high * mirror, low * mirror, low);
    low = high;
  }
  const double line = _shape.line_y + 0.5 * HullShape::LINE_M;  // as along the sides
  // In this frame z points out of the raked stern, so the beam lies flat against it.
  _out.transform = _shape.on_stern(line);
  _out.color = painted(_paint.trim, Stuff::HULL);
  beam(_out, Vec3(0.0f), {2.0f * _shape.skin(0.0, line).x + 0.1f, HullShape::LINE_M, 0.1f});
  _out.transform = Mat4(1.0f);
}

// An arch over the stern between two posts, and a board that fills it.
void HullBuilder::taffrail() {
  constexpr int PARTS = 12;
  constexpr float ABOVE = 0.16f, BELOW = -0.08f, AFT = 0.22f, FORE = -0.3f;
  const double rail = _shape.rail_y(0.0);
  const float half = _shape.skin(0.0, rail).x, rise = static_cast<float>(0.32 * _shape.half_beam);
  // A parabola over the stern: x runs from -1 to 1, and the height is 0 at both posts and `rise`
  // in the middle. A quarter of the way along, at i = 3, x is -0.5 and the height 0.75 of `rise`.
  const auto arch = [&](int i, float up, float aft) {
    const float x = 2.0f * static_cast<float>(i) / PARTS - 1.0f;
    return Vec3(x * half, rise * (1.0f - x * x) + up, aft);
  };
  const auto foot = [](const Vec3& above, float y) { return Vec3(above.x, y, above.z); };
  _out.transform = _shape.on_stern(rail);
  for (int i = 0; i < PARTS; ++i) {
    const auto from = [&](float up, float aft) { return arch(i, up, aft); };
    const auto to = [&](float up, float aft) { return arch(i + 1, up, aft); };
    _out.color = painted(_paint.hull);
    // The outer face needs to reach only 0.1 below the rail, as the transom ends there. The inner
    // one goes 1.3 down, since the transom faces aft alone.
    _out.quad(from(0.0f, 0.03f), to(0.0f, 0.03f), foot(to(0.0f, 0.03f), -0.1f), foot(from(0.0f, 0.03f), -0.1f));
    _out.color = painted(_paint.inside);
    _out.quad(to(0.0f, -0.2f), from(0.0f, -0.2f), foot(from(0.0f, -0.2f), -1.3f), foot(to(0.0f, -0.2f), -1.3f));

    _out.color = painted(_paint.trim, _paint.trim_stuff);
    // Four sides of a box section, 0.24 high and 0.52 deep, that follows the arch. Its ends are
    // hidden in the posts.
    board(_out, from(ABOVE, AFT), to(ABOVE, AFT), to(BELOW, AFT), from(BELOW, AFT));
    board(_out, to(ABOVE, FORE), from(ABOVE, FORE), from(BELOW, FORE), to(BELOW, FORE));
    board(_out, from(ABOVE, FORE), to(ABOVE, FORE), to(ABOVE, AFT), from(ABOVE, AFT));
    board(_out, from(BELOW, AFT), to(BELOW, AFT), to(BELOW, FORE), from(BELOW, FORE));
  }
  for (const float side : {-half, half}) beam(_out, {side, 0.02f, -0.04f}, {0.34f, 0.4f, 0.62f});
  _out.transform = Mat4(1.0f);
}

void HullBuilder::deck(double from_z, double to_z, double y) {
  constexpr int PARTS = 8;
  const auto edge = [&](int i) {
    const double z = lerp(from_z, to_z, static_cast<double>(i) / PARTS);
    // The edge ends halfway through the planks, out of sight behind the inner side of the bulwark.
    // half_width() is 0 past the ends of the hull, where the subtraction would go below zero.
    return Vec3(std::max(0.0, _shape.half_width(z, y) - 0.5 * PLANKS_M), y, z);
  };
  const Vec3 mirror(-1.0f, 1.0f, 1.0f);
  _out.color = painted(_paint.deck);
  for (int i = 0; i < PARTS; ++i) {
    const Vec3 aft = edge(i), fore = edge(i + 1);
    _out.quad(fore, fore * mirror, aft * mirror, aft);
    for (auto corner = _out.vertices().end() - 4; corner != _out.vertices().end(); ++corner) {
      const float half = std::abs(corner->pos.x);  // it lies in the shade of the bulwarks
      // One coordinate for each bulwark: a corner is 0 from its own side and the full width from
      // the other. They swap on starboard, so each keeps meaning the same side across the quad.
      corner->uv = corner->pos.x > 0.0f ? Vec2(nook(0.0), nook(2.0 * half)) : Vec2(nook(2.0 * half), nook(0.0));
    }
  }
}

// The wall below the edge of a raised deck, with a beam along it.
void HullBuilder::deck_front(double z, double y, float facing) {
  const float height = static_cast<float>(y - _shape.deck_y);
  const float width = static_cast<float>(2.0 * (_shape.half_width(z, y) - 0.5 * PLANKS_M));
  const Vec3 middle(0.0f, _shape.deck_y + 0.5f * height, z);
  _out.color = painted(_paint.hull);
  // Moved back by half its thickness, so that the visible face lies exactly at z. `facing` is 1
  // for a wall that looks forward and -1 for one that looks aft.
  beam(_out, middle - Vec3(0, 0, 0.05f * facing), {width, height, 0.1f});
  _out.color = painted(_paint.trim);
  beam(_out, middle + Vec3(0, 0.5f * height, 0.02f * facing), {width, 0.16f, 0.2f});
}

void HullBuilder::decks() {
  // The main deck runs 0.1 on beneath both raised decks, so no slit opens at the foot of their
  // fronts.
  deck(_shape.quarter_z - 0.1, _shape.fore_z + 0.1, _shape.deck_y);
  deck(_shape.stern_z(_shape.quarter_y) + 0.05, _shape.quarter_z, _shape.quarter_y);
  deck(_shape.fore_z, _shape.stem_z(_shape.fore_y) - 0.1, _shape.fore_y);
  deck_front(_shape.quarter_z, _shape.quarter_y, 1.0f);
  deck_front(_shape.fore_z, _shape.fore_y, -1.0f);
}

}  // namespace

// The builder keeps references to the shape and the mounts, so it lives only for this call.
void build_hull(MeshBuilder& out, const HullShape& shape, const HullMounts& mounts, int level, const Skin& skin) {
  HullBuilder(out, shape, mounts, level, skin).build();
}

}  // namespace kav
