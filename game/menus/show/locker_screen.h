// Where a captain chooses what ship, captain and crew wear.
#pragma once

#include "game/menus/show/shop_page.h"

namespace kav {

class LockerScreen final : public ShopPage {
 public:
  using ShopPage::ShopPage;
  std::string_view first_focus() const override { return _first; }

 private:
  bool is_themed() const override { return false; }
  void show(engine::Row& row, const ShopView& view, const ShopView* before) override;
  void add_drawer(engine::Row& row, const ShopView& view);
  void add_option(engine::Column& column, const ShopView& view, const std::string& look);
  void add_slots(engine::Row& row, const ShopView& view, const ShopView* before);
  SgStage::Look on_stage(const ShopView& view, const LookPart& part) const;

  std::string _first;  // option
  SgStage *_ship = nullptr, *_captain = nullptr;
  engine::Row* _beside = nullptr;  // the stages
};

}  // namespace kav
