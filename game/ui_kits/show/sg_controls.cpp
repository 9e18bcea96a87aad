/*
 * Draws and sizes the interactive controls of the menus: buttons, tab strips, text fields,
 * sliders, switches and scroll areas. A button's look is resolved once into a form, which
 * measuring and painting then read, while state changes drive a press value that moves its words
 * and lip. Tabs hold no selection of their own but ask their strip while painting, so a change of
 * selection has to repaint them. The scroll area paints its fades and thumb on an overlay, taking
 * the colours from the card it lies on. Sizes are given in pt and turned into pixels through the
 * shared SG.
 */
#include "game/ui_kits/show/sg_controls.h"

#include "engine/show/color.h"
#include "engine/show/ui/ui.h"
#include "engine/text.h"

namespace kav {

using engine::Canvas;
using engine::Color;
using engine::darkened;
using engine::faded;
using engine::Rect;
using engine::Sides;
using engine::Vec2;
using engine::with_alpha;

namespace {

// The least width and height of a place to tap on. Pills and capsules are drawn smaller and
// centred in it, so what can be hit is larger than what is seen.
constexpr double TAP = 48.0;  // pt
constexpr double PRESSED_DARKER = 0.12, HOVER_LIGHTER = 0.08;
// Fully transparent, for boxes of which just the edge shows and for glass without a sheen.
constexpr Color NONE{0.0f, 0.0f, 0.0f, 0.0f};

// An icon and a text beside each other, in the middle of a box.
struct Words {
  // The strings are views into the caller's button or form, so a Words is made afresh for each
  // measuring or drawing and must not be kept.
  SG& sg;
  std::string_view icon, text;
  TextRole role;
  bool as_typed = false;
  double icon_size = 0.0, gap = 0.0;  // pt

