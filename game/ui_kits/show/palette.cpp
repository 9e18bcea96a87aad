#include "game/ui_kits/show/palette.h"

namespace kav {

engine::Color rarity_color(int rarity) { return rarity < 0 ? C_HEMP : level_color(level_for_rarity(rarity)); }

engine::Color condition_color(double frac) { return frac > 0.6 ? C_GOOD : frac > 0.3 ? C_WARN : C_DANGER; }

}  // namespace kav
