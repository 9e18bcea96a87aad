// What the title tells a captain of himself, on large buttons that lead to his friends, his profile and the boards.
#pragma once

#include "game/menus/show/cabin.h"

namespace kav {

// Of all that stands at the title's right edge.
inline double title_column_pt(const SG& sg) { return sg.fd(204.0, 250.0); }

class TitlePlates final : public engine::Panel {
 public:
  explicit TitlePlates(Cabin& cabin);  // fills the title's page

  void refresh();
  std::vector<Group> rising();

 private:
  void fill_friends();
  void fill_profile();
  void fill_board(const Standing& standing);

  Cabin& _cabin;
  SG& _sg = _cabin.menus.sg;
  SgCardButton *_friends, *_profile, *_board;
};

std::string friends_word(const AccountState& account);  // "4 new", "2 online"; "" when there is nothing to tell

}  // namespace kav
