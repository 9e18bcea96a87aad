// Signing in through a page of the service: popups wait for the player while he is busy there, and take the digits that
// it shows him.
#pragma once

#include "game/menus/show/cabin.h"

namespace kav {

void choose_sign_in(Cabin& cabin);                               // one that brings a captain to this device
void save_captain(Cabin& cabin, const std::string& provider);    // the one of this device
void unlink_sign_in(Cabin& cabin, const std::string& provider);  // which doesn't save him any more

}  // namespace kav
