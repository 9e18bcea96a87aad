#include "game/hud/show/weapon_pip.h"

#include <gtest/gtest.h>

#include "tests/game/ui_kits/show/shown_kit.h"

namespace kav {
namespace {

TEST(WeaponPip, FlashesWhenItsReloadHasEnded) {
  constexpr engine::Color FLASH{1.0f, 1.0f, 1.0f, 0.9f};
  ShownKit shown;
  struct Case {
    WeaponPipShown before, after;
    bool flashes;
  };
  for (const auto& [before, after, flashes] : {Case{{2, 0.9}, {2, 1.0}, true},
                                               {{2, 0.5}, {2, 0.6}, false},
                                               {{2, 0.9, true}, {2, 1.0}, false},
                                               {{0, 0.0}, {2, 1.0}, false}}) {
    auto& pip = shown.root.make<WeaponPip>(shown.kit);
    pip.frame(before, 0.02);
    pip.frame(after, 0.02);
    const auto bright = [&] {
      // The ball of a loaded cannon has a highlight of the same white.
      return std::ranges::count(shown.drawing().vertices, engine::CanvasList::Paint(FLASH),
                                &engine::CanvasList::Vertex::paint);
    };
    const auto at_first = bright();
    for (int i = 0; i < 7; ++i) pip.frame(after, 0.02);
    EXPECT_EQ(at_first > bright(), flashes) << before.ready;
    pip.free();
  }
}

}  // namespace
}  // namespace kav
