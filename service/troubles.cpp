#include "service/troubles.h"

#include <fmt/format.h>

#include "engine/text.h"

namespace kav::service {

tl::expected<Troubles, std::string> parse_troubles(std::string_view text) {
  Troubles troubles;
  for (const std::string_view piece : engine::split(text, ',')) {
    const std::string_view what = piece.substr(0, piece.find('='));
    const std::string_view value = piece.substr(std::min(what.size() + 1, piece.size()));
    const auto number = engine::strict_real(value);
    if (what == "refuse" && !value.empty()) {
      troubles.refused.emplace(value);
    } else if (what == "lose" && !value.empty()) {
      troubles.lost.emplace(value);
    } else if (what == "slow" && number && *number > 0.0) {
      troubles.slow_s = *number;
    } else if (what == "cut" && number && *number >= 1.0) {
      troubles.cut_bytes = static_cast<std::int64_t>(*number);
    } else {
      return tl::unexpected(fmt::format("\"{}\" is no trouble", piece));
    }
  }
  return troubles;
}

}  // namespace kav::service
