// What a player presses, drags and writes in. None is smaller than 48 pt.
#pragma once

#include "game/ui_kits/show/sg_cards.h"

namespace kav {

// PRIMARY is what a screen is for. FOAM and ROW stand in lists.
enum class ButtonKind : std::uint8_t { PRIMARY, DARK, SECONDARY, GHOST, DANGER, FOAM, ROW, BACK };

struct ButtonLook {
  ButtonKind kind = ButtonKind::SECONDARY;
  bool xl = false;
  bool leads_back = false;     // and sounds so; a kind BACK always does
  std::string_view icon = {};  // a glyph before the text
  // In place of what the kind says:
  std::optional<TextRole> role = {};
  std::optional<double> height = {}, pad = {};  // pt
  std::optional<bool> on_water = {};            // lies on the backdrop instead of a card
  double width = 0.0;                           // pt, at least
};

class SgButton : public engine::Button {
 public:
  explicit SgButton(SG& sg, std::string_view text, const ButtonLook& look = {}, std::string button_name = "SgButton");

  void set_look(const ButtonLook& look);
  void set_quiet(bool on);  // dimmed; may still be pressed
  bool quiet() const { return _quiet; }
  bool leads_back() const { return _leads_back; }
  engine::Control& glow() { return _glow ? *_glow : *this; }  // for breathe()

  // What a kind looks like. Lengths are points.
  struct Form {
    double height = 48.0;
    TextRole role = TextRole::SUB;
    double radius = 15.0, pad = 16.0;
    double lip = 0.0, pressed_lip = 0.0;  // the thick lower edge
    double edge = 0.0;
    double lift = 0.0;  // of the words above the middle
    engine::Color text = SG::TXT;
    double rope = 0.0;                                                               // its weight
    engine::Color fill{0.0f, 0.0f, 0.0f, 0.0f}, edge_color{0.0f, 0.0f, 0.0f, 0.0f};  // and that of the lip
    std::optional<SgGlass> glass = {};
    bool shines = false;  // from within, with a glow around it
    bool shadow = false;
    double width = 0.0;
    std::string icon = {};
  };

 protected:
  engine::Vec2 content_size() const override;
  void draw(engine::Canvas& canvas) override;
  double words_shift() const;  // px, from the middle down

 private:
  void draw_face(engine::Canvas& canvas, const engine::Rect& rect) const;
  void follow(State now);
  void show_glow();

  SG& _sg;
  Form _form;
  engine::Control* _glow = nullptr;
  bool _quiet = false, _leads_back = false, _held_down = false;
  double _press = 0.0;  // 0 up, 1 down; overshoots on its way up
};

// One of several, as a pill in a capsule.
class SgTabs final : public engine::Panel {
 public:
  struct Tab {
    std::string text;
    std::string icon = {};  // a glyph
  };
  struct Look {
    bool small = false;     // as typed, in a smaller type
    bool on_water = false;  // lies on the backdrop instead of a card
  };
  SgTabs(SG& sg, std::vector<Tab> tabs, int selected, const Look& look, std::string tabs_name = "SgTabs");

  int selected() const { return _selected; }
  void select(int index);  // without a signal
  engine::Button& tab(int index) { return *_tabs[static_cast<std::size_t>(index)]; }
  engine::Signal<int> chosen;  // by the player

 private:
  void draw(engine::Canvas& canvas) override;

  SG& _sg;
  const bool _on_water;
  int _selected;
  std::vector<engine::Button*> _tabs;
};

class SgField final : public engine::TextField {
 public:
  explicit SgField(SG& sg, std::string_view placeholder = {}, std::string field_name = "SgField");

 private:
  void draw(engine::Canvas& canvas) override;

  SG& _sg;
};

class SgSlider final : public engine::Slider {
 public:
  SgSlider(SG& sg, double least, double most, double step, double value, std::string slider_name = "SgSlider");

 private:
  void draw(engine::Canvas& canvas) override;

  SG& _sg;
  const double _bead;  // px
};

// On or off: down(), toggled.
class SgToggle final : public engine::Button {
 public:
  explicit SgToggle(SG& sg, bool on = false, std::string toggle_name = "SgSwitch");

 private:
  void draw(engine::Canvas& canvas) override;

  SG& _sg;
};

// Shows a part of what is put into its area, with a thin thumb beside it.
class SgScroll final : public engine::Panel {
 public:
  struct Look {
    engine::Box::Along along = engine::Box::Along::COLUMN;
    bool fades = false;        // at an end where there is more, into the glass of the card that it lies on
    engine::Sides bleed = {};  // pt, so far beyond its edges things are drawn
  };
  SgScroll(SG& sg, const Look& look, std::string scroll_name = "SgScroll");

  engine::ScrollArea& area() const { return *_area; }
  int fading() const;  // ends

 private:
  void draw_over(engine::Canvas& canvas) const;

  SG& _sg;
  const Look _look;
  engine::ScrollArea* _area;
};

}  // namespace kav
