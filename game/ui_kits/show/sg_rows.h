// The lines of a ranking.
#pragma once

#include "game/ui_kits/show/sg_cards.h"
#include "game/ui_kits/show/sg_marks.h"

namespace kav {

struct RowWidths {  // pt
  double place = 24.0, move = 28.0, column = 40.0, value = 62.0;
};

// What a line says.
struct RowTexts {
  std::string_view place = {}, name = {};
  std::vector<std::string_view> columns = {};
  std::string_view value = {};
  int moved = 0;  // places up
};

class SgListRow final : public engine::Panel {
 public:
  struct Look {
    bool head = false;      // the heading
    bool cream = false;     // the captain's own
    bool friendly = false;  // a friend's
    bool moves = true;      // has a column for them
    double height = 0.0;    // pt; 0: 30, or 22 of a heading
    RowWidths widths = {};
  };
  SgListRow(SG& sg, const RowTexts& texts, const Look& look, std::string row_name = "SgRow");
};

// The captain's own line below the list, with how far it is to the next goal.
class SgPinnedRow final : public SgCard {
 public:
  struct Look {
    double height = 46.0;
    RowWidths widths{.place = 34.0, .move = 26.0};
    bool stacked = false;          // the move below the place
    std::string_view tag = "You";  // where there is room beside the whole name
    bool goal = true;              // a target before the line
  };
  SgPinnedRow(SG& sg, const RowTexts& texts, std::string_view line, const Look& look,
              std::string row_name = "SgPinned");
};

}  // namespace kav
