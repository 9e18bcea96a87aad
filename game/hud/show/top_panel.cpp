#include "game/hud/show/top_panel.h"

namespace kav {

static constexpr float FROM_TOP = 64.0f;

TopPanel::TopPanel(const HudBase& base, Glass glass, double margin, std::string name)
    : _base(base),
      _panel(base.root.make<engine::Panel>(base.kit.glass(glass, margin), std::move(name))),
      fader(_panel, Fader::Motion::DROP) {
  _panel.place_at({0.5f, 0.0f}, {0.0f, FROM_TOP}, engine::Vec2(0.0f));
  _panel.set_grow({0.0f, 1.0f});
}

}  // namespace kav
