#include "game/ui_kits/show/sg_cards.h"

#include "engine/show/color.h"

namespace kav {

using engine::Color;
using engine::Rect;
using engine::Sides;
using engine::Vec2;

const Color DANGER_LIGHT = engine::with_alpha(engine::rgb(0xe4442e), 0.36);
const Color FOAM_LIGHT = engine::with_alpha(engine::rgb(0x46f0c0), 0.30);

namespace {

constexpr double LIT_SHEEN_END = 0.78;
constexpr double LEAST_QUIET_TINT = 0.9;
constexpr double PRESSED_DARKER = 0.12, PRESSED_SHEEN = 0.6, PRESSED_DOWN = 2.0;  // pt

// What the player does with a card.
struct Handling {
  bool off = false, on = false, pressed = false, focused = false, hot = false;
};
Handling handling(const engine::Panel&) { return {}; }
Handling handling(const engine::Button& button) {
  const bool off = button.disabled(), on = button.down(), focused = button.shows_focus();
  return {.off = off,
          .on = on,
          .pressed = !on && button.state() == engine::Button::State::PRESSED,
          .focused = focused,
          .hot = !off && (focused || button.hovered())};
}

template <class Base>
auto nothing_in_it() {
  if constexpr (std::is_same_v<Base, engine::Button>) {
    return std::string_view();
  } else {
    return Sides{};
  }
}

}  // namespace

// --- cards

template <class Base>
SgCardOf<Base>::SgCardOf(SG& sg, const CardLook& look, std::string card_name)
    : Base(nothing_in_it<Base>(), std::move(card_name)), _sg(sg), _look(look) {
  _body = &this->template make<engine::Panel>(Sides{});
  set_look(look);
}

template <class Base>
void SgCardOf<Base>::set_look(const CardLook& look) {
  _look = look;
  _body->set_margins(_sg.sides(look.pad));
  this->set_min_size(look.size * static_cast<float>(_sg.K()));
  this->repaint();
}

template <class Base>
void SgCardOf<Base>::set_quiet(bool on) {
  if (on == std::exchange(_look.quiet, on)) return;
  this->repaint();
}

template <class Base>
double SgCardOf<Base>::radius() const {
  return _look.weight >= 1.0 ? 15.0 : _look.weight >= 0.8 ? 13.0 : 11.0;
}

template <class Base>
SgGlass SgCardOf<Base>::glass() const {
  const Handling now = handling(*this);
  const bool selected = _look.selected || now.on, quiet = _look.quiet || now.off;
  SgGlass glass{.tint = selected ? SG::TINT_SEL : quiet ? SG::TINT_QUIET : _look.popup ? SG::TINT_POP : SG::TINT};
  if (_look.tint) glass.tint = *_look.tint;
  if (_look.light || _look.level > 0) {
    glass.sheen = _look.light.value_or(SG::LV_SHEEN[static_cast<std::size_t>(_look.level)]);
    glass.sheen_end = LIT_SHEEN_END;
  }
  if (now.pressed) {
    glass.tint = engine::darkened(glass.tint, PRESSED_DARKER);
    glass.sheen = engine::faded(glass.sheen, PRESSED_SHEEN);
  }
  if (quiet) glass.tint.a = std::max(glass.tint.a, static_cast<float>(LEAST_QUIET_TINT));
  if (quiet || !_look.sheen) glass.sheen.a = 0.0f;
  return glass;
}

template <class Base>
void SgCardOf<Base>::draw(engine::Canvas& canvas) {
  const Handling now = handling(*this);
  const Rect rect{Vec2(0.0f), this->size()};
  const auto level = static_cast<std::size_t>(_look.level);
  const bool selected = _look.selected || now.on, chosen = selected || _look.rope == SG::CREAM;
  const bool cream = chosen || (now.hot && !_look.halo);
  _body->modulate.a = _look.quiet || now.off ? SG::QUIET_A : 1.0f;
  _body->shift.y = now.pressed ? _sg.whole(PRESSED_DOWN) : 0.0f;

  if (_look.cell) {
    if (now.pressed || now.hot || chosen) {
      canvas.draw_style_box(_sg.flat(engine::with_alpha(SG::CREAM, 0.18), 14.0, SG::CREAM, Sides::all(2.0f)), rect);
    }
    if (now.focused) _sg.draw_focus_ring(canvas, rect, 14.0);
    return;
  }
  if (_look.shadow && !now.off) {
    if (selected) {
      _sg.draw_shadow(canvas, rect, engine::with_alpha(SG::CREAM, 0.38), 20.0);
    } else if (level > 0 || _look.glow) {
      _sg.draw_shadow(canvas, rect, level > 0 ? SG::LV_GLOW[level] : *_look.glow, 22.0);
    } else if (_look.popup) {
      _sg.draw_shadow(canvas, rect, engine::with_alpha(engine::rgb(0x000a12), 0.62), 34.0, 16.0);
    } else {
      _sg.draw_shadow(canvas, rect, SG::SHADOW, 24.0, 10.0);
    }
  }
  _sg.draw_glass(canvas, rect, radius(), glass());
  if (_look.roped || cream) {
    _sg.draw_rope(canvas, rect, cream ? SG::CREAM : level > 0 ? SG::LV[level] : _look.rope, _look.weight);
  }
  if (now.focused || (now.hot && (_look.halo || chosen))) _sg.draw_focus_ring(canvas, rect, radius());
}

template class SgCardOf<engine::Panel>;
template class SgCardOf<engine::Button>;

// --- dialogs

SgPopup::SgPopup(SG& sg, std::unique_ptr<engine::Control> porthole, double width_pt, std::string popup_name)
    : SgCard(sg,
             {.popup = true, .pad = Sides::all(18.0f), .size = {width_pt > 0.0 ? width_pt : sg.fd(324.0, 380.0), 0.0f}},
             std::move(popup_name)) {
  pointer = engine::Pointer::STOP;
  set_lie(engine::Lie::CENTER, engine::Lie::CENTER);
  place_at(Vec2(0.5f), Vec2(0.0f), Vec2(0.0f));
  set_grow(Vec2(0.0f));
  auto column = std::make_unique<engine::Column>(sg.whole(10.0), "Col");
  if (!porthole) {
    _head = _column = &body().add(std::move(column));
    return;
  }
  auto& parts = body().make<engine::Column>(sg.whole(18.0));
  auto& top = parts.make<engine::Row>(sg.whole(14.0));
  porthole->set_lie(engine::Lie::START, engine::Lie::CENTER);
  top.add(std::move(porthole));
  _head = &top.make<engine::Column>(sg.whole(4.0), "Head");
  _head->set_expand(1.0, 0.0);
  _head->set_align(engine::Lie::CENTER);
  _column = &parts.add(std::move(column));
}

// --- wells, pills, lines

SgWell::SgWell(SG& sg, double height_pt, const Sides& pad_pt, std::string well_name)
    : Panel(Sides{}, std::move(well_name)) {
  auto style = std::make_shared<engine::FlatStyle>(sg.flat(SG::WELL, height_pt > 0.0 ? height_pt / 2.0 : 10.0));
  style->content = sg.sides(pad_pt);
  set_style(std::move(style));
  set_min_size({0.0f, sg.px(height_pt)});
}

SgPill::SgPill(SG& sg, std::string_view text, const PillLook& look, std::string pill_name)
    : Panel(Sides{}, std::move(pill_name)), _sg(sg), _look(look) {
  const float side = SG::points(look.role) > SG::points(TextRole::HEAD) ? 16.0f : 9.0f;
  auto style = std::make_shared<engine::FlatStyle>(sg.flat(SG::PILL, 22.0));
  style->content = sg.sides({side, 1.0f, side, 1.0f});
  set_style(std::move(style));
  set_lie(engine::Lie::CENTER, engine::Lie::CENTER);
  _label = &make<SgLabel>(sg, "", look.role, look.color, TextLook{.align = engine::Align::CENTER});
  set_text(text);
}

void SgPill::set_text(std::string_view text) {
  _label->set_text(text);
  const bool long_text = _look.most > 0.0 && _label->natural_width() > _sg.px(_look.most);
  if (_look.most > 0.0) _label->fit(_look.most, {_look.role}, _look.lines);
  const double height = SG::points(_look.role) > SG::points(TextRole::HEAD) ? 44.0 : 20.0;
  set_min_size({0.0f, _sg.px(long_text && _look.lines > 1 ? 36.0 : height)});
}

SgHairline::SgHairline(SG& sg, bool upright) : Control("SgHair") {
  set_min_size(Vec2(sg.border(1.0)));
  set_expand(upright ? 0.0 : 1.0, upright ? 1.0 : 0.0);
  if (upright) {
    set_lie(engine::Lie::CENTER, engine::Lie::FILL);
  } else {
    set_lie(engine::Lie::FILL, engine::Lie::CENTER);
  }
}

void SgHairline::draw(engine::Canvas& canvas) { canvas.draw_rect({Vec2(0.0f), size()}, SG::HAIR); }

}  // namespace kav
