// Marks that tell a status at a glance.
#pragma once

#include "game/ui_kits/show/sg_chips.h"

namespace kav {

struct PortholeLook {
  std::string_view text = {};   // a captain's name, of which the initial shows
  std::string_view image = {};  // a sprite or glyph of the atlas in place of the text
  bool medal = false;           // the text is a place, shown whole
  int level = 0;                // ring, glow and plate of a ship's level
  bool cream = false, win = false, glow = false;
};

// A round window with who or what it is about.
class SgPorthole final : public engine::Control {
 public:
  SgPorthole(SG& sg, double size_pt, const PortholeLook& look = {}, std::string porthole_name = "SgPorthole");
  engine::Control& glow();  // for breathe()
  void set_text(std::string_view text);

 protected:
  void draw(engine::Canvas& canvas) override;

 private:
  SG& _sg;
  std::string _text, _image;
  PortholeLook _look;
};

enum class BadgeState : std::uint8_t { OFF, PROGRESS, ON };
struct BadgeLook {
  int tier = 1;
  BadgeState state = BadgeState::OFF;
  std::string_view emblem = {};
  double progress = 0.5;
  bool is_new = false;
};

// An achievement: the frame of its tier and its emblem, or a silhouette while it is locked.
class SgBadge final : public engine::Control {
 public:
  SgBadge(SG& sg, double size_pt, const BadgeLook& look, std::string badge_name = "SgBadge");
  void set_look(const BadgeLook& look);
  engine::Control* tag() { return _tag; }  // "NEW"

 protected:
  void draw(engine::Canvas& canvas) override;

 private:
  SG& _sg;
  BadgeLook _look;
  std::string _emblem;
  engine::Control* _tag = nullptr;
};

// A thin bar, 0 to 1.
class SgMeter final : public engine::Control {
 public:
  explicit SgMeter(SG& sg, double value, const engine::Color& color = SG::FOAM, std::string meter_name = "SgMeter");
  void set_value(double value);
  double value() const { return _value; }

 protected:
  void draw(engine::Canvas& canvas) override;

 private:
  SG& _sg;
  double _value;
  engine::Color _color;
};

// Ships sunk against times sunk.
class SgKdBar final : public engine::Control {
 public:
  SgKdBar(SG& sg, double sunk, double lost);
  void set(double sunk, double lost);

 protected:
  void draw(engine::Canvas& canvas) override;

 private:
  SG& _sg;
  double _sunk, _lost;
};

// An arrow and by how many places a captain rose or fell; 0 shows nothing.
class SgMoveMark final : public engine::Box {
 public:
  SgMoveMark(SG& sg, int places);
  void set(int places);
  int places() const { return _places; }
  static double width_pt(SG& sg, int places);

 private:
  SG& _sg;
  int _places = 0;
};

// On the upper right corner of the card that it is added to: this one is chosen.
class SgTick final : public engine::Control {
 public:
  explicit SgTick(SG& sg);
};

// On the edge of the card that it is added to, towards what belongs to it.
class SgPointer final : public engine::Control {
 public:
  explicit SgPointer(SG& sg, bool left = false);
};

// Where one more could stand.
class SgAddSlot final : public engine::Control {
 public:
  explicit SgAddSlot(SG& sg, bool round = false);
};

}  // namespace kav
