// A captain's friends, whoever wants to be one, and his party: where somebody to sail with is found.
#pragma once

#include "game/menus/show/party_invites.h"
#include "game/ui_kits/show/sg_chips.h"

namespace kav {

// What can be done with a captain on his line of the list.
enum class FriendDeed { JOIN, REFUSE, ACCEPT, DECLINE, CANCEL, INVITE, INVITED, KICK, UNBLOCK };

// The list, as it is to be shown.
struct FriendSection {
  struct Line {
    std::string name;
    std::string_view glyph, words = {};  // what he does
    bool stands_out = false;
    std::vector<FriendDeed> deeds = {};
    bool rests = false;  // the service hasn't answered yet
    bool operator==(const Line&) const = default;
  };
  std::string_view title;
  std::vector<Line> lines;
  bool operator==(const FriendSection&) const = default;
};

class FriendsScreen final : public MenuScreen {
 public:
  FriendsScreen(MenuLayer& menus, Cabin& cabin, NextVoyage& voyage, PartyInvites& invites)
      : MenuScreen(menus), _cabin(cabin), _voyage(voyage), _invites(invites) {}

  void build(engine::Control& root) override;
  void fill() override;
  void refresh() override;
  void close() override;
  void frame(double dt) override;
  bool input(const engine::InputEvent& event) override;
  bool needs_account() const override { return true; }
  std::optional<Still> still() const override;
  std::string_view first_focus() const override;

 private:
  void build_bar(engine::Control& page);
  void hold(const std::string& control);
  void add(const std::string& who);  // a name, or a code
  std::vector<FriendSection> sections() const;
  FriendSection::Line line_of(const Friend& one) const;
  void show_list();
  void add_line(engine::Control& grid, const FriendSection::Line& line);
  void act(FriendDeed deed, const std::string& name);
  void ask_about(const std::string& name);
  void show_party();
  void build_party();
  void add_members(engine::Control& box, const Party& party);

  Cabin& _cabin;
  NextVoyage& _voyage;
  PartyInvites& _invites;

  SgField* _field = nullptr;
  SgButton* _add = nullptr;
  SgChip* _code = nullptr;
  engine::Control* _dim = nullptr;
  NoServiceCard* _no_service = nullptr;
  SgScroll* _scroll = nullptr;
  engine::Column* _list = nullptr;
  std::vector<FriendSection> _shown;
  std::string _first;  // the first captain's button
  std::string _asked;  // with whom the player did something last
  std::string _query;  // in the field

  // What the party's card tells.
  struct PartyShown {
    std::optional<Party> party;
    Mode mode;
    NextVoyage::Start start;
    bool may_act, may_choose;
    bool operator==(const PartyShown&) const = default;
  };
  std::optional<PartyShown> _party_shown;
  SgCard* _party = nullptr;

  // A tap isn't meant for what has only just come to lie there.
  std::map<std::string, engine::Vec2> _places;  // of the list's cards
  bool _is_new = false;                         // the list, and not yet laid out
  std::set<std::string> _moved;
  double _moved_s = 0.0;       // for so long they take no taps
  SgButton* _start = nullptr;  // none without a party
};

}  // namespace kav
