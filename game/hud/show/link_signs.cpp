#include "game/hud/show/link_signs.h"

#include "game/hud/show/hud_controls.h"
#include "game/online/online_status.h"
#include "game/ui_kits/show/shapes.h"

namespace kav {
namespace {

using engine::Color, engine::Label, engine::Vec2;

constexpr Color YELLOW = engine::rgb(0xf2c84b), RED = engine::rgb(0xff5a3c);
constexpr double FAIR_PING_MS = 120.0, BAD_PING_MS = 250.0, FAIR_LOSS_PCT = 3.0;
constexpr Vec2 BESIDE_MINIMAP{-290.0f, 22.0f};

}  // namespace

Color link_color(const OnlineStatus& status) {
  const auto& link = status.link;
  const double ping_ms = link.ping_ms.value_or(0.0);
  const bool fails = link.state != LinkState::LIVE && link.state != LinkState::CONNECTING;
  if (fails || ping_ms > BAD_PING_MS) return RED;
  return ping_ms >= FAIR_PING_MS || link.loss_pct > FAIR_LOSS_PCT ? YELLOW : C_GOOD;
}

PingBadge::PingBadge(const HudBase& base, engine::Control& parent)
    : _base(base), _panel(parent.make<engine::Panel>(base.kit.glass(Glass::PILL, 6.0), "Net_Ping")) {
  auto& row = _panel.make<engine::Row>(8.0);
  _dot = &add_sized<engine::Control>(row, Vec2(18.0f));
  _dot->painter = [](engine::Control& dot, engine::Canvas& canvas) {
    const Vec2 center = dot.size() * 0.5f;
    draw_disc(canvas, center, center.x, ink(0.9));
    draw_disc(canvas, center, center.x - 3.0, {});
  };
  _ping = &row.make<Label>("", base.kit.text(MIN_TEXT));
}

// On a phone the storm stands beside the minimap, and the ping below it.
void PingBadge::place() {
  constexpr float BELOW_STORM = 108.0f;
  const bool is_phone = _base.screen.kind == ScreenLayout::Kind::PHONE;
  _base.screen.place(_panel, {1.0f, 0.0f}, BESIDE_MINIMAP + Vec2(0.0f, is_phone ? BELOW_STORM : 0.0f), Vec2(0.0f),
                     {-1.0f, 1.0f});
}

void PingBadge::show(const OnlineStatus& status) {
  _dot->modulate = link_color(status);
  if (status.link.ping_ms) {
    write(*_ping, "{:.0f} ms", *status.link.ping_ms);
  } else {
    _ping->set_text("— ms");
  }
}

LinkWarning::LinkWarning(const HudBase& base, engine::Control& parent)
    : _kit(base.kit),
      _panel(parent.make<engine::Panel>(base.kit.glass(Glass::RED), "Net_Warning")),
      _words(_panel.make<Label>()) {
  _panel.set_lie(engine::Lie::CENTER, engine::Lie::FILL);
}

void LinkWarning::show(const OnlineStatus& status) {
  const LinkState state = status.link.state;
  const bool is_weak = state == LinkState::SUSPECT;
  const bool comes_back = state == LinkState::RECONNECTING || state == LinkState::SYNCING;
  _panel.set_visible(is_weak || comes_back);
  if (!_panel.visible()) return;
  _words.set_text(is_weak ? "Weak connection…" : "Rejoining…");
  _words.set_style(_kit.text(SIZE_HEAD, is_weak ? C_DANGER_T : YELLOW, Face::DISPLAY));
}

}  // namespace kav
