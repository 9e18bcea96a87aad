// All badges: a grid to choose from, the chosen one beside it, and what is nearly earned.
#pragma once

#include <set>

#include "game/menus/show/badges.h"
#include "game/ui_kits/show/sg_cards.h"

namespace kav {

class BadgesPage final : public engine::Panel {
 public:
  explicit BadgesPage(SG& sg);
  void fill(std::vector<Badge> badges);
  engine::Signal<std::string_view> badge_seen;  // a new one was looked at; it stays marked until the page is left

  const std::string& chosen() const { return _chosen; }  // an id

 private:
  void add_cell(const Badge& badge, const std::shared_ptr<engine::Button::Group>& group);
  void choose(const Badge& badge);
  void show_chosen();
  void show_progress();
  void see();

  SG& _sg;
  engine::Grid* _grid;
  SgCard* _focus;
  engine::Column* _progress;
  std::vector<Badge> _told, _badges;  // in the order of the accounts, and in that of the page
  std::string _chosen;
  bool _picked = false;  // by the player
  std::set<std::string> _seen;
};

int badge_columns(const SG& sg, double width_pt);  // of the grid, in a card so wide

}  // namespace kav
