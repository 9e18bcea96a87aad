#include "game/hud/show/phone_chart.h"

#include "game/hud/show/hud_controls.h"
#include "game/hud/show/tab_screen.h"
#include "game/ui_kits/show/glyphs.h"

namespace kav {

using engine::Vec2;

PhoneChart::PhoneChart(const HudBase& base, const MapSight& sight)
    : _base(base), _screen(base.root.make<engine::Control>("Dt_PhoneChart")) {
  const Kit& kit = base.kit;
  _screen.fill_parent();
  _screen.pointer = engine::Pointer::STOP;
  _screen.painter = [](engine::Control& screen, engine::Canvas& canvas) {
    canvas.draw_rect({Vec2(0.0f), screen.size()}, engine::with_alpha(C_INK, 0.72));
  };
  for (const Page page : engine::ALL<Page>) {
    constexpr engine::Words<Page> WORDS{"SEA CHART", "SHIP LOG"}, NAMES{"Tab_Sea", "Tab_Log"};
    auto tab = make_glass_button(kit, WORDS[page], false, std::string(NAMES[page]));
    tab->pressed.connect([this, page] { open(page); });
    _tabs[page] = &_screen.add(std::move(tab));
    _pages[page] = &_screen.make<engine::Control>();
    _pages[page]->fill_parent();
  }

  _chart = &_pages[0]->make<SeaChart>(kit, sight);
  _chart->show_words(false);
  _beside = &_pages[0]->make<engine::Column>(14.0);
  _match_line = &_beside->make<engine::Label>("", kit.text(SIZE_HEAD));
  _storm_line = &_beside->make<engine::Label>("", kit.text(MIN_TEXT, C_PARCH));
  _storm_line->set_wrap(engine::Wrap::WORDS);
  add_map_legend(_beside->make<engine::Grid>(3, Vec2(22.0f, 8.0f)), kit.text(MIN_TEXT, C_PARCH));
  _controls = &_beside->add(make_touch_legend(kit, {.glyph_size = 32, .width = 700.0}));
  _log = &_pages[1]->make<ShipLog>(kit, ShipLog::Form::WIDE);
  open(Page::SEA);
}

void PhoneChart::place(const engine::Rect& fight) {
  constexpr double EDGE_PT = 8.0, TAB_PT = 44.0;
  constexpr Vec2 SHEET{920.0f, 968.0f};
  constexpr float TAB_WIDTH = 300.0f, BESIDE = 24.0f;
  const ScreenLayout& screen = _base.screen;
  const auto px = [&](double points) { return static_cast<float>(points * screen.point); };
  const Vec2 tab{TAB_WIDTH, screen.points(TAB_PT)};
  screen.place(*_tabs[0], {0.5f, 0.0f}, {-tab.x, screen.points(2.0)}, tab);
  screen.place(*_tabs[1], {0.5f, 0.0f}, {0.0f, screen.points(2.0)}, tab);

  // What is left below the tabs.
  engine::Rect room = screen.room(_base.root.size()).grown(-px(EDGE_PT));
  const float head = px(TAB_PT + 2.0);
  room = {{room.pos.x, room.pos.y + head}, glm::max(room.size - Vec2(0.0f, head), Vec2(1.0f))};
  const auto put = [&](engine::Control& control, const Vec2& pos, const Vec2& size, float scale) {
    control.place(pos, size);
    control.pivot = Vec2(0.0f);
    control.scale = Vec2(scale);
  };
  const float chart = room.size.y / SHEET.y;
  put(*_chart, room.pos, SHEET, chart);
  const float left = room.pos.x + SHEET.x * chart + BESIDE, width = std::max(room.end().x - left, 1.0f);
  const auto scale = static_cast<float>(screen.scale);
  put(*_beside, {left, room.pos.y}, {width / scale, room.size.y / scale}, scale);
  // That panel says itself what to press.
  _controls->set_visible(!fight.has_area());
  if (fight.has_area()) room.size.y = std::max(fight.pos.y - px(EDGE_PT) - room.pos.y, 1.0f);
  const Vec2 log = _log->min_size(), share = room.size / glm::max(log, Vec2(1.0f));
  const float fits = std::min({scale, share.x, share.y});
  put(*_log, room.center() - log * fits * 0.5f, log, fits);
}

void PhoneChart::open(Page page) {
  _page = page;
  for (std::size_t i = 0; i < _pages.size(); ++i) {
    const bool is_open = i == static_cast<std::size_t>(page);
    _pages[i]->set_visible(is_open);
    _tabs[i]->modulate.a = is_open ? 1.0f : 0.6f;
  }
}

void PhoneChart::frame(const HudFrame& frame) {
  const bool is_shown = frame.chart_open && _base.screen.kind == ScreenLayout::Kind::PHONE;
  const bool comes = is_shown && !_screen.visible();
  _screen.set_visible(is_shown);
  if (!is_shown) return _page == Page::SEA ? void() : open(Page::SEA);
  if (frame.texts_due || comes) {
    tell_sea(_base, frame, *_match_line, *_storm_line);
    _log->show(frame.player->state, _base.match.setup.mode, frame.keys);
    place(frame.top_panel);  // the log's size follows what it tells
  }
  if (_page == Page::SEA) _chart->map.repaint();
}

}  // namespace kav
