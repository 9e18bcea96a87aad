/*
 * Text controls that keep a role, a colour and a look, and derive the engine's style from them
 * again whenever one changes. set_lines turns a line count and a clip flag into wrap, overrun and
 * the form that texts are measured and styled with, then restyles. fit and cut measure the text
 * first and then choose between one whole line and a shortened text.
 */
#include "game/ui_kits/show/sg_text.h"

namespace kav {

using engine::Overrun;
using engine::Wrap;

SgLabel::SgLabel(SG& sg, std::string_view text, TextRole role, const engine::Color& color, const TextLook& look,
                 std::string label_name)
    : Label(text, nullptr, std::move(label_name)), _sg(sg), _role(role), _color(color), _look(look) {
  set_align(look.align);
  set_lines(look.lines, look.clip);
  if (look.width > 0.0) set_min_size({sg.px(look.width), 0.0f});
  // Only a single unclipped line keeps to its own width; a text that wraps or clips takes what the
  // row has left.
  set_expand(look.lines != 1 || look.clip ? 1.0 : 0.0, 0.0);
}

void SgLabel::set_lines(int lines, bool clip) {
  set_wrap(lines == 1 ? Wrap::NONE : Wrap::WORDS_OR_LETTERS, lines);
  set_overrun(lines > 1 || clip ? Overrun::ELLIPSIS : Overrun::NONE);
  _form = {.as_typed = _look.as_typed, .tabular = _look.tabular, .wrapped = lines != 1, .outline = _look.outline};
  restyle();
}

void SgLabel::restyle() {
  set_style(_sg.text_style(_role, _color, _form));
  set_capitals(SG::capitals(_role) && !_form.as_typed);
}

void SgLabel::set_role(TextRole role) {
  _role = role;
  restyle();
}

void SgLabel::set_color(const engine::Color& color) {
  _color = color;
  restyle();
}

void SgLabel::fit(double width_pt, std::initializer_list<TextRole> roles, int lines) {
  // Half a pixel of slack, so that rounding doesn't reject a text that just fits.
  const double room = _sg.px(width_pt) + 0.5;
  const auto fits = [&](TextRole role) { return _sg.text_width(text(), role, _form) <= room; };
  const auto role = std::ranges::find_if(roles, fits);
  const bool whole = role != roles.end();
  // The list must hold at least one role. The role is set before set_lines, whose restyle reads
  // it.
  _role = whole ? *role : *(roles.end() - 1);
  set_lines(whole ? 1 : lines, !whole);
  set_min_size({whole ? 0.0 : _sg.px(width_pt), 0.0f});
}

void SgLabel::cut(double width) {
  const bool whole = natural_width() <= width;
  set_lines(1, !whole);
  set_min_size({whole ? 0.0 : std::floor(width), 0.0f});
}

double SgLabel::natural_width() const { return std::ceil(_sg.text_width(text(), _role, _form)); }

SgTitle::SgTitle(SG& sg, std::string_view text, TextRole role, double outline, std::string title_name)
    : SgLabel(sg, text, role, SG::WHITE, {.outline = outline}, std::move(title_name)) {}

}  // namespace kav