  double text_width() const { return text.empty() ? 0.0 : sg.text_width(text, role, {.as_typed = as_typed}); }
  // In pixels. The gap counts only between an icon and a text: an icon of 20, a gap of 8 and a
  // text of 90 give 118, the icon alone 20.
  double width() const {
    return text_width() + (icon.empty() ? 0.0 : sg.px(icon_size) + (text.empty() ? 0.0 : sg.whole(gap)));
  }
  void draw(Canvas& canvas, const Rect& box, const Color& color) const {
    // Starts on a whole pixel, so that icon and text don't blur when the leftover width is odd.
    double left = std::round(box.center().x - width() / 2.0);
    if (!icon.empty()) {
      const double size = std::round(sg.px(icon_size));
      // Asks for the glyph at the size it has once the canvas is stretched, but draws it at the
      // layout size below, which keeps it sharp on a stretched canvas.
      const engine::SpriteRef glyph = sg.sprites.get(fmt::format("g_{}", icon), size * canvas.list.stretch);
      canvas.draw_texture_rect(*glyph, {{left, std::round(box.center().y - size / 2.0)}, Vec2(size)}, color);
      left += size + sg.whole(gap);
    }
    if (text.empty()) return;
    const engine::TextStyleRef style = sg.text_style(role, color, {.as_typed = as_typed});
    // Centres the line by the font's full height and not by the letters at hand, so the baseline
    // stays put whatever the text says.
    const double baseline = box.center().y - style->font->height(style->size) / 2.0 + style->font->ascent(style->size);
    canvas.draw_text(*style, {left, std::round(baseline)},
                     as_typed || !SG::capitals(role) ? text : engine::raised(text));
  }
};

}  // namespace

// --- buttons

namespace {

constexpr Color FACE = with_alpha(engine::rgb(0xaaecf6), 0.17);
constexpr Color GLASS = with_alpha(engine::rgb(0x082c42), 0.66);

// The basic form of a kind, before the wishes of a ButtonLook. Fields not named here keep the
// defaults of Form. Glass given here is provisional: except for DARK, the overload below removes
// it from buttons that don't lie on water.
SgButton::Form form_of(ButtonKind kind) {
  const SgGlass pane{.tint = GLASS};
  switch (kind) {
    case ButtonKind::PRIMARY:
      return {.height = 56.0,
              .role = TextRole::HEAD,
              .radius = 11.0,
              .lip = 7.0,
              .pressed_lip = 2.0,
              .lift = 4.0,
              .text = SG::INK,
              .rope = 0.7,
              .fill = SG::FOAM,
              .edge_color = SG::FOAM_LIP,
              .shines = true};
    case ButtonKind::DARK:
      return {.height = 54.0,
              .role = TextRole::HEAD,
              .radius = 11.0,
              .text = SG::WHITE,
              .rope = 0.7,
              .glass = SgGlass{.tint = with_alpha(engine::rgb(0x083048), 0.62),
                               .sheen = with_alpha(SG::SHEEN, 0.22),
                               .sheen_end = 0.56},
              .shadow = true};
    case ButtonKind::GHOST:
      return {.edge = 1.5,
              .text = SG::LAB,
              .fill = with_alpha(engine::rgb(0x031420), 0.38),
              .edge_color = SG::EDGE,
              .glass = SgGlass{.tint = with_alpha(engine::rgb(0x041c2c), 0.68)}};
    case ButtonKind::DANGER:
      return {.edge = 1.5,
              .text = SG::DANGER_TXT,
              .fill = with_alpha(engine::rgb(0x60120a), 0.46),
              .edge_color = with_alpha(engine::rgb(0xff785c), 0.6),
              .glass = SgGlass{.tint = with_alpha(engine::rgb(0x60120a), 0.78)}};
    case ButtonKind::FOAM:
      return {.role = TextRole::SMALL,
              .radius = 13.0,
              .pad = 12.0,
              .lip = 3.0,
              .pressed_lip = 2.0,
              .lift = 1.5,
              .text = SG::INK,
              .fill = SG::FOAM,
              .edge_color = SG::FOAM_LIP};
    case ButtonKind::ROW:
      return {.role = TextRole::SMALL,
              .radius = 13.0,
              .pad = 12.0,
              .lip = 3.0,
              .pressed_lip = 2.0,
              .edge = 1.5,
              .lift = 0.75,
              .fill = FACE,
              .edge_color = SG::EDGE_BUTTON,
              .glass = SgGlass{}};
    case ButtonKind::BACK:
      return {.pad = 14.0,
              .lip = 4.0,
              .pressed_lip = 2.0,
              .edge = 1.5,
              .lift = 1.25,
              .fill = FACE,
              .edge_color = SG::EDGE_BUTTON,
              .glass = pane,
              .width = 82.0,
              .icon = "chevron_left"};
    // Leaves the switch for the form at the end, which thus also serves a value outside the enum.
    case ButtonKind::SECONDARY:
      break;
  }
  return {.lip = 4.0,
          .pressed_lip = 2.0,
          .edge = 1.5,
          .lift = 1.25,
          .fill = FACE,
          .edge_color = SG::EDGE_BUTTON,
          .glass = pane};
}

// Applies a look in order of precedence: kind, then water, then xl, then the explicit fields. An
// xl button is 66 pt high, but with a height of 60 in the look it is 60.
SgButton::Form form_of(const ButtonLook& look) {
  SgButton::Form form = form_of(look.kind);
  // DARK keeps its glass and shadow wherever it lies, so `on_water` has no effect on it.
  if (look.kind != ButtonKind::DARK) {
    // Glass is for those that float on the water. What lies on a card shows that through its face.
    if (!look.on_water.value_or(look.kind == ButtonKind::BACK)) {
      form.glass.reset();
    } else if (form.glass) {
      // PRIMARY and FOAM have no glass and don't get here. For the others the glass replaces the
      // face, as both tints together would be too dense; DANGER keeps its red fill on top.
      form.shadow = true;
      if (look.kind != ButtonKind::DANGER) form.fill = NONE;
    }
  }
  if (look.xl && look.kind == ButtonKind::PRIMARY) {
    form.role = TextRole::BTN_XL;
    form.radius = 13.0;
    form.lift = 5.0;
    form.rope = 0.85;
  }
  if (look.xl) form.height = 66.0;
  form.height = look.height.value_or(form.height);
  form.role = look.role.value_or(form.role);
  form.pad = look.pad.value_or(form.pad);
  // A look can widen a button but not narrow it: BACK stays 82 pt wide when asked for 60.
  form.width = std::max(form.width, look.width);
  if (!look.icon.empty()) form.icon = look.icon;
  return form;
}

}  // namespace

// The listener is connected before the first look is set, so the press state is followed from the
// start. FILL lets the button take the width it is offered.
SgButton::SgButton(SG& sg, std::string_view text, const ButtonLook& look, std::string button_name)
    : Button(text, std::move(button_name)), _sg(sg) {
  set_lie(engine::Lie::FILL, engine::Lie::CENTER);
  state_changed.connect([this](State now) { follow(now); });
  set_look(look);
}

// May be called again at any time to change the look. Size and paint both depend on the form,
// hence the repaint and the rearrange at the end.
void SgButton::set_look(const ButtonLook& look) {
  _form = form_of(look);
  _leads_back = look.leads_back || look.kind == ButtonKind::BACK;
  // Made on the first look that shines and then kept. A later look without shine just hides it,
  // and the check of `_glow` prevents a second one.
  if (_form.shines && !_glow) {
    _glow = &make<Control>("Glow");
    _glow->behind = true;
    _glow->painter = [this](Control& glow, Canvas& canvas) {
      _sg.draw_shadow(canvas, {Vec2(0.0f), glow.size()}, with_alpha(SG::FOAM, 0.5), 22.0);
    };
  }
  show_glow();
  repaint();
  rearrange();
}

// Has to run after a change of the form, the state or the quiet flag, as the glow depends on all
// three.
void SgButton::show_glow() {
  if (_glow) _glow->set_visible(_form.shines && !disabled() && !_quiet);
}

void SgButton::set_quiet(bool on) {
  // exchange() stores the new value and returns the old one, so an unchanged flag ends here
  // without a repaint.
  if (on == std::exchange(_quiet, on)) return;
  show_glow();
  repaint();
}

// Goes down at once and springs back.
void SgButton::follow(State now) {
  show_glow();
  const bool down = now == State::PRESSED;
  // Other state changes, such as hovering, end here: the animation starts only when the button
  // goes down or comes up.
  if (down == std::exchange(_held_down, down)) return;
  const auto press = [this](double t) {
    _press = t;
    repaint();
  };
  // Without a UI there are no tweens, so the press value jumps straight to 0 or 1.
  if (!ui()) return press(down);
  // Starts from the present `_press`, so a release halfway down goes on from there instead of
  // jumping. BACK_OUT overshoots, which takes `_press` below 0 for a moment on the way up.
  ui()->tweens.start(*this).count("press", _press, down, down ? 0.06 : 0.1,
                                  down ? engine::Curve::LINEAR : engine::Curve::BACK_OUT, press);
}

namespace {

// Used for measuring and for drawing alike, so that the size asked for fits what is painted. The
// icon is 0.95 of the text's size: 19 pt beside a text of 20 pt.
Words words_of(SG& sg, const SgButton::Form& form, std::string_view text) {
  return {sg, form.icon, text, form.role, false, 0.95 * SG::points(form.role), 4.0};
}

}  // namespace

// The widest of the tap size, the form's width and the words with padding and edge on both sides.
Vec2 SgButton::content_size() const {
  const double needs = words_of(_sg, _form, text()).width() + 2.0 * _sg.px(_form.pad + _form.edge);
  const Vec2 least(std::max<double>({1.0 * _sg.ipx(TAP), _sg.px(_form.width), needs}), _sg.ipx(_form.height));
  // Rounds up to whole pixels, but forgives a hundredth: 120.004 stays 120 instead of becoming 121
  // through rounding noise, while 120.3 becomes 121.
  return glm::ceil(least - 0.01f);
}

// In pixels, downwards. At rest the words sit above the middle by the lift, to be centred on the
// face over the lip; pressing moves them 3 pt down. With a lift of 4 they go from -4 to -1 pt. The
// overshoot of `_press` isn't clamped, so the words bounce.
double SgButton::words_shift() const { return (3.0 * _press - _form.lift) * _sg.K(); }

// Paints from back to front: shadow, face, rope, words, focus ring. A quiet button loses its
// shadow and has fainter words, but its face stays as it is.
void SgButton::draw(Canvas& canvas) {
  const Rect rect{Vec2(0.0f), size()};
  if (_form.shadow && !disabled() && !_quiet) _sg.draw_shadow(canvas, rect, SG::SHADOW, 24.0, 10.0);
  draw_face(canvas, rect);
  if (_form.rope > 0.0) _sg.draw_rope(canvas, rect, faded(SG::ROPE_HEMP, disabled() ? 0.45 : 1.0), _form.rope);

  const Color color = disabled() ? SG::FAINT : faded(_form.text, _quiet ? SG::QUIET_A : 1.0);
  words_of(_sg, _form, text()).draw(canvas, {{0.0f, std::round(words_shift())}, size()}, color);
  if (shows_focus()) _sg.draw_focus_ring(canvas, rect, _form.radius);
}

// A disabled button gets the same dark plate whatever its kind, without glass, lip or shine. Its
// edge is left out where a rope already runs around it.
void SgButton::draw_face(Canvas& canvas, const Rect& rect) const {
  if (disabled()) {
    const float edge = _form.rope > 0.0 ? 0.0f : 1.5f;
    canvas.draw_style_box(
        _sg.flat(with_alpha(engine::rgb(0x052032), 0.92), _form.radius, with_alpha(SG::WHITE, 0.2), Sides::all(edge)),
        rect);
    return;
  }
  // Clamped, because the colours must not be mixed beyond their ends while the spring overshoots.
  const double down = engine::clamp(_press, 0.0, 1.0);
  const auto handled = [&](const Color& color) {
    // A transparent colour is left alone: mixing white into it would lay a veil over the glass
    // while the pointer is on the button.
    const Color rest = hovered() && color.a > 0.0f ? mixed(color, SG::WHITE, HOVER_LIGHTER) : color;
    // Darkens the plain colour and not the lightened one, so a full press looks the same with and
    // without hovering.
    return mixed(rest, darkened(color, PRESSED_DARKER), down);
  };
  if (_form.glass) {
    SgGlass glass = *_form.glass;
    glass.tint = handled(glass.tint);
    _sg.draw_glass(canvas, rect, _form.radius, glass);
  }
  const auto edge = static_cast<float>(_form.edge);
  // The lip is the bottom edge, and shrinks as the button goes down: from 7 to 2 pt, it is 4.5
  // halfway. It stays at least a pixel thick even if the overshoot or a small scale would make it
  // thinner; 0 means no lip, and then the bottom has the common edge.
  const double lip =
      _form.lip > 0.0 ? std::max(1.0 / _sg.K(), engine::lerp(_form.lip, _form.pressed_lip, _press)) : 0.0;
  canvas.draw_style_box(_sg.flat(handled(_form.fill), _form.radius, _form.edge_color,
                                 {edge, edge, edge, std::max(edge, static_cast<float>(lip))}),
                        rect);
  if (_form.shines) {
    // Negative, to draw the sheen in from the left and right by 0.3 of the radius, 3.3 pt for 11.
    // The sheen has square corners and would otherwise stick out of the round ones.
    const auto inset = static_cast<float>(-0.3 * _form.radius);
    draw_sheen(canvas, rect.grown(_sg.sides({inset, 0.0f, inset, 0.0f})), 0.0, with_alpha(SG::WHITE, 0.5), 0.56);
  }
}

// --- tabs

namespace {

class TabButton final : public engine::Button {
 public:
  // Reads `tabs.name` while the strip is still being constructed, which works because its base
  // class has been set up by then. The icon is copied, as the list of tabs ends with the strip's
  // constructor.
  TabButton(SG& sg, const SgTabs& tabs, int index, const SgTabs::Tab& tab, bool small)
      : Button(tab.text, small ? fmt::format("{}_{}", tabs.name, index) : fmt::format("Tab{}", index)),
        _sg(sg),
        _tabs(tabs),
        _index(index),
        _icon(tab.icon),
        _small(small) {}

