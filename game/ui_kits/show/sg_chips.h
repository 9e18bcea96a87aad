// Icons, chips and tags: small things that carry words in a row.
#pragma once

#include "game/ui_kits/show/sg_text.h"

namespace kav {

// A picture of the atlas, as fine as the screen shows it. The glyphs, whose names begin with "g_", take the tint.
class SgSprite : public engine::Control {
 public:
  SgSprite(SG& sg, std::string_view sprite, double size_pt, const engine::Color& tint = {},
           std::string control_name = "SgSprite");
  void set(std::string_view sprite, const engine::Color& tint = {});

 private:
  void draw(engine::Canvas& canvas) override;

  SG& _sg;
  std::string _sprite;
  engine::Color _tint;
};

// An icon in one colour: "clock".
class SgGlyph final : public SgSprite {
 public:
  SgGlyph(SG& sg, std::string_view glyph, double size_pt, const engine::Color& color = SG::LAB);
};

class SgDot final : public engine::Control {
 public:
  explicit SgDot(SG& sg, const engine::Color& color = SG::GOOD, double size_pt = 8.0);
};

// One to four dots for a level, golden ones for the last.
class SgDots final : public engine::Control {
 public:
  SgDots(SG& sg, int level);
};

// The dots on a plate with the level's edge.
class SgLevelChip final : public engine::Panel {
 public:
  SgLevelChip(SG& sg, int level);
};

// --- chips -----------------------------------------------------------------------------------------------------------

struct ChipItem {
  std::string_view glyph = {}, text = {};
  std::optional<TextRole> role = {};
  std::optional<engine::Color> color = {};
};
using ChipItems = std::vector<ChipItem>;

struct ChipLook {
  double height = 0.0;       // pt; 0: 24, or 28 on water
  bool on_water = false;     // lies on the backdrop instead of a card
  bool cream = false;        // stands out
  double most = 0.0;         // pt; the first word of a longer one ends in an ellipsis
  bool for_captain = false;  // has room for a porthole; high chips that can be pressed are
  TextRole role = TextRole::WORD;
  std::optional<engine::Color> color = {};
};

// A capsule with icons and words: "55 min".
class SgChip : public engine::Panel {
 public:
  SgChip(SG& sg, const ChipItems& items, const ChipLook& look = {}, std::string chip_name = "SgChip");

  // Puts something before the words: a porthole, a dot.
  template <class T>
  T& lead(std::unique_ptr<T> control) {
    T& added = *control;
    add_lead(std::move(control));
    return added;
  }
  engine::Box& row() { return *_row; }
  SgLabel& label(int index = 0) { return *_labels[static_cast<std::size_t>(index)]; }
  void set_most(double pt);  // 0: as long as it is
  double height() const;     // pt

 private:
  void add_lead(std::unique_ptr<engine::Control> control);
  void draw(engine::Canvas& canvas) override;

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

 private:
  void draw(engine::Canvas& canvas) override;

  SG& _sg;
  SgChip* _chip;
  bool _quiet = false;
};

// Whether the chips fit side by side. If not, each is cut to `most_pt`; asked again with more room, they are whole.
bool fit_chips(SG& sg, std::span<SgChip* const> chips, double room_pt, double most_pt, double gap_pt = 8.0);

// "RANK #37"; anything but a place stands without the word.
class SgRankChip final : public SgChip {
 public:
  SgRankChip(SG& sg, std::string_view text, bool cream = false);
  void set_text(std::string_view text);
};

// --- tags ------------------------------------------------------------------------------------------------------------

enum class TagKind : std::uint8_t { CREAM, PLAIN, WELL, DANGER, FOAM, LEVEL };
struct TagPart {
  std::string_view text;
  TextRole role = TextRole::TAG;
};
struct TagLook {
  TagKind kind = TagKind::CREAM;
  int level = SG::WIN_LEVEL;        // for TagKind::LEVEL
  bool big = false;                 // as a title, and tilted
  std::optional<double> turn = {};  // degrees
};

// "NEW", "YOU", "+6 LEAD"
class SgTag final : public engine::Panel {
 public:
  SgTag(SG& sg, const std::vector<TagPart>& parts, const TagLook& look = {});
  SgTag(SG& sg, std::string_view text, const TagLook& look = {});  // a big one in TextRole::HEAD
  SgLabel& label(int index = 0) { return *_labels[static_cast<std::size_t>(index)]; }

 private:
  std::vector<SgLabel*> _labels;
};

}  // namespace kav
