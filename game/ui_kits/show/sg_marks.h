// Marks that tell a status at a glance.
#pragma once

#include "game/ui_kits/show/sg_chips.h"

namespace kav {

struct PortholeLook {
  std::string_view text = {};   // a captain's name, of which the initial shows
  bool medal = false;           // the text is a place, and shown whole
  std::string_view image = {};  // a sprite in place of the text
  int level = 0;                // of a ship: ring, glow and plate
  bool cream = false, win = false, glow = false;
};

// A round window with who or what something is about.
class SgPorthole final : public engine::Control {
 public:
  SgPorthole(SG& sg, double size_pt, const PortholeLook& look = {}, std::string porthole_name = "SgPorthole");

  void set_text(std::string_view text);
  engine::Control& glow() { return _glow ? *_glow : *this; }  // for breathe()

 private:
  void draw(engine::Canvas& canvas) override;

  engine::Color _ring;
  const bool _medal;
  SgLabel* _label = nullptr;
  engine::Control* _glow = nullptr;
};

enum class BadgeState : std::uint8_t { OFF, PROGRESS, ON };
struct BadgeLook {
  int tier = 1;
  BadgeState state = BadgeState::OFF;
  std::string emblem = {};
  double progress = 0.5;
  bool is_new = false;
};

// An achievement: its emblem in the frame of its tier, or a silhouette while it is locked.
class SgBadge final : public engine::Control {
 public:
  SgBadge(SG& sg, double size_pt, const BadgeLook& look, std::string badge_name = "SgBadge");

  void set_look(const BadgeLook& look);
  engine::Control& tag() { return *_tag; }  // "NEW"

 private:
  void draw(engine::Canvas& canvas) override;

  SG& _sg;
  const double _size;  // pt
  BadgeLook _look;
  SgTag* _tag;
};

// A thin bar.
class SgMeter final : public engine::Control {
 public:
  explicit SgMeter(SG& sg, double value = 0.0, const engine::Color& color = SG::FOAM,
                   std::string meter_name = "SgMeter");
  void set_value(double value);  // 0 to 1
  double value() const { return _value; }

 private:
  void draw(engine::Canvas& canvas) override;

  SG& _sg;
  double _value;
  const engine::Color _color;
};

// Ships sunk against times sunk.
class SgKdBar final : public engine::Control {
 public:
  SgKdBar(SG& sg, double sunk, double lost);

 private:
  void draw(engine::Canvas& canvas) override;

  SG& _sg;
  const double _sunk, _lost;
};

// An arrow, and by how many places a captain rose or fell. Nothing for 0.
class SgMoveMark final : public engine::Box {
 public:
  explicit SgMoveMark(SG& sg, int places = 0);
  void set(int places);
  int places() const { return _places; }

 private:
  int _places = 0;
  SgSprite* _arrow;
  SgLabel* _number;
};

// --- for the edges of a card, to which they are added ---------------------------------------------------------------

// Chosen: on the upper right corner.
class SgTick final : public engine::Control {
 public:
  explicit SgTick(SG& sg);
};

// Towards what belongs to the card: in the middle of its right or left edge.
class SgPointer final : public engine::Control {
 public:
  explicit SgPointer(SG& sg, bool left = false);
};

// Where one more could stand: a dashed place with a plus, round or as wide as a chip.
class SgAddSlot final : public engine::Control {
 public:
  explicit SgAddSlot(SG& sg, bool round = false);
};

}  // namespace kav
