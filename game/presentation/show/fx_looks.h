// What particles can look like, and the pictures and meshes that they are drawn with.
#pragma once

#include "engine/files.h"
#include "engine/show/particles.h"

namespace kav {

// Each is one draw call for all effects together.
struct FxLayer {
  enum Kind : std::size_t { SPRITES, CHIPS, COINS };
};

// How the program `fx_sprite` draws a sprite. What shines needs no light, and its colour may be brighter than white.
struct FxLook {
  enum Kind {
    SMOKE,   // a lit puff, which dissolves
    SPRAY,   // water torn to drops
    JET,     // the same, drawn out along its height
    FLAME,   // a tongue of fire
    FLASH,   // light alone: a hot middle and a soft edge
    STREAK,  // light stretched along its height
    STAR,    // glitter, which also shows before a bright sky
    GLOW,    // a coloured ball of light that hides some of what is behind it
    SHAFT,   // the same, stretched along its height
    FLECK,   // a dark scrap
    RING,    // foam that opens on the water
    HALO,    // a circle of light
  };
};

// Takes a moment, so a run does it once.
struct FxTextures {
  FxTextures() = default;  // none, for who looks at no picture
  explicit FxTextures(const engine::Files& files);

  engine::TextureRef sides, bodies;  // as art/show/fx_sheets.cpp paints them
};

std::vector<engine::Particles::Layer> fx_layers(const FxTextures& textures);

}  // namespace kav
