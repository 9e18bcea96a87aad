// Turns a score into what each instrument does, as a MIDI file.
#pragma once

#include "art/show/music/score.h"

namespace art {

// The whole piece `times` over, each time exactly alike, and the first `more_s` seconds once more.
std::string play(const Score& score, int times, double more_s);

}  // namespace art
