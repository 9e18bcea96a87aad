#include "game/menus/show/career.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/maths.h"
#include "game/ui_kits/show/kav_sg.h"

namespace kav {

std::string place_text(const Standing& standing, Ranking board) {
  const std::int64_t place = standing.places[board];
  if (place > 0) return "#" + fmt_int(place);
  if (standing.need <= 0 || standing.of <= 0) return std::string(DASH);
  return fmt::format("{} / {}", std::max<std::int64_t>(0, standing.of - standing.need), standing.of);
}

std::string kd_text(std::optional<std::int64_t> kd100) {
  if (!kd100 || *kd100 < 0) return std::string(DASH);
  return fmt::format("{}.{:02}", fmt_int(*kd100 / 100), *kd100 % 100);
}

std::string win_rate_text(const CareerTotals& totals) {
  if (totals.matches <= 0) return std::string(DASH);
  const double share = static_cast<double>(totals.wins) / static_cast<double>(totals.matches);
  return fmt::format("{:.0f}%", std::floor(100.0 * engine::clamp(share, 0.0, 1.0) + 0.5));
}

void add_number(SG& sg, engine::Control& in, std::string_view text, double room_pt,
                std::initializer_list<TextRole> roles, const engine::Color& color) {
  const bool is_known = text != DASH;
  auto& label = in.make<SgLabel>(sg, text, is_known ? *roles.begin() : TextRole::HEAD, is_known ? color : SG::FAINT,
                                 TextLook{}, "Value");
  if (is_known) label.fit(room_pt, roles);
}

std::unique_ptr<SgPorthole> captain_porthole(SG& sg, double size_pt, std::string_view name,
                                             const std::optional<Standing>& standing) {
  const int level = standing ? engine::clamp(standing->level, 0, 4) : 0;
  const std::string ship = fmt::format("ship_l{}", level);
  return std::make_unique<SgPorthole>(
      sg, size_pt, level > 0 ? PortholeLook{.image = ship, .level = level, .glow = true} : PortholeLook{.text = name});
}

std::int64_t difference(std::int64_t a, std::int64_t b) {
  return engine::to_whole(static_cast<double>(a) - static_cast<double>(b));
}

std::vector<Amount> sea_time(double seconds) {
  const std::int64_t minutes = engine::to_whole(std::max(0.0, seconds)) / 60, hours = minutes / 60;
  if (hours >= 100) return {{fmt_int(hours), "h"}};
  if (hours > 0) return {{std::to_string(hours), "h"}, {fmt::format("{:02}", minutes % 60), "min"}};
  return {{std::to_string(minutes), "min"}};
}

}  // namespace kav