 private:
  Words words() const {
    const TextRole role = _small ? TextRole::NAME : TextRole::SMALL;
    return {_sg, _icon, text(), role, _small, SG::points(role), 7.0};
  }
  // Asks for the full tap height although the pill is lower, so the strip can be hit above and
  // below the pill too.
  Vec2 content_size() const override {
    const double width = std::ceil(words().width() + 2.0 * _sg.px(_small ? 11.0 : 13.0));
    return {std::max<double>(_sg.ipx(TAP), width), _sg.ipx(TAP)};
  }
  void draw(Canvas& canvas) override {
    // Leaves a pill of 40 pt in the 48 pt of the tap area. At two pixels per pt that is (96 - 80)
    // / 2 = 8 pixels above and below; floor() keeps the pill's edges on whole pixels.
    const auto inset = static_cast<float>(std::floor((_sg.ipx(TAP) - _sg.px(40.0)) / 2.0));
    const Rect pill = Rect{Vec2(0.0f), size()}.grown({0.0f, -inset, 0.0f, -inset});
    // Asked of the strip at each drawing, so no two tabs can believe themselves selected.
    const bool selected = _tabs.selected() == _index;
    const Color face = selected ? with_alpha(SG::CREAM, disabled() ? 0.55 : 1.0)
                                : with_alpha(SG::WHITE, hovered() && !disabled() ? 0.08 : 0.0);
    canvas.draw_style_box(_sg.flat(face, 12.0), pill);
    words().draw(canvas, pill, selected ? SG::INK : disabled() ? SG::FAINT : SG::LAB);
    if (!shows_focus()) return;
    // Around the pill, or within where that is as light as the ring.
    const Sides margins = selected ? Sides::all(-3.0f) : Sides{1.0f, 3.0f, 1.0f, 3.0f};
    // Inside, the radius is the pill's 12 less the 3 pt of the inset, so that the curves run
    // parallel.
    canvas.draw_style_box(_sg.flat(NONE, selected ? 9.0 : 14.0, selected ? SG::INK : SG::CREAM, Sides::all(2.5f)),
                          pill.grown(_sg.sides(margins)));
  }

