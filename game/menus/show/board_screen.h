// The boards of battle royales: the best captains by wins, ships sunk and rating, and how far the player is from them.
#pragma once

#include "game/menus/show/cabin.h"

namespace kav {

class SgScroll;

class BoardScreen final : public MenuScreen, public engine::Listener {
 public:
  BoardScreen(MenuLayer& menus, Cabin& cabin) : MenuScreen(menus), _cabin(cabin) {}

  void build(engine::Control& root) override;
  void refresh() override;
  void close() override {
    _board = Ranking::WINS;
    _refused = false;
  }
  bool needs_account() const override { return true; }
  std::string_view first_focus() const override;

 private:
  using Captain = Leaderboard::Row;

  void choose(Ranking board);
  void ask();
  const std::optional<Standing>& standing() const;

  void add_tab(engine::Control& rail, Ranking board);
  void fill_tab(Ranking board);
  void fill_podium(const Leaderboard& board);
  void add_first(const Captain& captain, std::int64_t lead);
  void add_next(const Captain& captain);
  void add_name(engine::Control& in, const Captain& captain, double room_pt);
  void fill_list(const Leaderboard& board);
  void fill_own(const Leaderboard& board);

  Cabin& _cabin;
  Ranking _board = Ranking::WINS;
  engine::ByKind<Ranking, bool> _asked;  // and not yet answered
  bool _refused = false;  // and not asked again before the player looks elsewhere, or the link is a new one

  struct Tab {
    SgCardButton* card;
    engine::Control* pointer;
  };
  std::vector<Tab> _tabs;
  engine::Control *_boards = nullptr, *_offline = nullptr, *_advice = nullptr;
  engine::Control *_podium = nullptr, *_head = nullptr, *_rows = nullptr, *_own = nullptr;
  NoServiceCard* _no_service = nullptr;
  SgScroll* _scroll = nullptr;
};

// From the captain's place to the next that is worth a line; "" when there is none.
std::string goal_line(const Leaderboard& board, const Standing& me, Ranking which);

}  // namespace kav
