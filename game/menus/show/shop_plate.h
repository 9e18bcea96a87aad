// The way into the shop, on the title: a window onto a look that is for sale.
#pragma once

#include "game/menus/show/shop_counter.h"

namespace kav {

class ShopPlate final : public SgCardButton {
 public:
  explicit ShopPlate(ShopCounter& counter);

  void refresh();  // after its place or the account has changed
  void frame();    // offers end

 private:
  ShopCounter& _counter;
  std::int64_t _minute = 0;
};

}  // namespace kav
