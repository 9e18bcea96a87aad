// How the match went for the player, over what is left of it.
#pragma once

#include "game/match/personal_card.h"
#include "game/match/results_table.h"
#include "game/menus/show/badges.h"
#include "game/menus/show/match_gains.h"
#include "game/menus/show/menu_screen.h"

namespace kav {

struct MatchResults {
  PersonalCard card;
  std::vector<ResultsRow> table;  // empty until somebody has won
  int my_id = -1;
  std::optional<MatchGains> gains;  // none: there is no account, or it hasn't answered yet
  std::vector<std::string> party;   // the others' names
};

class ResultsScreen final : public MenuScreen {
 public:
  using MenuScreen::MenuScreen;

  void set(MatchResults results);  // of a match that has just ended for the player
  void build(engine::Control& root) override;
  void fill() override;
  std::optional<Still> still() const override { return {}; }

 private:
  void add_place(engine::Control& slot);
  void add_killer(engine::Control& column);
  void add_winner(engine::Control& column);
  void add_career(engine::Control& column, const MatchGains& gains);
  void add_gain(engine::Control& column, const GainRow& gain);
  void add_badge(engine::Control& column, const std::vector<BadgeWords>& unlocked);
  void add_captains(engine::Control& column);
  void add_captain(engine::Control& column, const ResultsRow& row, bool on_top);
  void reveal();

  MatchResults _results;
  engine::Control* _columns = nullptr;
  engine::Control* _number = nullptr;  // the player's place
  struct ShownGain {
    engine::Control* row;
    SgLabel* number;  // none: it doesn't count up
    std::int64_t gain;
  };
  std::vector<ShownGain> _gains;
  engine::Control *_badge = nullptr, *_badge_tag = nullptr;
  bool _revealed = false;
};

// The first three, the player's own when he is none of them, and up to so many of his party.
std::vector<const ResultsRow*> top_captains(const MatchResults& results, std::size_t party = 0);

}  // namespace kav
