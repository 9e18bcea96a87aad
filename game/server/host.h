// The program as a server: a Server for each port, each on a thread of its own, stepped at an even pace until it is
// told to end.
#pragma once

#include <map>

#include "engine/clock.h"
#include "engine/net/datagrams.h"
#include "game/naval/kav_models.h"
#include "game/net/build.h"
#include "game/rules/words.h"

namespace kav {

// When passes are due. One that comes late is made up for, but not many.
class Pace {
 public:
  explicit Pace(std::int64_t now_us) : _next_us(now_us) {}

  struct Due {
    int passes = 0, dropped = 0;
  };
  Due take(std::int64_t now_us);
  std::int64_t next_us() const { return _next_us; }

 private:
  std::int64_t _next_us;
};

// What players on other machines type to get to a server, and on this one if it isn't found by itself there. Where
// captains have accounts, they have got something to paste instead.
std::vector<std::string> ways_in(const std::vector<engine::Ip>& own,
                                 const std::map<std::uint16_t, std::vector<Mode>>& ports, bool as_guest);

// Runs until it is told to end by SIGTERM or SIGINT, of which one program can have but one. Returns its exit code.
int run_host(const std::vector<std::string_view>& args, const Models& models, const Build& build,
             engine::Network& network, const engine::Clock& clock);

}  // namespace kav
