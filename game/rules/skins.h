// The looks' manifest kav/models/skins/skins.json: what numbers can tell of each look. How ships and people are shaped
// that wear it, and their other colours, stand in game/appearance/show/.
//
// A game that can't use the file draws everybody plain. What captains own and wear stays theirs, and others see it.
#pragma once

#include "engine/maths.h"
#include "game/rules/look.h"

namespace engine {
class Files;
}

namespace kav {

struct SkinColors {
  engine::Color deep, mid, light;
};

struct Skin {
  Look look = Look::CLASSIC;  // that is drawn
  int wake = 0;               // which tint its wake has
  SkinColors ship, people;    // of classic ones: none, their colours go by level and rank
};
using Skins = ByLook<Skin>;

inline constexpr std::string_view SKINS_PATH = "kav/models/skins/skins.json";
Skins load_skins(const engine::Files& files);

}  // namespace kav
