#include "game/menus/show/menu_settings.h"

#include "engine/key_file.h"
#include "engine/maths.h"

namespace kav {

static constexpr std::string_view SECTION = "settings";

MenuSettings load_settings(const std::string& path) {
  const engine::KeyFile file = engine::KeyFile::load(path);
  const engine::Value& stored = file.section(SECTION);
  MenuSettings settings;
  const auto take = [&](std::string_view key, double& to, double least, double most) {
    const double value = stored[key].real(to);
    if (std::isfinite(value)) to = engine::clamp(value, least, most);
  };
  take("master", settings.master, 0.0, 1.0);
  take("music", settings.music, 0.0, 1.0);
  take("sfx", settings.sfx, 0.0, 1.0);
  take("sensitivity", settings.sensitivity, LEAST_SENSITIVITY, MOST_SENSITIVITY);
  settings.invert_y = stored["invert_y"].boolean(settings.invert_y);
  if (stored["quality_mode"].is_none() && stored["quality"].is_number()) {  // as older files have it
    settings.quality_mode =
        static_cast<QualityMode>(1 + engine::clamp<std::int64_t>(stored["quality"].integer(), 0, 2));
  }
  const auto quality = kind_of<QualityMode>(QUALITY_MODE_WORDS, stored["quality_mode"].text());
  settings.quality_mode = quality.value_or(settings.quality_mode);
  const auto control = kind_of<ControlMode>(CONTROL_MODE_WORDS, stored["control_mode"].text());
  settings.control_mode = control.value_or(settings.control_mode);
  settings.show_perf = stored["show_perf"].text() == "on";
  return settings;
}

bool save_settings(const MenuSettings& settings, const std::string& path) {
  return engine::KeyFile::change(path, [&](engine::KeyFile& file) {
    file.remove(SECTION, "quality");
    file.set(SECTION, "master", settings.master);
    file.set(SECTION, "music", settings.music);
    file.set(SECTION, "sfx", settings.sfx);
    file.set(SECTION, "sensitivity", settings.sensitivity);
    file.set(SECTION, "invert_y", settings.invert_y);
    file.set(SECTION, "quality_mode", word(settings.quality_mode));
    file.set(SECTION, "control_mode", word(settings.control_mode));
    file.set(SECTION, "show_perf", settings.show_perf ? "on" : "off");
  });
}

}  // namespace kav
