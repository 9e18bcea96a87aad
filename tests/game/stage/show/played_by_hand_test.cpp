#include "tests/game/stage/show/played_by_hand.h"

namespace kav {
namespace {

struct AnyHands : PlayedByHand, testing::WithParamInterface<Held> {
  double yaw() { return sim().player()->yaw(); }
};
INSTANTIATE_TEST_SUITE_P(Hold, AnyHands, testing::Values(Held::KEYS_AND_MOUSE, Held::PAD, Held::PAD_BESIDE_ANOTHER));

TEST_P(AnyHands, SailAMatchToItsResultsAndPlayAgain) {
  open({"--kav-mode=practice", "--kav-ships=3"}, GetParam());
  run_until(Flow::PLAYING);
  set_sails(2);
  ASSERT_EQ(sim().player()->throttle, 2);
  run(5.0);
  for (const double rudder : {-1.0, 1.0}) {
    const double before = yaw();
    steer(rudder);
    run(3.0);
    EXPECT_LT(engine::wrap_angle(yaw() - before) * rudder, -0.1) << "he steers " << rudder;
  }
  steer(0.0);

  Ship &player = *sim().player(), &enemy = sim().ships()[1];
  enemy.teleport(player.pos2() + player.port_beam() * 60.0f, yaw());
  const auto fires = [&] {
    look_at(enemy.pos2());
    if (game->show()->camera().aim_target() == &enemy) tap(Action::FIRE);
  };
  EXPECT_TRUE(until(
      10.0, [&] { return enemy.state.hull_hp < enemy.state.hull_max; }, fires));
}

}  // namespace
}  // namespace kav
