// The surfaces on which the menus put things.
#pragma once

#include "engine/show/ui/containers.h"
#include "game/ui_kits/show/sg_chrome.h"
#include "game/ui_kits/show/sg_text.h"

namespace kav {

struct CardLook {
  int level = 0;          // wears the colours of this level; SG::WIN_LEVEL for a victory
  bool selected = false;  // cream
  bool quiet = false;     // dimmed; may still be pressed
  bool halo = false;      // hovering shows a ring and leaves the rope as it is
  std::optional<engine::Color> tint, glow;
  std::optional<engine::Color> light;  // in place of the glass's own sheen, and farther down
  bool sheen = true;
  engine::Color rope = SG::ROPE_HEMP;
  double weight = 1.0;  // of the rope; corners get smaller with it
  bool roped = true;    // false: only while it is selected or hovered
  bool shadow = true;
  bool popup = false;                             // lies above the others
  bool cell = false;                              // nothing but a light ground while it is selected or hovered
  std::optional<double> radius;                   // pt
  engine::Sides pad = engine::Sides::all(14.0f);  // pt
  engine::Vec2 size{0.0f};                        // pt, at least

  static const engine::Color DANGER_LIGHT, FOAM_LIGHT;
};

// What a plain card and one that can be pressed share. What belongs on a card goes into its body, within the padding;
// marks on its corners and edges are added to the card itself.
template <class Base>
class SgCardOf : public Base {
 public:
  explicit SgCardOf(SG& sg, const CardLook& look = {}, std::string card_name = "SgCard");

  engine::Panel& body() { return *_body; }
  const CardLook& look() const { return _look; }
  void set_look(const CardLook& look);  // padding and size stay
  void set_selected(bool on);
  void set_quiet(bool on);

 protected:
  engine::Vec2 content_size() const override;
  void draw(engine::Canvas& canvas) override;

  SG& _sg;

 private:
  CardLook _look;
  engine::Panel* _body;
};
using SgCard = SgCardOf<engine::Control>;
using SgCardButton = SgCardOf<engine::Button>;

// The card of a dialog, in the middle of its parent. With a picture beside its head, as a porthole.
class SgPopup final : public SgCard {
 public:
  explicit SgPopup(SG& sg, double width_pt = 0.0, std::unique_ptr<engine::Control> porthole = nullptr,
                   std::string popup_name = "SgPopup");

  engine::Box& head() { return *_head; }
  engine::Box& column() { return *_column; }

 private:
  engine::Box *_head, *_column;
};

// A dark hollow in a card.
class SgWell final : public engine::Panel {
 public:
  explicit SgWell(SG& sg, double height_pt = 0.0, const engine::Sides& pad_pt = {10.0f, 0.0f, 10.0f, 0.0f},
                  std::optional<double> radius_pt = {}, std::string well_name = "SgWell");
};

// A text that can be read on the open water. Longer ones than `most_pt` take more lines, or end in an ellipsis.
class SgPill final : public engine::Panel {
 public:
  SgPill(SG& sg, std::string_view text, TextRole role = TextRole::SMALL, const engine::Color& color = SG::CREAM,
         double most_pt = 0.0, int lines = 1, std::string pill_name = "SgPill");

  void set_text(std::string_view text);
  SgLabel& label() { return *_label; }

 private:
  SG& _sg;
  SgLabel* _label;
  double _most;
  int _lines;
};

// A thin line across its column, or down its row.
class SgHairline final : public engine::Control {
 public:
  explicit SgHairline(SG& sg, bool upright = false);

 protected:
  void draw(engine::Canvas& canvas) override;
};

}  // namespace kav