  SG& _sg;
  const SgTabs& _tabs;
  const int _index;
  const std::string _icon;
  const bool _small;
};

}  // namespace

SgTabs::SgTabs(SG& sg, std::vector<Tab> tabs, int selected, const Look& look, std::string tabs_name)
    : Panel(sg.sides({3.0f, 0.0f, 3.0f, 0.0f}), std::move(tabs_name)),
      _sg(sg),
      _on_water(look.on_water),
      _selected(selected) {
  set_lie(engine::Lie::START, engine::Lie::CENTER);
  is_strip = true;
  auto& row = make<engine::Row>(sg.whole(2.0));
  for (const Tab& tab : tabs) {
    // The number of tabs so far, taken before this one is added, so it matches the tab's place in
    // `_tabs`.
    const int index = static_cast<int>(_tabs.size());
    engine::Button& button = row.make<TabButton>(sg, *this, index, tab, look.small);
    // Pressing the selected tab does nothing. Otherwise the selection changes before `chosen` is
    // emitted, so listeners already see the new one.
    button.pressed.connect([this, index] {
      if (index == _selected) return;
      select(index);
      chosen.emit(index);
    });
    _tabs.push_back(&button);
  }
}

// Doesn't emit `chosen`, so code can set the tab without setting off its listeners. All tabs are
// repainted, since the old one has to lose its pill as the new one gets it. The index isn't
// checked: one outside the range leaves no tab selected.
void SgTabs::select(int index) {
  _selected = index;
  for (engine::Button* tab : _tabs) tab->repaint();
}

void SgTabs::draw(Canvas& canvas) {
  const Rect rect{Vec2(0.0f), size()};
  // On water the glass is the ground and the box below adds just the edge; on a card the box
  // brings its own dark fill.
  if (_on_water) {
    _sg.draw_glass(canvas, rect, 17.0, {.tint = with_alpha(engine::rgb(0x041a2a), 0.72), .sheen = NONE});
  }
  canvas.draw_style_box(
      _sg.flat(_on_water ? NONE : with_alpha(engine::rgb(0x031420), 0.56), 17.0, SG::EDGE_TAB, Sides::all(1.5f)), rect);
}

// --- text fields

SgField::SgField(SG& sg, std::string_view placeholder, std::string field_name)
    : TextField(placeholder, std::move(field_name)), _sg(sg) {
  // Both boxes have no fill, because draw() lays the glass under them, and they share the 13 pt of
  // padding, so the text doesn't move when the edge changes colour.
  const auto box = [&sg](const Color& edge) {
    auto style = std::make_shared<engine::FlatStyle>(sg.flat(NONE, 15.0, edge, Sides::all(1.5f)));
    style->content = sg.sides({13.0f, 0.0f, 13.0f, 0.0f});
    return style;
  };
  set_look(std::make_shared<const Look>(Look{.box = box(SG::EDGE_FIELD),
                                             .focus_box = box(SG::CREAM),
                                             .text = sg.text_style(TextRole::NAME, SG::TXT, {}),
                                             .placeholder = SG::DIM,
                                             .caret = SG::CREAM,
                                             .selection = with_alpha(SG::FOAM, 0.35)}));
  set_min_size({0.0f, sg.ipx(TAP)});
}

void SgField::draw(Canvas& canvas) {
  const Rect rect{Vec2(0.0f), size()};
  // Must come before the base class draws, or the pane would cover text and caret.
  _sg.draw_glass(canvas, rect, 15.0, {.tint = with_alpha(engine::rgb(0x031420), 0.76), .sheen = NONE});
  TextField::draw(canvas);
  // The ring goes away as soon as editing starts.
  if (shows_focus() && !editing()) _sg.draw_focus_ring(canvas, rect, 15.0);
}

// --- sliders and switches

SgSlider::SgSlider(SG& sg, double least, double most, double step, double value, std::string slider_name)
    : Slider(least, most, step, std::move(slider_name)), _sg(sg), _bead(sg.whole(28.0)) {
  set_look(std::make_shared<const Look>(Look{.knob = _bead}));
  set_value(value, true);
  set_min_size({sg.px(96.0), sg.ipx(TAP)});
  set_expand(1.0, 0.0);
}

// The knob's centre runs from half a bead after the left end to half a bead before the right, so
// it stays inside. With a width of 228, a bead of 28 and a share of 0.25 it is at 14 + 0.25 * 200
// = 64.
void SgSlider::draw(Canvas& canvas) {
  const Vec2 left(_bead / 2.0, size().y / 2.0f);
  const Vec2 knob = left + Vec2(share() * (size().x - _bead), 0.0);
  const auto draw_bar = [&](double from, double to, const Color& color) {
    const double high = _sg.whole(7.0);
    canvas.draw_style_box(_sg.flat(color, 4.0), {{from, left.y - high / 2.0}, {to - from, high}});
  };
  // The pale track goes over the whole way, then the filled part up to the knob lies on top of it.
  draw_bar(left.x, size().x - left.x, with_alpha(SG::WHITE, 0.24));
  draw_bar(left.x, knob.x, SG::FOAM);
  canvas.draw_circle(knob, _bead / 2.0, SG::OUTLINE, true, -1.0, true);
  canvas.draw_circle(knob, _bead / 2.0 - _sg.border(2.5), disabled() ? SG::FAINT : SG::CREAM, true, -1.0, true);
  // Reaches 14 - 4 = 10 pt from the centre with a radius of 10 pt, so the ring is a circle and
  // starts a little inside the bead's edge.
  if (shows_focus()) _sg.draw_focus_ring(canvas, Rect{knob, Vec2(0.0f)}.grown(_bead / 2.0 - _sg.whole(4.0)), 10.0);
}

// Being on is the button's own `down()` state; nothing here keeps a copy that could differ from
// it.
SgToggle::SgToggle(SG& sg, bool on, std::string toggle_name) : Button({}, std::move(toggle_name)), _sg(sg) {
  set_toggle(true);
  set_down(on);
  set_min_size({sg.ipx(62.0), sg.ipx(TAP)});
  set_lie(engine::Lie::END, engine::Lie::CENTER);
}

void SgToggle::draw(Canvas& canvas) {
  const double dim = disabled() ? 0.45 : 1.0;
  const Vec2 size(_sg.whole(56.0), _sg.whole(30.0));
  const Rect capsule{glm::round((this->size() - size) * 0.5f), size};
  const Color fill = down() ? SG::FOAM : with_alpha(SG::WHITE, 0.24), edge = down() ? SG::FOAM_LIP : SG::EDGE;
  canvas.draw_style_box(_sg.flat(faded(fill, dim), 15.0, faded(edge, dim), Sides::all(1.5f)), capsule);
  // The knob's centre lies 3 + 12 = 15 pt from the end, half of the capsule's height of 30, so the
  // gap is 3 pt on all three sides.
  const double radius = _sg.px(12.0), inset = _sg.px(3.0) + radius;
  const Vec2 knob(down() ? capsule.end().x - inset : capsule.pos.x + inset, capsule.center().y);
  canvas.draw_circle(knob, radius, faded(SG::OUTLINE, dim), true, -1.0, true);
  canvas.draw_circle(knob, radius - _sg.border(2.0), faded(SG::CREAM, dim), true, -1.0, true);
  if (shows_focus()) _sg.draw_focus_ring(canvas, capsule, 15.0);
}

// --- scroll areas

namespace {

constexpr double FADE = 24.0;  // pt

// The card that a control lies on, in the control's own pixels.
struct Ground {
  // Without a card above, these stay at the control's own bounds and clear glass.
  Rect rect;
  SgGlass glass{.sheen = NONE};
  double radius = 15.0;  // pt

