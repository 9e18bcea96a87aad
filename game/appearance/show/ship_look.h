// What a look changes of a ship's form: its figurehead and sails, and what grows on it. Its colours are ship_paint.
#pragma once

#include <vector>

#include "game/rules/look.h"

namespace kav {

enum class Figurehead { EAGLE, KRAKEN, SKULL };

// An arm or a bone that grows out of the hull: told for the port side, there is one on each.
struct SeaLimb {
  struct Place {
    double along;  // the hull, from 0 at the stern to 1 at the stem
    double up;     // in heights of the rail
    double out;    // of the skin, in half beams
  };
  std::vector<Place> way;  // from its root on
  double thick;            // at its root, in half beams
  double curl_deg = 0.0;   // how far its tip rolls in
  int from_level = 1;      // smaller ships lack it
};

struct ShipLook {
  Figurehead figurehead = Figurehead::EAGLE;
  std::vector<SeaLimb> limbs = {};
  bool suckers = false;    // on the limbs
  int barnacles = 0;       // for each level
  bool wrecked = false;    // masts are broken, yards hang askew, and weed hangs everywhere
  double rotten = 0.0;     // how black the wood is, as after so much damage
  double scalloped = 0.0;  // shares of a sail's height by which its foot is cut out in arcs…
  double tattered = 0.0;   // …or torn, as are its pennant and the rest of the cloth
  double fork = 0.14;      // how deeply the pennant's end is cut, in shares of its length
  // Light in the wood of the greatest ships, and between its boards. No opacity: none.
  engine::Color veins{0, 0, 0, 0}, leaks{0, 0, 0, 0};
};
const ShipLook& ship_look(Look look);

}  // namespace kav
