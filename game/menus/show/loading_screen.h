// Something to read while a match is made, and the count before it begins.
#pragma once

#include <random>

#include "game/menus/show/menu_screen.h"
#include "game/rules/words.h"

namespace kav {

class SgLabel;
class SgMeter;

class LoadingScreen final : public MenuScreen {
 public:
  LoadingScreen(MenuLayer& menus, const engine::Display& display) : MenuScreen(menus), _display(display) {}

  void start(std::string_view title, std::optional<Mode> mode);
  std::string tip() const;                                        // that is shown
  void set_progress(double share, std::string_view status = {});  // no status: the last one stays

  void build(engine::Control& root) override;
  void fill() override;
  void frame(double dt) override;

 private:
  const engine::Display& _display;
  std::string _title;
  std::optional<Mode> _mode;
  double _progress = 0.0;
  std::string _status;
  std::size_t _tip = std::random_device()();  // each time another one
  double _tip_s = 0.0;
  SgLabel *_title_label = nullptr, *_status_label = nullptr, *_tip_label = nullptr;
  SgMeter* _bar = nullptr;
};

class CountdownScreen final : public MenuScreen {
 public:
  using MenuScreen::MenuScreen;

  static constexpr double WHOLE_S = 3.0;
  void start(std::string tip, double seconds_left);  // with something to read on

  void build(engine::Control& root) override;
  void fill() override;
  void frame(double dt) override;
  std::optional<Still> still() const override { return {}; }

 private:
  double _t = 0.0;  // seconds into the count
  int _step = -1;
  engine::Control* _go = nullptr;
  std::string _tip;
  SgLabel *_number = nullptr, *_tip_label = nullptr;
  engine::Control* _tip_card = nullptr;
};

}  // namespace kav
