#include "game/menus/show/shop_plate.h"

#include "game/menus/show/shop_page.h"
#include "game/ui_kits/show/sg_layout.h"

namespace kav {
namespace {

constexpr double TALL = 150.0;  // pt, from which the window stands above the words

// The first that the shop wants seen, or the ship's own.
std::string look_in_window(const ShopView& view) {
  for (const std::string& id : view.shop.featured) {
    if (!view.is_there(id)) continue;
    for (const std::string& look : view.shop.looks_in(id)) {
      if (known_look(look) != Look::CLASSIC) return look;
    }
  }
  return view.looks.ship;
}

}  // namespace

ShopPlate::ShopPlate(ShopCounter& counter)
    : SgCardButton(counter.cabin.menus.sg, night_look({.pad = engine::Sides::all(9.0f)}), "ShopPlate"),
      _counter(counter) {
  pressed.connect([this] { _counter.enter(); });
}

void ShopPlate::frame() {
  if (_counter.now() != _minute) refresh();
}

void ShopPlate::refresh() {
  _minute = _counter.now();
  set_visible(_counter.is_open());
  if (!visible()) return;
  set_quiet(!_counter.cabin.is_signed_in());
  const bool tall = size().y >= _sg.px(TALL);
  const ShopView view = _counter.view();
  const std::string prize = _counter.prize(), look = prize.empty() ? look_in_window(view) : prize;
  body().clear();
  auto& parts = body().make<engine::Box>(tall ? engine::Box::Along::COLUMN : engine::Box::Along::ROW, _sg.whole(9.0));
  auto& window =
      parts.make<SgDoorWindow>(_sg, _counter.art, _counter.art.get(still_of(look, SHIP_PART)), known_look(look));
  auto& line = parts.make<engine::Row>(_sg.whole(8.0));
  line.set_expand(1.0, 0.0);
  line.make<SgLabel>(_sg, "SHOP", TextRole::HEAD, SG::CREAM);
  if (_counter.has_news()) line.make<SgNewMark>(_sg);
  line.make<Spacer>();
  add_time_left(_sg, line, view, look);
  line.make<SgGlyph>(_sg, "chevron_right", 12.0).set_lie(engine::Lie::CENTER, engine::Lie::CENTER);
  if (tall) return window.set_expand(0.0, 1.0);
  const float edges = _sg.px(18.0), beside_words = size().x - edges - _sg.whole(9.0) - line.min_size().x;
  window.set_min_size({std::min(size().y - edges, beside_words), 0.0f});
}

}  // namespace kav
