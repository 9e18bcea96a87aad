#include "game/hud/show/news_column.h"

#include "game/hud/show/hud_controls.h"

namespace kav {

using engine::Lie, engine::Vec2;

NewsColumn::NewsColumn(const HudBase& base, std::string name)
    : _column(base.root.make<engine::Column>(8.0, std::move(name))) {}

void NewsColumn::place(const ScreenLayout& screen, const Place& place) {
  _place = place;
  _most = screen.kind == ScreenLayout::Kind::PHONE ? 2 : 3;
  const auto away = [](float share) { return share == 0.5f ? 0.0f : share == 0.0f ? 1.0f : -1.0f; };
  screen.place(_column, place.share, place.pos, Vec2(0.0f), {away(place.share.x), away(place.share.y)});
  for (const News& news : _news) news.panel->set_lie(place.lie, Lie::FILL);
}

// The newest one stands nearest to the edge.
engine::Row& NewsColumn::add(engine::StyleRef style, double life_s) {
  auto& panel = _column.add(std::make_unique<engine::Panel>(std::move(style)), _place.share.y == 1.0f ? -1 : 0);
  panel.set_lie(_place.lie, Lie::FILL);
  panel.modulate.a = 0.0f;
  _news.push_back({&panel, 0.0, life_s});
  while (_news.size() > _most) {
    _news.front().panel->free();
    _news.erase(_news.begin());
  }
  return panel.make<engine::Row>(10.0);
}

engine::Rect NewsColumn::covers() const { return _column.visible() ? _column.canvas_rect() : engine::Rect(); }

void NewsColumn::frame(double dt) {
  constexpr double IN_S = 0.18, OUT_S = 0.25;
  for (News& news : _news) {
    news.age += dt;
    const double come = engine::clamp(news.age / IN_S, 0.0, 1.0);
    news.panel->modulate.a =
        static_cast<float>(std::min(come, engine::clamp((news.life - news.age) / OUT_S, 0.0, 1.0)));
    news.panel->shift = _place.from * static_cast<float>(1.0 - come);
  }
  std::erase_if(_news, [](const News& news) {
    if (news.age < news.life) return false;
    news.panel->free();
    return true;
  });
}

}  // namespace kav
