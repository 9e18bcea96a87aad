// The colours of a ship by its level and by the look that it wears, and what its parts are made of.
#pragma once

#include "game/rules/kav_config.h"
#include "game/rules/skins.h"

namespace kav {

// The fourth number of a vertex's colour: how light falls on it. The program `ship` knows them by the same names.
enum class Stuff {
  TIMBER,
  METAL,
  GLOWING,
  PLAIN,
  ROPE,
  HULL,   // timber that the sea washes
  TRIM,   // metal in the colour of a weapon's level; uv is how much it glows, and how strongly light runs over it
  FLESH,  // of what lives in the sea, or bone: wet
};

constexpr engine::Vec4 painted(const engine::Color& color, Stuff stuff = Stuff::TIMBER) {
  return {color.r, color.g, color.b, static_cast<float>(stuff)};
}

inline constexpr engine::Color GOLD = engine::rgb(0xffa834);
inline constexpr engine::Color BLACK_IRON = engine::rgb(0x3a3c42);
inline constexpr engine::Color LAMPLIGHT = engine::rgb(0xffd27a);

struct ShipPaint {
  engine::Color bottom, hull, wale;  // under water, above it, and the dark timbers
  engine::Color band;                // the level's, along the gun ports
  engine::Color trim;                // rails and frames
  Stuff trim_stuff;                  // gilded on the proudest
  engine::Color inside, deck, spar, canvas, stripe;
  engine::Color gilt = GOLD;            // of what is metal
  engine::Color light = LAMPLIGHT;      // in windows and lanterns
  engine::Color limb = {}, belly = {};  // of what grows on it
};
ShipPaint ship_paint(int level, const Skin& skin = {});

}  // namespace kav