  explicit Ground(const engine::Control& control) : rect{Vec2(0.0f), control.size()} {
    // Begins at the parent and stops at the nearest card, so with cards inside each other the
    // inner one counts.
    for (const engine::Control* above = control.parent(); above; above = above->parent()) {
      if (take<SgCard>(control, *above) || take<SgCardButton>(control, *above)) return;
    }
  }
  // As the glass looks at this height.
  Color color_at(double y) const {
    // How far down the sheen this height is: 0 at the card's top, 1 where the light ends. On a
    // card 400 pixels high with an end of 0.44 that is at 176, and at 88 half the light is left.
    const double depth = (y - rect.pos.y) / (glass.sheen_end * rect.size.y);
    const Color light = faded(glass.sheen, engine::clamp(1.0 - depth, 0.0, 1.0));
    // Lays the light over the tint as two see-through layers. Light of 0.2 on a tint of 0.5 gives
    // 0.2 + 0.5 * 0.8 = 0.6, and the colour is 0.2 / 0.6, a third, of the way to the light. With
    // both at 0 the division must not happen, hence NONE.
    const float alpha = light.a + glass.tint.a * (1.0f - light.a);
    return alpha > 0.0f ? with_alpha(engine::mixed(glass.tint, light, light.a / alpha), alpha) : NONE;
  }

