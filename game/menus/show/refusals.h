// What the menus say of things that an account service refuses, and how they write codes.
#pragma once

#include "game/account/account_state.h"
#include "game/account/requests.h"

namespace kav {

// What the player wanted. The same word of the service means other things to whoever looks for a name and to whoever
// wants to sail. QUIET: on lists that change by themselves, where a captain who has just gone needs no words.
enum class Errand { NAME, LINK, ADD, JOIN, INVITE, QUIET, REPORT, SAIL, DEVICES, SIGN_IN, BUY, HUNT };

inline constexpr std::string_view NO_SERVICE = "Can't reach the server";
std::string_view no_service_words(const AccountState& account);  // the same, or what else keeps the link down

std::string refusal_words(Errand errand, const AccountRefusal& refusal);  // "": nothing needs to be said
std::string wait_words(std::int64_t seconds);                             // "Wait 2 days"

std::string fmt_friend_code(std::string_view code);  // "ABCD-2345"
std::string fmt_link_code(std::string_view code);    // "012 345 6789"

}  // namespace kav
