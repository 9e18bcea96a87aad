// Where every evening begins: the game's name, and the ways on.
#pragma once

#include "game/menus/show/menu_screen.h"

namespace kav {

class TitleScreen final : public MenuScreen {
 public:
  using MenuScreen::MenuScreen;

  void build(engine::Control& root) override;
  std::optional<Still> still() const override { return Still{"ship"}; }
  bool guarded() const override { return true; }
};

}  // namespace kav
