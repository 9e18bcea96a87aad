// The captain's party on a card: its code, who belongs to it, what it sails into and the button with which it does; or
// how one comes to a party.
#pragma once

#include "game/menus/show/party_line.h"

namespace kav {

class PartyCard final : public SgCard {
 public:
  static constexpr double WIDTH = 270.0;  // pt, on a desktop; a phone has it below its list

  PartyCard(Cabin& cabin, NextVoyage& voyage);

  void refresh();
  bool may_start() const { return shown() && _told->party && _told->start.is_ready; }

  engine::Signal<const std::string&> chosen;  // another captain
  engine::Signal<> turned;                    // what lay there before is something else

 private:
  void add_party();
  void add_members(engine::Control& box);

  Cabin& _cabin;
  NextVoyage& _voyage;
  struct Told {
    std::optional<Party> party;
    Mode mode;
    NextVoyage::Start start;
    bool may_act, may_choose;
    bool operator==(const Told&) const = default;
  };
  std::optional<Told> _told;
};

}  // namespace kav
