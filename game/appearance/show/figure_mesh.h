// Builds captains and sailors from round shapes, for the program `figure`: chunky, with big heads and hands, so that
// one reads them from afar.
#pragma once

#include "engine/show/mesh.h"
#include "game/rules/skins.h"

namespace kav {

enum class Rank { CAPTAIN, SAILOR };

// What one figure has and another lacks. All are in the mesh, and each figure shows its own.
enum class Piece {
  BODY,
  SWORD,
  REVOLVER,
  RIFLE,
  GOLD_RIFLE,
  GLASS_AT_BELT,
  GLASS_IN_HAND,
  HAT,  // of a sailor: one of three
  OTHER_HAT,
  THIRD_HAT,
};

// The fourth number of a vertex's colour. Cloth takes the crew's colour, skin the figure's own.
enum class FigureStuff { PLAIN, METAL, CLOTH, SKIN, GLOWING };

// `armor`: 0 to 4. Without detail it is for those who are small in the picture.
engine::Surface build_figure(Rank rank, const Skin& skin, int armor, bool detailed);

}  // namespace kav
