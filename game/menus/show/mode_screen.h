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

int mode_minutes(const ModeRow& mode);  // 0: nobody knows
std::string mode_storm_words(const ModeRow& mode);

}  // namespace kav
