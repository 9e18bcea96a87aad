// How the match went for the player, over what is left of it.
#pragma once

#include "game/match/personal_card.h"
#include "game/match/results_table.h"
#include "game/menus/show/menu_screen.h"

namespace kav {

struct Results {
  PersonalCard card;
  std::vector<ResultsRow> table;  // empty until somebody has won
  int my_id = -1;
};

class ResultsScreen final : public MenuScreen {
 public:
  using MenuScreen::MenuScreen;

  void set(Results results);  // of a match that has just ended for the player
  void build(engine::Control& root) override;
  void fill() override;
  std::optional<Still> still() const override { return {}; }

 private:
  void add_place(engine::Control& slot);
  void add_killer(engine::Control& column);
  void add_winner(engine::Control& slot);
  void add_captains(engine::Control& column);
  void add_captain(engine::Control& column, const ResultsRow& row);

  Results _results;
  engine::Control* _columns = nullptr;
  engine::Control* _number = nullptr;  // the player's place
  bool _revealed = false;
};

// The first three, and the player's own when he is none of them.
std::vector<const ResultsRow*> top_captains(const Results& results);

}  // namespace kav
