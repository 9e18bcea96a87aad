// Texts of the menus.
#pragma once

#include "game/ui_kits/show/kav_sg.h"

namespace kav {

struct TextLook {
  bool as_typed = false;  // without the role's capitals
  bool tabular = false;   // digits as wide as each other, for numbers that change
  double outline = 0.0;   // pt around the letters
  engine::Align align = engine::Align::START;
  int lines = 1;       // 0: wraps as often as it needs; more than 1: as often at most
  bool clip = false;   // takes the width of its row and ends in an ellipsis
  double width = 0.0;  // pt at least
};

class SgLabel : public engine::Label {
 public:
  SgLabel(SG& sg, std::string_view text, TextRole role = TextRole::WORD, const engine::Color& color = SG::TXT,
          const TextLook& look = {}, std::string label_name = "SgLabel");

  TextRole role() const { return _role; }
  void set_role(TextRole role);
  void set_color(const engine::Color& color);
  // Takes the first role in which the text fits the width. If none does: the last one, in up to so many lines, and with
  // an ellipsis where even they don't do.
  void fit(double width_pt, std::initializer_list<TextRole> roles, int lines = 1);
  void cut(double width);        // px; what is longer ends in an ellipsis
  double natural_width() const;  // px of the whole text in one line

 private:
  void set_lines(int lines, bool clip);
  void restyle();

  SG& _sg;
  TextRole _role;
  engine::Color _color;
  const TextLook _look;
  TextForm _form;
};

// White, with a dark line around it.
class SgTitle final : public SgLabel {
 public:
  SgTitle(SG& sg, std::string_view text, TextRole role = TextRole::TITLE, double outline = 2.0,
          std::string title_name = "SgTitle");
};

}  // namespace kav
