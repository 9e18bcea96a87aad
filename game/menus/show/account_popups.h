// What a captain can do with his account. Each of these goes through popups, and on whatever screen he is.
#pragma once

#include "game/menus/show/cabin.h"

namespace kav {

void link_device(Cabin& cabin);  // with a code that one device shows and the other is given
void sign_out_others(Cabin& cabin);
void report_name(Cabin& cabin);
void delete_captain(Cabin& cabin);

// Before another captain comes to this device, in place of the one that it has.
void ask_to_replace(Cabin& cabin, const std::string& other, std::string yes, std::function<void()> replace);

}  // namespace kav
