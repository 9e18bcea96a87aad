// Icons, chips and tags: small things that carry words in a row.
#pragma once

#include "engine/show/ui/containers.h"
#include "game/ui_kits/show/sg_text.h"

namespace kav {

// A picture of the atlas, with its aspect.
class SgSprite : public engine::Picture {
 public:
  SgSprite(SG& sg, std::string_view sprite_name, double width_pt, double height_pt = 0.0,
           const engine::Color& tint = {}, std::string picture_name = "SgSprite");
  void set(std::string_view sprite_name);

 private:
  SG& _sg;
};

// An icon in one colour: "clock" is the atlas's g_clock.
class SgGlyph final : public SgSprite {
 public:
  SgGlyph(SG& sg, std::string_view glyph, double size_pt, const engine::Color& color = SG::LAB);
};

// "● online"
class SgDot final : public engine::Control {
 public:
  explicit SgDot(SG& sg, const engine::Color& color = SG::GOOD, double size_pt = 8.0);
};

// One to four dots for a level, gold for the last.
class SgDots final : public engine::Control {
 public:
  SgDots(SG& sg, int level);
};

// The dots on a plate with the level's edge.
class SgLevelChip final : public engine::Panel {
 public:
  SgLevelChip(SG& sg, int level);
};

struct ChipItem {
  std::string_view glyph = {}, text = {};
  std::optional<TextRole> role = {};
  std::optional<engine::Color> color = {};
};
using ChipItems = std::vector<ChipItem>;

struct ChipLook {
  double height = 0.0;    // pt; 0: 24, or 28 on water
  bool on_water = false;  // lies on the backdrop instead of a card
  bool cream = false;     // stands out
  double most = 0.0;      // pt; a longer chip's first word ends in an ellipsis
  TextRole role = TextRole::WORD;
  std::optional<engine::Color> color = {};
};

// A capsule with icons and words: "55 min". Other things, as a porthole, are added to its row.
class SgChip final : public engine::Control {
 public:
  SgChip(SG& sg, const ChipItems& items, const ChipLook& look = {}, std::string chip_name = "SgChip");

  engine::Box& row() { return *_row; }
  SgLabel& label(int index = 0) { return *_labels[static_cast<std::size_t>(index)]; }
  void set_most(double most_pt);  // 0: as long as it is
  double natural_width() const;   // px

 protected:
  engine::Vec2 content_size() const override;
  void draw(engine::Canvas& canvas) override;

 private:
  SG& _sg;
  ChipLook _look;
  engine::Box* _row;
  std::vector<SgLabel*> _labels;
};

// A chip in the middle of a place to tap on.
class SgChipButton final : public engine::Button {
 public:
  SgChipButton(SG& sg, const ChipItems& items, const ChipLook& look = {}, std::string button_name = "SgChipButton");

  SgChip& chip() { return *_chip; }
  void set_quiet(bool on);

 protected:
  engine::Vec2 content_size() const override;
  void draw(engine::Canvas& canvas) override;

 private:
  SG& _sg;
  SgChip* _chip;
  bool _quiet = false;
};

// Whether the chips fit side by side. If not, each is cut to `most_pt`. Asked again with more room, they are whole.
bool fit_chips(SG& sg, std::span<SgChip* const> chips, double room_pt, double most_pt, double gap_pt = 8.0);

// "RANK #37". Without a "#" the text stands alone.
class SgRankChip final : public engine::Panel {
 public:
  SgRankChip(SG& sg, std::string_view text, bool cream = false);
  void set_text(std::string_view text);

 private:
  SgChip* _chip;
};

enum class TagKind : std::uint8_t { CREAM, PLAIN, WELL, DANGER, FOAM, WIN, LEVEL };
struct TagPart {
  std::string_view text;
  TextRole role = TextRole::TAG;
};
struct TagLook {
  TagKind kind = TagKind::CREAM;
  int level = 0;                   // for TagKind::LEVEL
  bool big = false;                // as a title
  TextRole role = TextRole::HEAD;  // of a big one
  std::optional<double> turn;      // degrees; a big one is tilted unless told otherwise
};

// "NEW", "YOU", "+6 LEAD"
class SgTag final : public engine::Control {
 public:
  SgTag(SG& sg, std::string_view text, const TagLook& look = {});
  SgTag(SG& sg, const std::vector<TagPart>& parts, const TagLook& look = {});
  SgLabel& label(int index = 0);

 protected:
  engine::Vec2 content_size() const override;
};

}  // namespace kav
