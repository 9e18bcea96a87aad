#include "game/ui_kits/show/sg_chips.h"

#include "engine/show/color.h"
#include "game/rules/kav_config.h"
#include "game/ui_kits/show/tiers.h"

namespace kav {

using engine::Canvas;
using engine::Color;
using engine::Lie;
using engine::Rect;
using engine::Sides;
using engine::Vec2;

namespace {

constexpr double TAP = 48.0;  // pt

std::shared_ptr<engine::FlatStyle> padded(const SG& sg, engine::FlatStyle style, double side_pt) {
  style.content = sg.sides({static_cast<float>(side_pt), 0.0f, static_cast<float>(side_pt), 0.0f});
  return std::make_shared<engine::FlatStyle>(std::move(style));
}

}  // namespace

// --- pictures and dots

SgSprite::SgSprite(SG& sg, std::string_view sprite, double size_pt, const Color& tint, std::string control_name)
    : Control(std::move(control_name)), _sg(sg), _sprite(sprite), _tint(tint) {
  set_min_size(Vec2(sg.whole(size_pt)));
  set_lie(Lie::CENTER, Lie::CENTER);
}

void SgSprite::set(std::string_view sprite, const Color& tint) {
  _sprite = sprite;
  _tint = tint;
  repaint();
}

void SgSprite::draw(Canvas& canvas) {
  const float side = std::min(size().x, size().y);
  const Rect box{glm::floor((size() - side) * 0.5f), Vec2(side)};
  canvas.draw_texture_rect(*_sg.sprites.get(_sprite, side * canvas.list.stretch), box, _tint);
}

SgGlyph::SgGlyph(SG& sg, std::string_view glyph, double size_pt, const Color& color)
    : SgSprite(sg, fmt::format("g_{}", glyph), size_pt, color, "SgGlyph") {}

SgDot::SgDot(SG& sg, const Color& color, double size_pt) : Control("SgDot") {
  set_min_size(Vec2(sg.whole(size_pt)));
  set_lie(Lie::CENTER, Lie::CENTER);
  painter = [color](Control& dot, Canvas& canvas) {
    canvas.draw_circle(dot.size() * 0.5f, dot.size().x / 2.0, color, true, -1.0, true);
  };
}

SgDots::SgDots(SG& sg, int level) : Control("SgDots") {
  const int count = clamp_level(level);
  const double diameter = std::max(3, sg.whole(4.4));
  set_min_size(
      {std::ceil(count * diameter + (count - 1) * dot_gap(diameter) + 0.4 * diameter), std::ceil(1.4 * diameter)});
  set_lie(Lie::CENTER, Lie::CENTER);
  painter = [count, diameter](Control& dots, Canvas& canvas) {
    draw_level_dots(canvas, dots.size() * 0.5f, diameter, count, 1.0, count == MAX_LEVEL ? SG::LV[4] : SG::CREAM);
  };
}

SgLevelChip::SgLevelChip(SG& sg, int level)
    : Panel(padded(sg,
                   sg.flat(engine::rgb(0x0a1a22), 8.0, SG::LV[static_cast<std::size_t>(clamp_level(level))],
                           Sides::all(1.5f)),
                   6.0),
            "SgLevelChip") {
  make<SgDots>(sg, level);
  set_min_size({0.0f, sg.px(16.0)});
  set_lie(Lie::CENTER, Lie::CENTER);
}

// --- chips

SgChip::SgChip(SG& sg, const ChipItems& items, const ChipLook& look, std::string chip_name)
    : Panel(Sides{}, std::move(chip_name)), _sg(sg), _look(look) {
  const bool high = height() >= 40.0;
  _row = &make<engine::Row>(sg.whole(look.for_captain ? 7.0 : high ? 8.0 : 5.0));
  if (!look.for_captain) _row->set_align(Lie::CENTER);
  const Color plain = look.color.value_or(look.cream && !look.for_captain ? SG::INK : SG::TXT);
  for (const ChipItem& item : items) {
    const Color color = item.color.value_or(plain);
    if (!item.glyph.empty()) _row->make<SgGlyph>(sg, item.glyph, high ? 15.0 : 12.0, color);
    if (!item.text.empty()) {
      _labels.push_back(&_row->make<SgLabel>(sg, item.text, item.role.value_or(look.role), color));
    }
  }
  const float side = look.for_captain ? 11.0f : high ? 13.0f : look.on_water ? 11.0f : 9.0f;
  set_margins(sg.sides({side, 0.0f, side, 0.0f}));
  set_min_size({0.0f, sg.px(height())});
  set_lie(Lie::START, Lie::CENTER);
  set_most(look.most);
}

double SgChip::height() const { return _look.height > 0.0 ? _look.height : _look.on_water ? 28.0 : 24.0; }

void SgChip::add_lead(std::unique_ptr<Control> control) {
  control->set_lie(Lie::CENTER, Lie::CENTER);
  _row->add(std::move(control), 0);
  if (_look.for_captain) set_margins(_sg.sides({6.5f, 0.0f, 11.0f, 0.0f}));
  set_most(_look.most);
}

void SgChip::set_most(double pt) {
  _look.most = pt;
  if (_labels.empty()) return;
  SgLabel& first = *_labels.front();
  first.cut(engine::INF);
  const double excess = pt > 0.0 ? min_size().x - _sg.px(pt) : 0.0;
  if (excess > 0.5) first.cut(std::max(_sg.px(12.0), first.natural_width() - excess));
}

void SgChip::draw(Canvas& canvas) {
  const Rect rect{Vec2(0.0f), size()};
  const double radius = height() >= 40.0 && !_look.for_captain ? 15.0 : height() / 2.0;
  if (_look.on_water) {
    _sg.draw_glass(canvas, rect, radius,
                   {.tint = engine::with_alpha(engine::rgb(0x041a2a), 0.7), .sheen = {1, 1, 1, 0}});
  }
  const bool filled = _look.cream && !_look.for_captain, framed = _look.on_water || _look.for_captain;
  const Color face = filled ? SG::CREAM : _look.on_water ? Color{0, 0, 0, 0} : SG::WELL;
  const bool cream_edge = _look.cream && _look.for_captain;
  canvas.draw_style_box(_sg.flat(face, radius, cream_edge ? SG::CREAM : SG::EDGE_TAB,
                                 Sides::all(cream_edge ? 2.0f
                                            : framed   ? 1.5f
                                                       : 0.0f)),
                        rect);
}

SgChipButton::SgChipButton(SG& sg, const ChipItems& items, const ChipLook& look, std::string button_name)
    : Button({}, std::move(button_name)), _sg(sg) {
  ChipLook for_button = look;
  for_button.for_captain |= look.height >= 40.0;
  _chip = &make<SgChip>(sg, items, for_button);
  _chip->set_lie(Lie::FILL, Lie::CENTER);
  set_min_size(Vec2(sg.ipx(TAP)));
  set_lie(Lie::START, Lie::CENTER);
}

void SgChipButton::set_quiet(bool on) {
  if (on == std::exchange(_quiet, on)) return;
  repaint();
}

void SgChipButton::draw(Canvas& canvas) {
  const bool pressed = state() == State::PRESSED;
  const float light = pressed ? 0.88f : hovered() && !disabled() ? 1.08f : 1.0f;
  _chip->modulate = {light, light, light, 1.0f};
  _chip->row().modulate.a = _quiet || disabled() ? SG::QUIET_A : 1.0f;
  _chip->shift.y = pressed ? _sg.whole(2.0) : 0.0f;
  if (shows_focus()) _sg.draw_focus_ring(canvas, _chip->rect(), _chip->height() / 2.0);
}

bool fit_chips(SG& sg, std::span<SgChip* const> chips, double room_pt, double most_pt, double gap_pt) {
  double total = sg.whole(gap_pt) * std::max(static_cast<double>(chips.size()) - 1.0, 0.0);
  for (SgChip* chip : chips) {
    chip->set_most(0.0);
    total += chip->min_size().x;
  }
  const bool fits = total <= sg.px(room_pt) + 0.5;
  for (SgChip* chip : chips) {
    if (!fits) chip->set_most(most_pt);
  }
  return fits;
}

SgRankChip::SgRankChip(SG& sg, std::string_view text, bool cream)
    : SgChip(sg, {{.text = "Rank", .role = TextRole::LAB}, {.text = " ", .role = TextRole::SMALL}}, {.cream = cream}) {
  set_text(text);
}

void SgRankChip::set_text(std::string_view text) {
  label(0).set_visible(text.starts_with("#"));
  label(1).set_text(text);
}

// --- tags

namespace {

struct TagColors {
  Color face, words;
};
TagColors colors_of(const TagLook& look, TextRole role) {
  switch (look.kind) {
    case TagKind::PLAIN:
      return {engine::with_alpha(SG::WHITE, 0.2), SG::TXT};
    case TagKind::WELL:
      return {SG::WELL, SG::CREAM};
    case TagKind::DANGER:
      return {look.big && SG::points(role) > 17.0 ? SG::DANGER : engine::rgb(0xcf3a26), SG::WHITE};
    case TagKind::FOAM:
      return {SG::FOAM, SG::INK};
    case TagKind::LEVEL: {
      const int level = clamp_level(look.level);
      return {SG::LV[static_cast<std::size_t>(level)], level == 4 ? SG::ON_GOLD : level == 3 ? SG::WHITE : SG::INK};
    }
    case TagKind::CREAM:
      break;
  }
  return {SG::CREAM, SG::INK};
}

}  // namespace

SgTag::SgTag(SG& sg, const std::vector<TagPart>& parts, const TagLook& look) : Panel(Sides{}, "SgTag") {
  const TagColors colors = colors_of(look, parts.front().role);
  const bool several = parts.size() > 1;
  set_style(padded(sg, sg.flat(colors.face, look.big ? 9.0 : 6.0), look.big ? 12.0 : several ? 9.0 : 6.0));
  set_min_size({0.0f, std::ceil(sg.px(look.big ? 30.0 : several ? 24.0 : 18.0))});
  set_lie(Lie::CENTER, Lie::CENTER);
  turn = engine::radians(look.turn.value_or(look.big ? -4.0 : 0.0));
  auto& row = make<engine::Row>(sg.whole(4.0));
  row.set_align(Lie::CENTER);
  for (const TagPart& part : parts) _labels.push_back(&row.make<SgLabel>(sg, part.text, part.role, colors.words));
}

SgTag::SgTag(SG& sg, std::string_view text, const TagLook& look)
    : SgTag(sg, {{text, look.big ? TextRole::HEAD : TextRole::TAG}}, look) {}

}  // namespace kav
