// What captains and sailors look like who have bought a look: shapes that nobody else has, so that they are known by
// their outlines. Armour and weapons come on top, the same for all.
#pragma once

#include "game/appearance/show/figure_tailor.h"

namespace kav {

void dress_as_kraken(Tailor& tailor, bool captain);      // sea-green skin, and arms with suckers for hair and beard
void dress_as_davy_jones(Tailor& tailor, bool captain);  // drowned long ago: bones, rags, weed and coral

}  // namespace kav
