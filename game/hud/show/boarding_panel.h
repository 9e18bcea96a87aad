// The player's deck battle: who fights, who is winning, and how it ended.
#pragma once

#include "game/hud/show/bars.h"
#include "game/hud/show/token.h"
#include "game/hud/show/top_panel.h"

namespace kav {

double side_attack(const BattleFighters& fighters);  // of those alive

class BoardingPanel final : public TopPanel, public engine::Listener {
 public:
  explicit BoardingPanel(const HudBase& base);
  void listen(MatchEvents& events);
  bool has_news(const HudFrame& frame) override;
  void animate(const HudFrame& frame) override;

 private:
  struct Crew {
    engine::Column* column;
    std::array<engine::Row*, 2> rows;
    std::array<Token*, 8> tokens;
    engine::Label* more;  // how many others there are
  };
  Crew add_crew(engine::Row& row);
  void on_finished(Ship& winner, Ship& loser);
  void show_battle(const Battle& battle);
  void show_crew(const Crew& crew, const BattleFighters& fighters);
  void show_verdict(std::string_view verdict, const engine::Color& color, std::string_view why);

  engine::Label *_round, *_enemy, *_verdict, *_why;
  StrengthBar* _strength;
  Crew _ours, _theirs;
  double _over_s = engine::INF;  // since the last battle ended
};

}  // namespace kav
