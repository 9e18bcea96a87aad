// What the player has set, and its file.
#pragma once

#include <array>
#include <string>

#include "game/controls/show/touch_settings.h"
#include "game/rules/words.h"

namespace kav {

enum class QualityMode { AUTO, LOW, MEDIUM, HIGH };
inline constexpr engine::Words<QualityMode> QUALITY_MODE_WORDS{"auto", "low", "medium", "high"};
constexpr std::string_view word(QualityMode q) { return QUALITY_MODE_WORDS[q]; }

// With which device he plays. AUTO: with the one used last.
enum class ControlMode { AUTO, TOUCH, KBM, PAD };
inline constexpr engine::Words<ControlMode> CONTROL_MODE_WORDS{"auto", "touch", "kbm", "pad"};
constexpr std::string_view word(ControlMode c) { return CONTROL_MODE_WORDS[c]; }

struct MenuSettings {
  double master = 0.9, music = 0.7, sfx = 0.9;  // volumes, 0 to 1
  double sensitivity = 1.0;                     // of looking around: LEAST_SENSITIVITY to MOST_SENSITIVITY
  bool invert_y = false;
  QualityMode quality_mode = QualityMode::AUTO;
  ControlMode control_mode = ControlMode::AUTO;
  bool show_perf = false;  // how fast the game runs
  TouchSettings touch;

  bool operator==(const MenuSettings&) const = default;
};
inline constexpr double LEAST_SENSITIVITY = 0.2, MOST_SENSITIVITY = 3.0, SENSITIVITY_STEP = 0.05;
inline constexpr double LEAST_OPACITY = 0.4, OPACITY_STEP = 0.05;  // of the touch controls

// Whatever stands in the file, the settings are usable. What it says of other things stays there.
MenuSettings load_settings(const std::string& path);
bool save_settings(const MenuSettings& settings, const std::string& path);

}  // namespace kav
