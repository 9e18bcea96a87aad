#include "game/menus/show/menu_settings.h"

#include "engine/key_file.h"
#include "engine/maths.h"

namespace kav {

namespace {

constexpr std::string_view SECTION = "settings";

using Touch = TouchSettings;
constexpr std::array<std::string_view, 2> LAYOUT_WORDS{"right", "left"}, HELM_WORDS{"floating", "fixed"},
    HOLD_WORDS{"toggle", "hold"};
constexpr std::array<std::string_view, 3> SIZE_WORDS{"s", "m", "l"}, ASSIST_WORDS{"off", "standard", "strong"},
    HAPTICS_WORDS{"off", "light", "full"}, LABELS_WORDS{"auto", "always", "never"};

// Every choice of the touch controls: its key, its words in the file, and its value.
void touch_choices(auto& touch, const auto& choice) {
  choice("touch_layout", LAYOUT_WORDS, touch.lefty);
  choice("touch_size", SIZE_WORDS, touch.size);
  choice("touch_assist", ASSIST_WORDS, touch.assist);
  choice("touch_haptics", HAPTICS_WORDS, touch.haptics);
  choice("touch_helm", HELM_WORDS, touch.fixed_helm);
  choice("touch_spy", HOLD_WORDS, touch.hold_spyglass);
  choice("touch_cut", HOLD_WORDS, touch.hold_cut);
  choice("touch_labels", LABELS_WORDS, touch.labels);
}

}  // namespace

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
  take("touch_opacity", settings.touch.opacity, LEAST_OPACITY, 1.0);
  touch_choices(settings.touch, [&](std::string_view key, const auto& words, auto& value) {
    const auto word = std::ranges::find(words, stored[key].text());
    if (word != words.end()) value = static_cast<std::remove_reference_t<decltype(value)>>(word - words.begin());
  });
  const std::string recenter = stored["touch_recenter"].text();
  settings.touch.recenter_s = recenter == "off" ? engine::INF : recenter == "8" ? 8.0 : 5.0;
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
    file.set(SECTION, "touch_opacity", settings.touch.opacity);
    touch_choices(settings.touch, [&](std::string_view key, const auto& words, const auto& value) {
      file.set(SECTION, key, words[static_cast<std::size_t>(value)]);
    });
    const double recenter = settings.touch.recenter_s;
    file.set(SECTION, "touch_recenter", recenter == engine::INF ? "off" : recenter == 8.0 ? "8" : "5");
  });
}

}  // namespace kav
