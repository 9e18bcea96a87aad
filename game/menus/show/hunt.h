// The season's hunt: whoever wins often enough before it ends gets a look, as long as there are prizes.
//
// A captain joins by agreeing to its rules. He is told of it once, on the title of an evening on which nothing else is
// new to him.
#pragma once

#include "game/menus/show/shop_screens.h"
#include "game/ui_kits/show/sg_time.h"

namespace kav {

// How the hunt stands for a captain. NONE: he can't be told of any.
enum class HuntView { NONE, OVER, WON, FULL, IN, OUT };
HuntView hunt_view(const AccountState& state);
constexpr bool can_be_seen(HuntView view) { return view != HuntView::NONE && view != HuntView::OVER; }

bool should_tell(const AccountState& state, std::optional<std::int64_t> now);  // him of it, unasked

inline constexpr std::string_view HUNT_NAME = "Kraken Hunt";
inline constexpr std::int64_t WEEK_S = 604800;                 // before its end, the time that is left begins to count
std::string count_text(std::int64_t wins, std::int64_t goal);  // "7 / 20"
std::string left_text(std::int64_t until, std::optional<std::int64_t> now, LeftForm form = LeftForm::COARSE);

class HuntGuide final : public engine::Listener {
 public:
  explicit HuntGuide(Cabin& cabin) : _cabin(cabin) {}

  void frame(double dt);
  void offer();
  void show_rules();

 private:
  bool may_offer() const;
  void add_prize(engine::Box& column) const;
  void follow_rules();
  void join();

  Cabin& _cabin;
  double _second = 0.0;
  bool _was_elsewhere = false;  // than on the title, in this run
  bool _is_offered = false;
  std::string _rules;  // as the popup shows them
  HuntView _view = HuntView::NONE;
};

class HuntScreen final : public LookPage {
 public:
  HuntScreen(MenuLayer& menus, ShopCounter& counter, HuntGuide& guide) : LookPage(menus, counter), _guide(guide) {}
  std::string_view first_focus() const override { return "HuntRules"; }

 private:
  std::string title(const ShopView& /*view*/) const override { return std::string(HUNT_NAME); }
  SgStage::Look on_stage(const ShopView& view) const override;
  void fill_card(SgCard& card, const ShopView& view, const ShopView* before) override;

  HuntGuide& _guide;
};

}  // namespace kav
