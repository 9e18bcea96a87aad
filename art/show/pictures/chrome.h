// What lies around the menus' cards: ropes and soft shadows, in nine patches. White, for the kit to colour.
#pragma once

#include "engine/show/image.h"

namespace art {

engine::Image rope_mask(int margin);  // the rope along the edge of a card with round corners
engine::Image soft_shadow();          // 76 pixels of margin, of which the shadow reaches 44 outside

}  // namespace art
