// Everything that has a picture of its own.
#pragma once

#include "art/show/pictures/palette.h"

namespace art {

// Levels 1 to 3.
Model cannon(int level);
Model harpoon(int level);
Model spyglass(int level);
Model sword();
Model revolver();
Model rifle();

Model ship(int level);  // 1 to 4
Model hull_plating();

Model captain();
Model crewmate();
Model crew_armor();
Model captain_armor();
Model skull();

Model chest();
Model crate();
Model barrel();
Model shield_keg(bool big);
Model hammer();
Model patch_kit();
Model repair_kit();

Model trophy();
Model crown();
Model anchor();
Model flag();
Model hourglass();
Model gold_star();
Model podium();
Model storm();

// Tiers 1 to 4; the emblem stands in its middle.
Model badge_frame(int tier);

}  // namespace art
