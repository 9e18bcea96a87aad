// The way into the shop, on the title: a window onto a look that is for sale.
#pragma once

#include "game/menus/show/shop_counter.h"

namespace kav {

class ShopPlate final : public SgCardButton {
 public:
  explicit ShopPlate(ShopCounter& counter);

  void refresh();  // after its place or the account has changed

 private:
  ShopCounter& _counter;
};

}  // namespace kav
