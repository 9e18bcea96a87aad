/*
 * Turns an action into the name of what does it on the device in use. of() picks one of three
 * fixed wordings by the scheme and sends it through in(), which hands each bracketed piece to
 * cap() for the letter on the player's own keycap. Gamepad and touch wordings hold no brackets and
 * come out unchanged.
 */
#include "game/controls/show/key_names.h"

#include "engine/text.h"

namespace kav {

std::string KeyNames::of(Action action) const {
  const auto by = [this](std::string_view key, std::string_view button, std::string_view control) {
    return in(scheme == ControlScheme::KBM ? key : scheme == ControlScheme::PAD ? button : control);
  };
  switch (action) {
    case Action::SAIL_UP:
      return by("[W]", "LS", "SAILS");
    case Action::SAIL_DOWN:
      return by("[S]", "LS", "SAILS");
    case Action::RUDDER_LEFT:
      return by("[A]", "LS", "HELM");
    case Action::RUDDER_RIGHT:
      return by("[D]", "LS", "HELM");
    case Action::FIRE:
      return by("LMB", "RB", "FIRE");
    case Action::HARPOON:
      return by("RMB", "LB", "HARPOON");
    case Action::CUT:
      return by("Hold [C]", "Hold B", "CUT");
    case Action::SPYGLASS:
      return by("[F]", "Y", "SPY");
    case Action::MAP:
      return by("Tab", "View", "MAP");
    case Action::PAUSE:
      return by("Esc", "Menu", "PAUSE");
    case Action::SHIELD:
      return by("[Q]", "X", "SHIELD");
    case Action::REPAIR:
      return by("[R]", "A", "REPAIR");
    default:
      return "?";
  }
}

std::string KeyNames::cap(std::string_view name) const {
  // Only a lone capital is looked up, by its offset from 'A': W is entry 22. A gamepad's "A" fails
  // on the scheme.
  const bool is_letter = scheme == ControlScheme::KBM && name.size() == 1 && name[0] >= 'A' && name[0] <= 'Z';
  return is_letter ? engine::encode_utf8({&letters[name[0] - 'A'], 1}) : std::string(name);
}

std::string KeyNames::in(std::string_view text) const {
  std::string told;
  while (true) {
    // Without a '[' both searches give npos and the whole rest is added. Where W reads Z, "[W] /
    // [S]" adds "Z", then " / S".
    const std::size_t from = text.find('['), to = text.find(']', from);
    told += text.substr(0, from);
    if (to == text.npos) return told;
    told += cap(text.substr(from + 1, to - from - 1));
    text.remove_prefix(to + 1);
  }
}

}  // namespace kav
