// The lines of a ranking.
#pragma once

#include "game/ui_kits/show/sg_cards.h"
#include "game/ui_kits/show/sg_marks.h"

namespace kav {

struct RowWidths {  // pt
  double place = 24.0, mark = 28.0, column = 40.0, value = 62.0;
};

struct RowLook {
  bool head = false;    // the heading
  bool cream = false;   // the captain's own
  double height = 0.0;  // pt; 0: 30, or 22 of a heading
  RowWidths widths = {};
  bool marks = true;  // has a column for moves
  std::string_view place = {}, name = {}, value = {};
  std::vector<std::string_view> columns = {};
  int moved = 0;
  bool friendly = false;  // a friend's
};

// What a row says can be changed through its parts.
struct RowParts {
  SgLabel *place, *name, *value;
  SgMoveMark* mark;
  std::vector<SgLabel*> columns;
};

class SgListRow final : public engine::Panel {
 public:
  SgListRow(SG& sg, const RowLook& look, std::string row_name = "SgRow");
  const RowParts& parts() const { return _parts; }

 private:
  RowParts _parts;
};

struct PinnedLook {
  double height = 46.0;
  RowWidths widths = {.place = 34.0, .mark = 26.0};
  bool stacked = false;  // the mark below the place
  std::string_view place = {}, name = {}, value = {};
  std::vector<std::string_view> columns = {};
  int moved = 0;
  std::string_view tag = "YOU";
  std::string_view line = {};  // what is missing to the next goal
  bool goal = true;            // a target before the line
  double middle = 0.0;         // pt for name and line, which are cut to it; 0: as long as they are
};

// The captain's own line below the list.
class SgPinnedRow final : public SgCard {
 public:
  SgPinnedRow(SG& sg, const PinnedLook& look, std::string row_name = "SgPinned");
  const RowParts& parts() const { return _parts; }
  void set_line(std::string_view text);

 private:
  void cut_texts();

  RowParts _parts;
  SgLabel* _line;
  engine::Control *_line_row, *_tag;
  double _middle;
};

}  // namespace kav
