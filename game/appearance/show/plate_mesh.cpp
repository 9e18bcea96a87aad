#include "game/appearance/show/plate_mesh.h"

#include "game/appearance/show/ship_paint.h"
#include "game/appearance/show/timber.h"

namespace kav {
namespace {

using engine::Color;
using engine::lerp;
using engine::MeshBuilder;
using engine::Vec3;

// What a vertex belongs to, as the program `plating` knows it.
enum class Part { PLATE, RIVET, STRIP, BEHIND };

constexpr Color STEEL = engine::rgb(0xa3adbb), COPPER = engine::rgb(0xe07a48), YELLOW_GOLD = engine::rgb(0xffae30);
constexpr Color PALE = engine::rgb(0xf2f5fa), COAL = engine::rgb(0x2a2624);
constexpr Color VIOLET{0.66f, 0.27f, 0.96f, 0.0f};  // no opacity: it glows

constexpr std::array<std::array<Color, 4>, 4> METALS{{{STEEL, PALE, STEEL, BLACK_IRON},
                                                      {COPPER, PALE, COPPER, BLACK_IRON},
                                                      {YELLOW_GOLD, VIOLET, YELLOW_GOLD, BLACK_IRON},
                                                      {COAL, GOLD, GOLD, GOLD}}};

// The levels from which on a hull has more than its belt of plates.
constexpr int LOW_STRIP = 2, UPPER_ROWS = 3, HIGH_STRIP = 4;

constexpr double PLATE_M = 1.35, GAP_M = 0.09;
constexpr double PROUD_M = 0.2;  // out of the skin: the wale has room behind them
constexpr double BEVEL_M = 0.05;
constexpr double BEND_M = 0.7;                        // a plate bends with the hull every so often
constexpr double BELT_M = 0.74;                       // the least height of the lower row
constexpr double UPPER_M = 0.5;                       // the height of the row between the gun ports
constexpr double PORT_ROOM_M = 0.16;                  // beside a gun port
constexpr double AFT = 0.04, FORE = 0.94;             // where the armour ends, as shares of the hull
constexpr double UPPER_AFT = 0.2, UPPER_FORE = 0.82;  // past the windows and the anchor

class PlateBuilder {
 public:
  PlateBuilder(MeshBuilder& out, const HullShape& shape, const HullMounts& mounts)
      : _out(out), _shape(shape), _mounts(mounts) {}

  void build() {
    const double low = _shape.line_y + HullShape::LINE_M + 0.02;
    const double high = std::max(low + BELT_M, _shape.wale_top + 0.06);
    row(AFT, FORE, low, high);
    _from_level = LOW_STRIP;
    strip(_shape.line_y - 0.05, low + 0.05);
    _from_level = HIGH_STRIP;
    strip(high - 0.03, high + 0.13);
    _from_level = UPPER_ROWS;
    between_ports();
  }

 private:
  void paint(Part part) { _out.color = {static_cast<float>(part), static_cast<float>(_from_level), 0.0f, 1.0f}; }

  // As many plates as fit, all of one length, on an iron that shows between them.
  void row(double aft, double fore, double low, double high) {
    paint(Part::BEHIND);
    slab(aft, fore, low - 0.02, high + 0.02, PROUD_M - 0.04);
    const double length = (fore - aft) * _shape.length_at(low);
    const int plates = std::max(1, static_cast<int>(std::lround(length / (PLATE_M + GAP_M))));
    const double gap = 0.5 * GAP_M / _shape.length_at(low);
    for (int i = 0; i < plates; ++i) {
      plate(lerp(aft, fore, static_cast<double>(i) / plates) + gap,
            lerp(aft, fore, static_cast<double>(i + 1) / plates) - gap, low, high);
    }
  }

  void between_ports() {
    const double middle = 0.5 * (_shape.sill_y + _shape.lintel_y), room = 0.5 * HullShape::PORT_M + PORT_ROOM_M;
    std::vector<double> ports;
    for (const Mount& gun : _mounts.cannons_port) ports.push_back(gun.position.z);
    std::sort(ports.begin(), ports.end());
    double aft = UPPER_AFT;
    const auto fill = [&](double fore) {
      if ((fore - aft) * _shape.length_at(middle) > 0.5 * PLATE_M) {
        row(aft, fore, middle - 0.5 * UPPER_M, middle + 0.5 * UPPER_M);
      }
    };
    for (const double port : ports) {
      fill(_shape.along(port - room, middle));
      aft = _shape.along(port + room, middle);
    }
    fill(UPPER_FORE);
  }

  // A slab with bevelled edges, and a rivet in each corner.
  void plate(double aft, double fore, double low, double high) {
    paint(Part::PLATE);
    slab(aft, fore, low, high, PROUD_M);
    paint(Part::RIVET);
    const double inset = 0.17 / _shape.length_at(low);
    for (const double along : {aft + inset, fore - inset}) {
      for (const double y : {low + 0.14, high - 0.14}) {
        const Vec3 root = _shape.on_line(along, y, PROUD_M - 0.01), tip = _shape.on_line(along, y, PROUD_M + 0.05);
        _out.cylinder(root, tip, 0.07, 0.03, 5);
      }
    }
  }

  // An unbroken band.
  void strip(double low, double high) {
    paint(Part::STRIP);
    slab(AFT, FORE, low, high, PROUD_M - 0.03);
  }

  void slab(double aft, double fore, double low, double high, double proud) {
    const double length = _shape.length_at(low), bevel = BEVEL_M / length;
    const int bends = std::max(1, static_cast<int>(std::ceil((fore - aft) * length / BEND_M)));
    const auto column = [&](double along, bool end) {
      const double out = end ? 0.0 : proud;
      return std::array{_shape.on_line(along, high), _shape.on_line(along, high - BEVEL_M, out),
                        _shape.on_line(along, low + BEVEL_M, out), _shape.on_line(along, low)};
    };
    auto before = column(aft, true);
    const auto go_to = [&](double along, bool end) {
      const auto here = column(along, end);
      for (std::size_t i = 0; i < 3; ++i) _out.quad(here[i], before[i], before[i + 1], here[i + 1]);
      before = here;
    };
    for (int i = 0; i <= bends; ++i) {
      go_to(lerp(aft + bevel, fore - bevel, static_cast<double>(i) / bends), false);
    }
    go_to(fore, true);
  }

  MeshBuilder& _out;
  const HullShape& _shape;
  const HullMounts& _mounts;
  int _from_level = 1;  // of the armour, for what is being built
};

}  // namespace

engine::MaterialRef plating_material() {
  std::vector<engine::Vec4> metals;
  for (const auto& level : METALS) {
    for (const Color& metal : level) {
      metals.push_back(engine::linear(metal));
      metals.back().w = metal.a > 0.0f ? 0.0f : 1.0f;
    }
  }
  auto material = std::make_shared<engine::Material>("plating");
  material->params.set("metals", std::span<const engine::Vec4>(metals));
  return material;
}

void build_plating(MeshBuilder& out, const HullShape& shape, const HullMounts& mounts) {
  MeshBuilder port;
  PlateBuilder(port, shape, mounts).build();
  add_to_both_sides(out, port.take(nullptr));
}

}  // namespace kav
