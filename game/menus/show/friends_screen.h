// A captain's friends, whoever wants to be one, and his party: where somebody to sail with is found.
#pragma once

#include "game/menus/show/friend_list.h"
#include "game/menus/show/party_card.h"

namespace kav {

class FriendsScreen final : public MenuScreen {
 public:
  FriendsScreen(MenuLayer& menus, Cabin& cabin, NextVoyage& voyage, PartyInvites& invites)
      : MenuScreen(menus), _cabin(cabin), _voyage(voyage), _invites(invites) {}

  void build(engine::Control& root) override;
  void fill() override;
  void refresh() override;
  void frame(double dt) override;
  bool input(const engine::InputEvent& event) override;
  void close() override { _query.clear(); }
  bool needs_account() const override { return true; }
  std::optional<Still> still() const override;
  std::string_view first_focus() const override;

 private:
  void build_bar(engine::Control& page);
  void add(const std::string& who);  // a name, or a code
  void ask_about(const std::string& name);
  void hold(engine::Control& control);

  Cabin& _cabin;
  NextVoyage& _voyage;
  PartyInvites& _invites;

  std::string _query;  // in the field
  SgField* _field = nullptr;
  SgButton* _add = nullptr;
  SgChip* _code = nullptr;
  engine::Control* _dim = nullptr;
  PartyCard* _party = nullptr;
  SgScroll* _scroll = nullptr;
  FriendList* _list = nullptr;
  NoServiceCard* _no_service = nullptr;

  // A hasty tap isn't meant for what has only just come to lie there.
  std::vector<engine::Handle<>> _held;
  double _held_s = 0.0;
};

}  // namespace kav
