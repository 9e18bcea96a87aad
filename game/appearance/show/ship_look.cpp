/*
 * Keeps the fixed table of what sets each look apart, from which the builders of rig and sea life
 * read how a ship is grown over or wrecked.
 */
#include "game/appearance/show/ship_look.h"

namespace kav {
namespace {

// Indexed by Look, so the rows must keep its order. A place is {along, up, out}, as
// LifeBuilder::place() reads it: {0.0, 0.3, -0.25} lies at the stern, at 0.3 of the rail's height
// and a quarter of the half beam inside the skin, which hides the root. A limb with `curl_deg`
// rolls on past its last place, 420 being one turn and 60 degrees more, so its places must already
// bend the way it should roll.
const ByLook<ShipLook> SHIPS{{
    {},
    {.figurehead = Figurehead::KRAKEN,
     .limbs = {{.way = {{0.97, 0.5, 0.0}, {0.95, 0.95, 0.18}, {0.89, 1.4, 0.36}, {0.87, 1.8, 0.3}},
                .thick = 0.18,
                .curl_deg = 420},
               {.way = {{0.05, 0.1, 0.02}, {0.0, 0.5, 0.2}, {-0.05, 1.0, 0.42}, {-0.02, 1.5, 0.5}, {0.04, 1.75, 0.44}},
                .thick = 0.19,
                .curl_deg = 430},
               {.way = {{1.0, 0.5, 0.06}, {0.95, 0.38, 0.07}, {0.89, 0.28, 0.06}, {0.83, 0.4, 0.08}},
                .thick = 0.15,
                .curl_deg = 400},
               {.way = {{1.0, 0.42, 0.05}, {1.05, 0.48, 0.25}, {1.1, 0.4, 0.5}},
                .thick = 0.13,
                .curl_deg = 380,
                .from_level = 2},
               {.way = {{0.02, 0.3, 0.05}, {0.1, 0.26, 0.07}, {0.19, 0.36, 0.07}, {0.27, 0.26, 0.07}},
                .thick = 0.13,
                .curl_deg = 380,
                .from_level = 2},
               {.way = {{0.01, 0.6, -0.35}, {-0.06, 1.0, -0.3}, {-0.09, 1.5, -0.1}},
                .thick = 0.13,
                .curl_deg = 420,
                .from_level = 3}},
     .suckers = true,
     .scalloped = 0.2,
     .fork = 0.55,
     .veins = engine::rgb(0x20e8d8)},
    {.figurehead = Figurehead::SKULL,
     .limbs = {{.way = {{0.0, 0.3, -0.25}, {0.0, 1.0, 0.2}, {0.01, 1.6, 0.1}, {0.02, 1.9, -0.15}}, .thick = 0.13},
               {.way = {{0.09, 0.3, -0.25}, {0.09, 1.0, 0.22}, {0.09, 1.75, 0.14}, {0.08, 2.1, -0.1}}, .thick = 0.13},
               {.way = {{0.88, 0.3, -0.25}, {0.89, 1.0, 0.26}, {0.9, 1.6, 0.26}, {0.91, 1.95, 0.06}}, .thick = 0.13},
               {.way = {{0.96, 0.3, -0.25}, {0.98, 0.9, 0.24}, {1.0, 1.4, 0.28}, {1.02, 1.7, 0.14}}, .thick = 0.1},
               {.way = {{0.17, 0.3, -0.25}, {0.17, 1.0, 0.22}, {0.17, 1.6, 0.18}, {0.16, 1.95, 0.0}},
                .thick = 0.1,
                .from_level = 3},
               {.way = {{0.99, 0.25, -0.25}, {1.07, 0.3, 0.24}, {1.14, 0.62, 0.3}, {1.16, 0.9, 0.2}},
                .thick = 0.13,
                .from_level = 2}},
     .barnacles = 10,
     .wrecked = true,
     .rotten = 0.4,
     .tattered = 0.36,
     .fork = 0.3,
     .leaks = engine::rgb(0x58ff98)},
}};

}  // namespace

// Hands out the table's own row, which lasts as long as the program, so LifeBuilder can hold on to
// the reference.
const ShipLook& ship_look(Look look) { return SHIPS[look]; }

}  // namespace kav
