#include "game/hud/show/level_up.h"

#include <fmt/format.h>

namespace kav {

int slots_left(const LevelUpProgress& progress) {
  return progress.cannons_missing + progress.harpoons_missing + progress.below_level;
}

double level_up_share(const ShipState& ship) {
  const LevelUpProgress progress = Rules::level_up_progress(ship);
  if (progress.max) return 1.0;
  const ShipCaps caps = Rules::caps(ship.level);
  return engine::clamp(1.0 - static_cast<double>(slots_left(progress)) / (caps.cannons + caps.harpoons), 0.0, 1.0);
}

std::string upgrade_text(const LevelUpProgress& progress) {
  if (progress.need_cannon == progress.need_harpoon) {
    return fmt::format("Upgrade every weapon to Lv {}", progress.need_cannon);
  }
  return fmt::format("Cannons to Lv {}, harpoons to Lv {}", progress.need_cannon, progress.need_harpoon);
}

std::string rule_note(const LevelUpProgress& progress, std::string_view mode) {
  const int cannon = progress.need_cannon, harpoon = progress.need_harpoon;
  if (cannon == harpoon) return "";
  return harpoon < cannon ? fmt::format("{}: harpoons Lv {} are enough", mode, harpoon)
                          : fmt::format("{}: cannons Lv {} are enough", mode, cannon);
}

}  // namespace kav
