#include "game/server/replication.h"

#include "tests/game/server/small_server.h"

namespace kav {
namespace {

TEST(Replication, CaptainsSteerFireAndSeeIt) {
  SmallServer sea(SmallServer::row(2, 60.0));
  Player &ann = sea.join(), &ben = sea.join();
  ann.helm.helm = {3, 0.5};
  sea.run(1.0);
  EXPECT_EQ(sea.ship(0).throttle, 3);
  EXPECT_NEAR(sea.ship(0).rudder, 0.5, 0.01);
  ASSERT_TRUE(ben.book.sight().sees(0));
  const wire::ShipSight seen = wire::dq_ship(ben.book.sight().ships[0]);
  EXPECT_LT(engine::distance(seen.pos, sea.ship(0).pos2()), 1.0);
  EXPECT_EQ(seen.helm.throttle, 3);
  EXPECT_EQ(ann.shown.header.own_id, 0);
  EXPECT_EQ(ben.shown.header.own_id, 1);

  sea.ship(0).state.cannons_port = {{}};
  ann.order({.kind = wire::ActionKind::FIRE, .side = Side::PORT, .target = 1});
  sea.run(3.0);
  for (const Player* player : {&ann, &ben}) {
    EXPECT_EQ(player->all<wire::Shot>().size(), 1u);
    EXPECT_EQ(player->all<wire::Hit>().size(), 1u);
  }
}

}  // namespace
}  // namespace kav
