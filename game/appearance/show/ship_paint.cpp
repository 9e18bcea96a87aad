/*
 * Works out a ship's colours from its level and its skin. A table holds one paint for each level,
 * and each special look has a function for the parts that it colours in its own way. The classic
 * look takes its level's row unchanged. Another look starts from its function's result, then gets
 * its outer hull from the skin and the marks of its level from the table.
 */
#include "game/appearance/show/ship_paint.h"

namespace kav {
namespace {

using engine::rgb;

// Levels count from 1, so the first row is empty. No row names gilt or light, which therefore keep
// their defaults, GOLD and LAMPLIGHT.
const ByLevel<ShipPaint> PAINTS{{
    {},
    {.bottom = rgb(0x8a4a3a),
     .hull = rgb(0xc48c50),
     .wale = rgb(0x7c5230),
     .band = rgb(0xa2a19e),
     .trim = rgb(0xf0e8d8),
     .trim_stuff = Stuff::TIMBER,
     .inside = rgb(0xb4543c),
     .deck = rgb(0xe4bc84),
     .spar = rgb(0xa06e40),
     .canvas = rgb(0xfaf2e0),
     .stripe = rgb(0xa9a7a3)},
    {.bottom = rgb(0x7c3c34),
     .hull = rgb(0xa86e3c),
     .wale = rgb(0x5e3c24),
     .band = rgb(0x3a94e8),
     .trim = rgb(0xf8eed8),
     .trim_stuff = Stuff::TIMBER,
     .inside = rgb(0xb44a3a),
     .deck = rgb(0xe0b47c),
     .spar = rgb(0x8e5e34),
     .canvas = rgb(0xfff8ea),
     .stripe = rgb(0x4aa6f8)},
    {.bottom = rgb(0x5a3030),
     .hull = rgb(0x84492a),
     .wale = rgb(0x46281c),
     .band = rgb(0x8c3cc8),
     .trim = rgb(0xf4ca70),
     .trim_stuff = Stuff::TIMBER,
     .inside = rgb(0xac3e38),
     .deck = rgb(0xdcac74),
     .spar = rgb(0x7e4e2a),
     .canvas = rgb(0xfff6ea),
     .stripe = rgb(0xa044e0)},
    {.bottom = rgb(0x6a2424),
     .hull = rgb(0x34303c),
     .wale = rgb(0x1e1a22),
     .band = rgb(0xa82a30),
     .trim = GOLD,
     .trim_stuff = Stuff::METAL,
     .inside = rgb(0xb03030),
     .deck = rgb(0xdca86c),
     .spar = rgb(0x6e4024),
     .canvas = rgb(0xfff4dc),
     .stripe = rgb(0xf89a24)},
}};

// Leaves bottom, hull, wale, band, trim, its stuff and stripe unset: ship_paint fills them in for
// every look but the classic one.
ShipPaint kraken_paint(const SkinColors& colors) {
  return {.inside = rgb(0x123e4a),
          .deck = rgb(0x5f9a94),
          .spar = rgb(0x1d4450),
          .canvas = rgb(0x1e5a64),
          .gilt = colors.light,
          .light = colors.light,
          .limb = rgb(0x14606c),
          .belly = rgb(0xf0a890)};
}

ShipPaint davy_jones_paint(const SkinColors& /*colors*/) {
  return {.inside = rgb(0x34463a),
          .deck = rgb(0x7c8a70),
          .spar = rgb(0x3c4436),
          .canvas = rgb(0xb4ccb4),
          .gilt = rgb(0x8a9a7a),
          .light = rgb(0xc8ffe0),
          .limb = rgb(0xd8d2b8),
          .belly = rgb(0x9a9a80)};
}

}  // namespace

ShipPaint ship_paint(int level, const Skin& skin) {
  const ShipPaint& plain = at_level(PAINTS, level);
  constexpr ByLook<ShipPaint (*)(const SkinColors&)> REPAINT{{nullptr, kraken_paint, davy_jones_paint}};
  // The classic look has a null entry in the table, so it has to return before the call below.
  if (skin.look == Look::CLASSIC) return plain;
  ShipPaint paint = REPAINT[skin.look](skin.ship);
  paint.bottom = paint.wale = skin.ship.deep;
  paint.hull = skin.ship.mid;
  paint.trim = skin.ship.light;
  paint.trim_stuff = Stuff::TIMBER;
  // Whatever a ship wears, the band along its gun ports and the stripes of its sails tell its level.
  paint.band = plain.band;
  paint.stripe = plain.stripe;
  return paint;
}

}  // namespace kav
