// What the badges are called that a captain can earn.
#pragma once

#include "game/account/career.h"

namespace kav {

const std::vector<BadgeWords>& badge_words();  // in the order of their telling

}  // namespace kav
