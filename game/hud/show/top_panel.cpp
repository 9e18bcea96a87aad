#include "game/hud/show/top_panel.h"

#include "game/hud/show/hud_controls.h"

namespace kav {

TopPanel::TopPanel(const HudBase& base, Glass glass, double margin, std::string name)
    : _base(base),
      _panel(base.root.make<engine::Panel>(base.kit.glass(glass, margin), std::move(name))),
      fader(_panel, Fader::Motion::DROP) {}

void TopPanel::place(const HudFrame& frame, Edge edge, float away) {
  place_in_middle(_base, frame, _panel, edge, away);
}

engine::Label& TopPanel::add_title(engine::Row& head, std::string_view icon, std::string_view title,
                                   const engine::Color& color) const {
  add_sized<engine::Picture>(head, engine::Vec2(40.0f), _base.kit.icon(icon));
  auto& words = head.make<engine::Label>(title, _base.kit.text(SIZE_NUMBER, color, Face::DISPLAY));
  words.set_expand(1.0, 0.0);
  return words;
}

}  // namespace kav
