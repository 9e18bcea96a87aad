// What a captain's packets order becomes what his ship does: through the orders that every captain gives, and with some
// allowance for the time that they took to come.
#pragma once

#include "game/match/match.h"
#include "game/net/input_packet.h"

namespace kav {

bool carry_out(const wire::Action& action, Match& match, Ship& ship);  // false: refused

}  // namespace kav
