// Which battle to sail into.
#pragma once

#include "game/menus/show/menu_screen.h"
#include "game/rules/kav_config.h"

namespace kav {

class ModeScreen final : public MenuScreen {
 public:
  using MenuScreen::MenuScreen;

  void build(engine::Control& root) override;
  bool guarded() const override { return true; }

 private:
  engine::Control& add_card(engine::Control& row, Mode mode);
};

// A match at a glance: its name, a ship, and how many sail. More may go beside them, or beside its time.
struct ModeFace {
  engine::Row &ships, &chips;
};
ModeFace add_mode_face(SG& sg, engine::Control& column, const ModeRow& mode, std::string_view ship, double ship_pt);

int mode_minutes(const ModeRow& mode);  // 0: nobody knows
std::string mode_storm_words(const ModeRow& mode);

}  // namespace kav
