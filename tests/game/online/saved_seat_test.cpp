#include "game/online/saved_seat.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

namespace kav {
namespace {

struct SavedSeatTest : testing::Test {
  SavedSeatTest() { clock.set_unix_seconds(1000.0); }
  ~SavedSeatTest() override { std::filesystem::remove(path); }

  SavedSeat seat(RoomKind kind, Mode mode) { return {"host", 24600, 7, kind, mode, "token"}; }
  // For how long a program that is started later finds the ship.
  double kept() {
    for (double s = 0.0; s < 5000.0; s += 60.0) {
      clock.set_unix_seconds(1000.0 + s);
      if (!SeatKeeper(path, clock).ship()) return s;
    }
    return engine::INF;
  }

  engine::ManualClock clock;
  const std::string path = fmt::format("{}kav_session_{}", testing::TempDir(), getpid());
  SeatKeeper keeper{path, clock};
};

TEST_F(SavedSeatTest, IsGoodForAsLongAsItsMatchCanLast) {
  keeper.keep(seat(RoomKind::MATCH, Mode::QUICK));
  EXPECT_EQ(kept(), 1200.0);
  clock.set_unix_seconds(1000.0);
  keeper.keep(seat(RoomKind::MATCH, Mode::BR));
  EXPECT_EQ(kept(), 3600.0);
  keeper.keep(seat(RoomKind::HARBOR, Mode::BR));
  EXPECT_EQ(kept(), 0.0) << "that is no ship";
}

TEST_F(SavedSeatTest, IsItsOwnersAloneAndGoneWhenItIsForgotten) {
  keeper.keep(seat(RoomKind::MATCH, Mode::QUICK));
  using std::filesystem::perms;
  const perms others = perms::group_all | perms::others_all;
  EXPECT_EQ(std::filesystem::status(path).permissions() & others, perms::none);
  keeper.forget();
  EXPECT_FALSE(std::filesystem::exists(path));
  keeper.renew();
  EXPECT_FALSE(std::filesystem::exists(path));
}

}  // namespace
}  // namespace kav
