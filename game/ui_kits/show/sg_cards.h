// The surfaces on which the menus put things.
#pragma once

#include "engine/show/ui/containers.h"
#include "game/ui_kits/show/sg_text.h"

namespace kav {

struct CardLook {
  int level = 0;                            // wears the colours of this level; SG::WIN_LEVEL for a victory
  bool selected = false;                    // cream
  bool quiet = false;                       // dimmed; may still be pressed
  std::optional<engine::Color> light;       // in place of the glass's own sheen, and farther down
  std::optional<engine::Color> tint, glow;  // of the glass, and around the card
  bool sheen = true;
  engine::Color rope = SG::ROPE_HEMP;
  bool roped = true;    // false: only while it is selected or hovered
  double weight = 1.0;  // of the rope; the less, the smaller the corners
  bool halo = false;    // hovering shows a ring and leaves the rope as it is
  bool shadow = true;
  bool popup = false;  // lies above the others
  bool cell = false;   // of a grid: a light ground while selected or hovered, and nothing else
  engine::Sides pad{14.0f, 14.0f, 14.0f, 14.0f};  // pt
  engine::Vec2 size{0.0f};                        // pt, at least
};

// What a plain card and one that can be pressed share. What belongs on it goes into its body, within the padding; marks
// on its corners and edges are added to the card itself.
template <class Base>
class SgCardOf : public Base {
 public:
  static constexpr const char* NAME = std::is_same_v<Base, engine::Button> ? "SgCardButton" : "SgCard";
  explicit SgCardOf(SG& sg, const CardLook& look = {}, std::string card_name = NAME);

  engine::Panel& body() { return *_body; }
  const CardLook& look() const { return _look; }
  void set_look(const CardLook& look);
  void set_quiet(bool on);
  SgGlass glass() const;
  double radius() const;  // pt

 protected:
  void draw(engine::Canvas& canvas) override;

  SG& _sg;

 private:
  CardLook _look;
  engine::Panel* _body;
};
using SgCard = SgCardOf<engine::Panel>;
using SgCardButton = SgCardOf<engine::Button>;

// The light on a card that tells of a loss or of something gained.
extern const engine::Color DANGER_LIGHT, FOAM_LIGHT;

// The card of a dialog, in the middle of its parent. With a porthole, that stands beside its head.
class SgPopup final : public SgCard {
 public:
  explicit SgPopup(SG& sg, std::unique_ptr<engine::Control> porthole = nullptr, double width_pt = 0.0,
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
                  std::string well_name = "SgWell");
};

// A text that can be read on the open water. One that is longer than `most_pt` takes more lines if it may, or ends in
// an ellipsis.
struct PillLook {
  TextRole role = TextRole::SMALL;
  engine::Color color = SG::CREAM;
  double most = 0.0;
  int lines = 1;
};
class SgPill final : public engine::Panel {
 public:
  SgPill(SG& sg, std::string_view text, const PillLook& look = {}, std::string pill_name = "SgPill");
  void set_text(std::string_view text);
  SgLabel& label() { return *_label; }

 private:
  SG& _sg;
  const PillLook _look;
  SgLabel* _label;
};

// A thin line across its column, or down its row.
class SgHairline final : public engine::Control {
 public:
  explicit SgHairline(SG& sg, bool upright = false);

 protected:
  void draw(engine::Canvas& canvas) override;
};

}  // namespace kav
