#include "game/stage/show/menu_tour.h"

#include "engine/log.h"

namespace kav {

std::span<const MenuPlace> menu_places() {
  static const std::array PLACES{
      MenuPlace{"title", ScreenKey::TITLE},
      MenuPlace{"mode", ScreenKey::MODE},
      MenuPlace{"connect", ScreenKey::CONNECT},
      MenuPlace{"server", ScreenKey::SERVER},
      MenuPlace{"joining", ScreenKey::JOINING},
      MenuPlace{"neterror", ScreenKey::NET_ERROR},
      MenuPlace{"loading", ScreenKey::LOADING},
      MenuPlace{"countdown", ScreenKey::COUNTDOWN},
      MenuPlace{"pause", ScreenKey::PAUSE},
      MenuPlace{"settings", ScreenKey::SETTINGS},
      MenuPlace{"licences", ScreenKey::SETTINGS, {"Licences"}},
      MenuPlace{"controls", ScreenKey::CONTROLS},
      MenuPlace{"offer", ScreenKey::OFFER},
      MenuPlace{"ready", ScreenKey::READY},
      MenuPlace{"profile", ScreenKey::PROFILE},
      MenuPlace{"badges", ScreenKey::PROFILE, {"Tab1"}},
      MenuPlace{"account", ScreenKey::PROFILE, {"Tab2"}},
      MenuPlace{"link_device", ScreenKey::PROFILE, {"Tab2", "LinkDevice"}},
      MenuPlace{"link_show", ScreenKey::PROFILE, {"Tab2", "LinkDevice", "SHOW A CODE"}},
      MenuPlace{"link_enter", ScreenKey::PROFILE, {"Tab2", "LinkDevice", "ENTER A CODE"}},
      MenuPlace{"report", ScreenKey::PROFILE, {"Tab2", "Report"}},
      MenuPlace{"sign_out", ScreenKey::PROFILE, {"Tab2", "SignOut"}},
      MenuPlace{"delete", ScreenKey::PROFILE, {"Tab2", "Delete"}},
      MenuPlace{"rename", ScreenKey::NAME},
      MenuPlace{"friends", ScreenKey::FRIENDS},
      MenuPlace{"captain", ScreenKey::FRIENDS, {"Friend_Ottoline"}},
      MenuPlace{"friends_profile", ScreenKey::FRIENDS, {"Friend_Ottoline", "PROFILE"}},
      MenuPlace{"shop", ScreenKey::SHOP},
      MenuPlace{"pack", ScreenKey::SHOP, {"Stall_davy_jones"}},
      MenuPlace{"item", ScreenKey::SHOP, {"Stall_davy_jones", "Part_captain"}},
      MenuPlace{"item_ship", ScreenKey::SHOP, {"Stall_kraken", "Part_ship"}},
      MenuPlace{"buy", ScreenKey::SHOP, {"Stall_deep"}},
      MenuPlace{"locker", ScreenKey::LOCKER},
      MenuPlace{"yours", ScreenKey::SHOP, {"Stall_davy_jones", "SgBuyButton", "Pay"}},
      MenuPlace{"wins", ScreenKey::BOARDS},
      MenuPlace{"sunk", ScreenKey::BOARDS, {"Board_sunk"}},
      MenuPlace{"rating", ScreenKey::BOARDS, {"Board_rating"}},
      MenuPlace{"hunt", ScreenKey::SHOP, {"Stall_kraken", "HuntDoor"}},
      MenuPlace{"hunt_rules", ScreenKey::SHOP, {"Stall_kraken", "HuntDoor", "HuntRules"}},
  };
  return PLACES;
}

void MenuTour::go() {
  _pressed = 0;
  _menus.show(place().screen);
}

void MenuTour::frame() {
  if (is_there()) return;
  const std::string_view name = place().presses[_pressed];
  engine::Control* const shown = _menus.root().find(word(*_menus.current_screen()));
  auto* const button = dynamic_cast<engine::Button*>(shown->find(name));
  if (!button) return;  // it may come with an answer
  ++_pressed;
  button->press();
}

bool MenuTour::next() {
  _is_over = _at + 1 == menu_places().size();
  if (_is_over) return false;
  ++_at;
  go();
  return true;
}

}  // namespace kav
