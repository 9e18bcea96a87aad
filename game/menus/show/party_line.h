// Those who sail together, as PLAY ONLINE and the party's card show them.
#pragma once

#include "game/menus/show/next_voyage.h"
#include "game/ui_kits/show/sg_chips.h"

namespace kav {

// A captain of a party, and why he can't sail if he can't. Whoever leads stands out.
SgChipButton& add_party_chip(SG& sg, engine::Control& row, const Party& party, const Party::Member& member);

void show_start(SgButton& button, const NextVoyage::Start& start);

// In one line who sails with the captain, or that he could ask somebody. It leads to his friends.
class PartyLine final : public engine::Panel {
 public:
  PartyLine(Cabin& cabin, const NextVoyage& voyage);

  void refresh();
  engine::Signal<> guest_pressed;  // nobody keeps what this captain wins

 private:
  enum class Kind { GUEST, ALONE, PARTY };
  struct Shown {
    Kind kind;
    std::string name;
    std::optional<Party> party;
    bool is_current;   // not only remembered while the link to the service is made anew
    std::string news;  // what somebody wants of him; ""
    bool operator==(const Shown&) const = default;
  };
  void add_guest();
  void add_captain(const Shown& shown);
  void add_party(const Shown& shown);

  Cabin& _cabin;
  const NextVoyage& _voyage;
  std::optional<Shown> _shown;
};

}  // namespace kav
