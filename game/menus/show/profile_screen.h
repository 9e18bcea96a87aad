// A captain's career: what he has done, his badges, and for the player's own also his account.
#pragma once

#include "game/menus/show/account_page.h"
#include "game/menus/show/badges_page.h"
#include "game/menus/show/career_page.h"
#include "game/menus/show/hunt.h"

namespace kav {

class ProfileScreen final : public MenuScreen, public engine::Listener {
 public:
  ProfileScreen(MenuLayer& menus, Cabin& cabin, HuntGuide& guide);

  void build(engine::Control& root) override;
  void fill() override;
  void refresh() override;
  void close() override;
  bool needs_account() const override { return true; }
  std::optional<Still> still() const override;
  std::string_view first_focus() const override;

 private:
  enum Tab { CAREER, BADGES, ACCOUNT };
  bool is_own() const { return _who.empty(); }
  void choose(int tab);
  void ask();
  void fill_bar();
  void fill_pages();

  Cabin& _cabin;
  HuntGuide& _guide;
  bool _is_open = false;
  std::string _who;  // "": the player himself
  int _tab = CAREER;
  std::optional<Profile> _profile;  // none: it hasn't come yet
  std::optional<Standing> _standing;
  std::optional<HuntMark> _hunt;
  bool _is_asked = false, _is_refused = false;

  // For as long as the program runs.
  Profile::Badges _badges;      // that there are
  std::set<std::string> _new;   // badges that he hasn't looked at
  std::set<std::string> _seen;  // matches whose badges are among them, or were

  engine::Row* _bar = nullptr;
  engine::Panel* _port = nullptr;
  SgTitle* _name = nullptr;
  SgButton* _rename = nullptr;
  SgTabs* _tabs = nullptr;
  NoServiceCard* _no_service = nullptr;
  CareerPage* _career = nullptr;
  BadgesPage* _badges_page = nullptr;
  AccountPage* _account = nullptr;
};

}  // namespace kav
