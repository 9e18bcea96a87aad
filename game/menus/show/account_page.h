// The captain's account, a page of his own profile: his code, his devices, and all that he can do with both.
//
// The profile calls refresh() as its screen is refreshed. What is pressed goes on in popups (account_popups.h,
// sign_in_popups.h), which may outlive the page.
#pragma once

#include "game/menus/show/cabin.h"

namespace kav {

class AccountPage final : public engine::Panel {
 public:
  explicit AccountPage(Cabin& cabin);
  void refresh();

 private:
  void open();
  void fill_sign_ins(const SignInState& sign_in);

  Cabin& _cabin;
  bool _linked_new = false;  // since he last looked
  SgLabel *_code, *_devices, *_new_device;
  engine::Column* _sign_ins;
  std::vector<SgButton*> _deeds;
};

}  // namespace kav
