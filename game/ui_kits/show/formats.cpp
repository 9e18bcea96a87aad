#include "game/ui_kits/show/formats.h"

#include <fmt/format.h>

#include "engine/maths.h"
#include "engine/text.h"

namespace kav {

std::string fmt_time(double seconds) {
  const auto whole = engine::to_whole(std::ceil(std::max(seconds, 0.0)));
  return fmt::format("{}:{:02}", whole / 60, whole % 60);
}

std::string fmt_dist(double metres) {
  return metres >= 1000.0 ? engine::fixed(metres / 1000.0, 1) + " km" : engine::fixed(metres, 0) + " m";
}

std::string short_number(double number) {
  constexpr double NOTHING = 0.05;
  return engine::fixed(number, std::abs(number - std::round(number)) < NOTHING ? 0 : 1);
}

std::string_view roman(int n) {
  constexpr std::array<std::string_view, 6> NUMERALS{"0", "I", "II", "III", "IV", "V"};
  return NUMERALS[static_cast<std::size_t>(engine::clamp(n, 0, 5))];
}

}  // namespace kav
