// What goes wrong between a game and its service, played on purpose.
#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <string_view>
#include <tl/expected.hpp>

namespace kav::service {

struct Troubles {
  double slow_s = 0.0;                         // before each answer
  std::set<std::string, std::less<>> refused;  // requests that are told "busy"
  std::set<std::string, std::less<>> lost;     // that are carried out, and whose answers break off in the middle
  std::int64_t cut_bytes = 0;                  // after so many a connection ends; 0: it doesn't
};
// "slow=2,refuse=shop.buy,lose=party.go,cut=5000". Or what is wrong with it.
tl::expected<Troubles, std::string> parse_troubles(std::string_view text);

}  // namespace kav::service
