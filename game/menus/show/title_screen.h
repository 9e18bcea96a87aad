// Where every evening begins: the game's name, and the ways on.
#pragma once

#include "game/menus/show/cabin.h"

namespace kav {

class TitleScreen final : public MenuScreen {
 public:
  TitleScreen(MenuLayer& menus, Cabin& cabin) : MenuScreen(menus), _cabin(cabin) {}

  void build(engine::Control& root) override;
  std::optional<Still> still() const override { return Still{"ship"}; }
  bool guarded() const override { return true; }

 private:
  Cabin& _cabin;
};

}  // namespace kav
