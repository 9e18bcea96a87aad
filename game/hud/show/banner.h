// A ribbon across the top for the great moments: a ship sunk, a level reached, the storm on its way.
#pragma once

#include "game/hud/show/top_panel.h"

namespace kav {

class Banner final : public TopPanel, public engine::Listener {
 public:
  explicit Banner(const HudBase& base);
  void listen(MatchEvents& events);

  // At its next chance; the newest counts.
  void show(std::string_view title, std::string_view sub, Ribbon tone, double seconds = 2.75);
  // At once, in place of whatever is shown.
  void interrupt(std::string_view title, std::string_view sub, Ribbon tone, double seconds);
  bool interrupts() const { return _interrupts && busy(); }
  bool has_news(const HudFrame& frame) override;
  void animate(const HudFrame& frame) override { _age += frame.dt; }

 private:
  void on_eliminated(const Elimination& news);
  void on_leveled_up(Ship& ship, int level);
  void on_phase_changed(const Storm& storm);
  void on_closing(bool begins);
  void on_won(Ship& winner);
  bool busy() const;

  engine::Panel* _ribbon;
  engine::Label* _title;
  engine::Panel* _sub_pill;
  engine::Label* _sub;
  Ribbon _tone = Ribbon::RED;
  double _seconds = 0.0;  // that it stays
  bool _seen = false;     // else it waits for its place
  bool _interrupts = false;
  bool _is_last = false;             // nothing later takes its place
  double _age = engine::INF;         // seconds, since it was seen or since it waits
  double _legend_at = -engine::INF;  // match seconds: the last time that it told of a rival's rise
};

}  // namespace kav
