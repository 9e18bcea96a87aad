// What a player presses, drags and writes in. None is smaller than 48 pt.
#pragma once

#include "engine/show/ui/containers.h"
#include "game/ui_kits/show/sg_cards.h"

namespace kav {

enum class ButtonKind : std::uint8_t { PRIMARY, DARK, SECONDARY, GHOST, DANGER, FOAM, ROW, BACK };

struct ButtonLook {
  ButtonKind kind = ButtonKind::SECONDARY;
  bool xl = false;
  std::string_view icon;  // a glyph before the text
  // In place of what the kind says:
  std::optional<TextRole> role;
  std::optional<double> height, pad;  // pt
  std::optional<bool> on_water;       // lies on the backdrop instead of a card
  double width = 0.0;                 // pt, at least
};

class SgButton : public engine::Button {
 public:
  explicit SgButton(SG& sg, std::string_view text, const ButtonLook& look = {}, std::string button_name = "SgButton");

  void set_look(const ButtonLook& look);
  void set_quiet(bool on);  // dimmed; may still be pressed
  bool quiet() const { return _quiet; }
  engine::Control& glow();  // behind a primary button; for breathe()

 protected:
  engine::Vec2 content_size() const override;
  void draw(engine::Canvas& canvas) override;

 private:
  SG& _sg;
  ButtonLook _look;
  bool _quiet = false;
  double _press = 0.0;  // 0 up, 1 down
};

// One of several, as a pill in a capsule.
class SgTabs final : public engine::Control {
 public:
  struct Tab {
    std::string text;
    std::string icon = {};  // a glyph
  };
  SgTabs(SG& sg, std::vector<Tab> tabs, int selected = 0, bool small = false, bool on_water = false,
         std::string tabs_name = "SgTabs");

  int selected() const { return _selected; }
  void select(int index);  // without a signal
  engine::Button& tab(int index);
  engine::Signal<int> chosen;  // by the player

 protected:
  engine::Vec2 content_size() const override;
  void draw(engine::Canvas& canvas) override;

 private:
  SG& _sg;
  int _selected;
  bool _on_water;
  std::vector<engine::Button*> _tabs;
};

class SgField final : public engine::TextField {
 public:
  explicit SgField(SG& sg, std::string_view placeholder = {}, std::string field_name = "SgField");

 protected:
  void draw(engine::Canvas& canvas) override;

 private:
  SG& _sg;
};

class SgSlider final : public engine::Slider {
 public:
  SgSlider(SG& sg, double least, double most, double step, double value, std::string slider_name = "SgSlider");

 protected:
  engine::Vec2 content_size() const override;
  void draw(engine::Canvas& canvas) override;

 private:
  SG& _sg;
};

// On or off: engine::Button::toggled, down().
class SgToggle final : public engine::Button {
 public:
  explicit SgToggle(SG& sg, bool on = false, std::string toggle_name = "SgSwitch");

 protected:
  engine::Vec2 content_size() const override;
  void draw(engine::Canvas& canvas) override;

 private:
  SG& _sg;
};

// Shows a part of what is longer than it, with a thin thumb. With `fades` its card's glass covers the ends at which
// there is more.
class SgScroll final : public engine::Control {
 public:
  explicit SgScroll(SG& sg, engine::Box::Along along = engine::Box::Along::COLUMN, bool fades = false,
                    const engine::Sides& bleed_pt = {}, std::string scroll_name = "SgScroll");

  engine::Panel& body() { return *_body; }
  engine::ScrollArea& area() { return *_area; }
  int fades() const;  // ends at which there is more

 private:
  SG& _sg;
  engine::ScrollArea* _area;
  engine::Panel* _body;
  bool _fades;
};

}  // namespace kav
