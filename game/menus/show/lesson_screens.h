// What the menus have to say about the lessons: they offer them to a newcomer, and ask where to go after the last.
#pragma once

#include "game/menus/show/menu_screen.h"

namespace kav {

// Once for each file of progress, whatever he answers.
class OfferScreen final : public MenuScreen {
 public:
  OfferScreen(MenuLayer& menus, std::string progress_path) : MenuScreen(menus), _path(std::move(progress_path)) {}

  bool is_due() const;
  void build(engine::Control& root) override;
  void fill() override;
  void close() override;
  bool is_popup() const override { return true; }

 private:
  const std::string _path;
  bool _is_taken = false;
};

class ReadyScreen final : public MenuScreen {
 public:
  using MenuScreen::MenuScreen;

  void build(engine::Control& root) override;
  void fill() override;
  bool is_popup() const override { return true; }

 private:
  engine::Control* _card = nullptr;
};

}  // namespace kav
