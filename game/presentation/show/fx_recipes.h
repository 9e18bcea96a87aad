// What the effects of single happenings are made of. The order of their parts is what MatchFx knows them by.
#pragma once

#include "game/presentation/show/kav_fx.h"

namespace kav::fx_recipes {

inline constexpr engine::Vec3 WIND{1.5f, 0.0f, 0.6f};  // m/s², that smoke drifts with

FxRecipe muzzle();       // flash, jets, puff, haze, sparks
FxRecipe twang();        // puff
FxRecipe splash();       // crown, column, ring
FxRecipe hull_hit();     // splinters, dust, flash
FxRecipe spark();        // sparks, flash
FxRecipe deck_hit();     // flash, sparks, puff
FxRecipe pickup();       // stars
FxRecipe level_up();     // stars, ring, black smoke, shaft
FxRecipe sinking();      // boiling water, planks, ring, foam
FxRecipe collision();    // splinters, dust, spray, flash, ring, planks
FxRecipe upgrade();      // flash, sparks, halo, glitter, jets, black smoke, flecks
FxRecipe lobby_hit();    // flash, ring, puff
FxRecipe lesson_done();  // ring, stars
FxRecipe chest();        // glow, coins, glitter, dust, shafts, flecks, ring

FxRecipe shield_hit();    // glow, glitter
FxRecipe shield_break();  // glow, shards, sparks, halo, ring on the water, glitter
FxRecipe shield_use();    // goes on: glow, motes, shafts
FxRecipe repair_use();    // goes on: chips, sparks, dust
FxRecipe supply_done();   // stars, glow, ring, dust

}  // namespace kav::fx_recipes