 private:
  // Works for any card type with glass() and radius(). The card's bounds go to the canvas and back
  // through the inverse of the control's transform, so they are right however deep the control is
  // nested.
  template <class Card>
  bool take(const engine::Control& control, const engine::Control& above) {
    const auto* const card = dynamic_cast<const Card*>(&above);
    if (!card) return false;
    rect = (control.on_canvas().inverse() * card->on_canvas()).around({Vec2(0.0f), card->size()});
    glass = card->glass();
    radius = card->radius();
    return true;
  }
};

}  // namespace

SgScroll::SgScroll(SG& sg, const Look& look, std::string scroll_name)
    : Panel(Sides{}, std::move(scroll_name)), _sg(sg), _look(look) {
  _area = &make<engine::ScrollArea>(look.along);
  // Nothing scrolls out of view on the other two sides, so shadows may be whole there.
  constexpr float SHADOWS = 44.0f;
  // Along the scrolling the look decides how far content shows beyond the area; across it the
  // look's values are replaced.
  Sides bleed = look.bleed;
  if (look.along == engine::Box::Along::COLUMN) {
    bleed.left = bleed.right = SHADOWS;
  } else {
    bleed.top = bleed.bottom = SHADOWS;
  }
  _area->bleed = sg.sides(bleed);
  Control& over = make<Control>("Over");
  over.painter = [this](Control&, Canvas& canvas) { draw_over(canvas); };
  // `over` refers to the child itself and not to a local object, so the capture stays valid after
  // the constructor. Scrolling has to repaint it, as the fades and the thumb depend on the
  // position.
  _area->scrolled.connect([&over] { over.repaint(); });
  // The ring goes around the card that the area lies on, or around the area if there is none.
  _area->painter = [this](Control& area, Canvas& canvas) {
    const Ground ground(area);
    if (area.shows_focus()) _sg.draw_focus_ring(canvas, ground.rect, ground.radius);
  };
}

// How many ends fade now: 0 when all fits, 1 at either end, 2 in between. Half a pixel of
// tolerance keeps rounding from showing a fade at the very end. Without the blurred picture
// nothing fades.
int SgScroll::fading() const {
  if (!_look.fades || !_sg.frost) return 0;
  return (_area->value() > 0.5) + (_area->value() < _area->most() - 0.5);
}

void SgScroll::draw_over(Canvas& canvas) const {
  // An index into the vectors: 0 is x, 1 is y, and `1 - along` is the direction across.
  const int along = _look.along == engine::Box::Along::ROW ? 0 : 1;
  const double value = _area->value(), most = _area->most();
  // Nothing to scroll. This also keeps the thumb's position below from dividing by zero.
  if (most < 0.5) return;
  if (fading() > 0) {
    // Includes the bleed, since content is visible there too and has to fade at its outer edge.
    const Rect whole = Rect{Vec2(0.0f), size()}.grown(_sg.sides(_look.bleed));
    const Ground ground(*this);
    const auto fade = [&](bool at_end) {
      Rect strip = whole;
      strip.size[along] = _sg.whole(FADE);
      if (at_end) strip.pos[along] = whole.end()[along] - strip.size[along];
      const Vec2 edge = at_end ? strip.end() : strip.pos;
      // The strip has to look like the card behind it. In a column the colour is taken at the
      // outer edge; in a row, where the strip spans the height, at its middle.
      _sg.draw_fading_glass(canvas, strip, along == 0, at_end, ground.color_at(along == 0 ? strip.center().y : edge.y));
    };
    if (value > 0.5) fade(false);
    if (value < most - 0.5) fade(true);
  }

  const double room = size()[along], page = room / (room + most);
  // The thumb is to the room as the room is to all the content: with 400 in view and 600 more, 0.4
  // or 160. It is at least 24 pt long, but no longer than the room, which keeps the clamp's limits
  // in order in a tiny area.
  const double length = engine::clamp(room * page, std::min(_sg.px(24.0), room), room);
  Rect thumb{Vec2(0.0f), Vec2(std::max(2, _sg.whole(3.0)))};
  thumb.size[along] = length;
  // Covers the free way in proportion: with a value of 300 out of 600, (400 - 160) / 2 = 120.
  thumb.pos[along] = (room - length) * value / most;
  // What doesn't fade isn't on a card: its thumb stands beside it.
  thumb.pos[1 - along] = size()[1 - along] - (_look.fades ? thumb.size[1 - along] + _sg.whole(3.0) : -_sg.whole(5.0));
  canvas.draw_style_box(_sg.flat(with_alpha(SG::WHITE, 0.42), 2.0), thumb);
}

}  // namespace kav
