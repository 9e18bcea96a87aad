// Match tickets: short signed texts by which a game server learns who a captain is without asking the account service.
//
// Service and server share a master key, 32 random bytes in a file. A ticket is "v1.KEY.CLAIMS.PROOF": which key proves
// it, what it claims as JSON, and the keyed digest of all before it, the last two in base64url.
#pragma once

#include <map>
#include <span>

#include "engine/value.h"
#include "game/rules/ship_state.h"

namespace kav {

struct TicketKeys {
  std::map<std::string, std::string> tickets;  // by their ids. A server takes the previous master key's, too
  std::string current;                         // the id of the one that signs
  std::vector<std::string> results;            // by which servers sign their reports; the first is today's
};
TicketKeys ticket_keys(std::string_view master);
// Of a file, and of "ticket.prev.key" beside it where there is one. Or why there are none.
tl::expected<TicketKeys, std::string> load_ticket_keys(const std::string& path);

// What captains wear these days, for the ships of bots to look like theirs. A ticket has room for four such looks.
inline constexpr std::size_t MOST_SHARES = 4;
struct WearShare {
  Looks look{};
  int permille = 0;

  bool operator==(const WearShare&) const = default;
};

struct Ticket {
  std::string account, name;
  Mode mode = Mode::QUICK;
  std::int64_t issued = 0, expires = 0;  // unix seconds
  std::string once;                      // 32 hexadecimal digits, another for each
  std::string party;                     // the code of its launch; "": none
  int party_size = 0;
  Looks look{};
  std::optional<std::vector<WearShare>> wear;  // none: what was known before still holds
};
std::string sign_ticket(const Ticket& ticket, const TicketKeys& keys);

// Tickets that have been used, each until it expires.
class UsedTickets {
 public:
  bool take(const std::string& once, std::int64_t expires);  // false: it has been
  void forget_expired(std::int64_t now);

 private:
  std::map<std::string, std::int64_t> _expires;
};

// The ticket, which counts as used from now on; or the word for what is wrong with it. Only those count that were
// issued since `start`, since the ones used before it aren't known any more.
tl::expected<Ticket, std::string_view> check_ticket(std::string_view text, const TicketKeys& keys,
                                                    std::span<const Mode> modes, std::int64_t now, std::int64_t start,
                                                    UsedTickets& used);

}  // namespace kav
