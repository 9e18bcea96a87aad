#include "game/menus/show/hunt.h"

#include <gtest/gtest.h>

namespace kav {
namespace {

TEST(Hunt, StandsAsTheServiceSays) {
  const auto view = [](auto change) {
    AccountState state = sample_account().state;
    state.hunt->me = {};
    change(state);
    return hunt_view(state);
  };
  EXPECT_EQ(view([](AccountState&) {}), HuntView::OUT);
  EXPECT_EQ(view([](AccountState& s) { s.hunt->me.joined = true; }), HuntView::IN);
  EXPECT_EQ(view([](AccountState& s) { s.hunt->me.joined = s.hunt->full = true; }), HuntView::FULL);
  EXPECT_EQ(view([](AccountState& s) { s.hunt->full = true, s.hunt->me.place = 0; }), HuntView::WON);
  EXPECT_EQ(view([](AccountState& s) { s.hunt->state = "over", s.hunt->me.place = 1; }), HuntView::OVER);
  EXPECT_EQ(view([](AccountState& s) { s.hunt_rules = ""; }), HuntView::NONE) << "nobody joins what he can't read";
  EXPECT_EQ(count_text(25, 20), "20 / 20");
  EXPECT_EQ(count_text(-3, 20), "0 / 20");
}

TEST(Hunt, IsToldOfOnceWhileItCanStillBeWon) {
  AccountState state = sample_account().state;
  state.hunt->me = {};
  state.hunt->is_offered = true;
  const std::int64_t until = state.hunt->until;
  EXPECT_TRUE(should_tell(state, until - 604800));
  EXPECT_FALSE(should_tell(state, until - 604799));
  EXPECT_FALSE(should_tell(state, {})) << "nobody knows the time";
  state.hunt->me.seen = true;
  EXPECT_FALSE(should_tell(state, until - 604800));
}

}  // namespace
}  // namespace kav
