#include "game/hud/show/news_column.h"

#include "game/hud/show/hud_controls.h"

namespace kav {

using engine::Lie, engine::Vec2;

NewsColumn::NewsColumn(const HudBase& base, Corner corner, std::size_t most, std::string name)
    : _corner(corner), _most(most), _column(base.root.make<engine::Column>(8.0, std::move(name))) {
  _news.reserve(most + 1);
}

void NewsColumn::place(const ScreenLayout& screen) {
  constexpr float FOOT = 200.0f;  // clear of what stands at the lower edge, however wide that is
  if (_corner == Corner::TOP_LEFT) return screen.place(_column, Vec2(0.0f), Vec2(HUD_MARGIN));
  screen.place(_column, Vec2(1.0f), {-HUD_MARGIN, -FOOT}, Vec2(0.0f), Vec2(-1.0f));
}

engine::Row& NewsColumn::add(engine::StyleRef style, double life_s) {
  const bool below = _corner == Corner::BOTTOM_RIGHT;
  auto& panel = _column.add(std::make_unique<engine::Panel>(std::move(style)), below ? -1 : 0);
  panel.set_lie(below ? Lie::END : Lie::START, Lie::FILL);
  panel.modulate.a = 0.0f;
  _news.push_back({&panel, 0.0, life_s});
  if (_news.size() > _most) {
    _news.front().panel->free();
    _news.erase(_news.begin());
  }
  return panel.make<engine::Row>(10.0);
}

void NewsColumn::frame(double dt) {
  constexpr double IN_S = 0.18, OUT_S = 0.25;
  constexpr float SLIDE_PX = 40.0f;
  for (News& news : _news) {
    news.age += dt;
    const double come = engine::clamp(news.age / IN_S, 0.0, 1.0);
    news.panel->modulate.a =
        static_cast<float>(std::min(come, engine::clamp((news.life - news.age) / OUT_S, 0.0, 1.0)));
    news.panel->shift.x = SLIDE_PX * static_cast<float>(_corner == Corner::BOTTOM_RIGHT ? 1.0 - come : come - 1.0);
  }
  std::erase_if(_news, [](const News& news) {
    if (news.age < news.life) return false;
    news.panel->free();
    return true;
  });
}

}  // namespace kav
