#include "game/net/room_messages.h"

#include <gtest/gtest.h>

namespace kav {
namespace {

const RoomJoined ROOM{.room_id = 7,
                      .kind = RoomKind::MATCH,
                      .mode = Mode::BR,
                      .seed = 4711,
                      .cap = 30,
                      .your_id = 29,
                      .start_step = 540,
                      .roster = {{0, "Ann"}, {29, "Ben"}},
                      .looks = engine::Value::Bytes(90, 1),
                      .notice = "Welcome back"};

template <class M>
engine::Value sent(const M& message) {
  return read_message(write_message({.value = engine::to_value(message)}))->value;
}

TEST(RoomMessages, AreReadAsTheyWereWritten) {
  const std::optional<RoomJoined> room = read_room(sent(ROOM));
  ASSERT_TRUE(room);
  EXPECT_EQ(engine::to_value(*room), engine::to_value(ROOM));
  EXPECT_EQ(room->mode, Mode::BR);
  EXPECT_EQ(room->roster[1].name, "Ben");

  const Results lost{.room_id = 7,
                     .personal = {.place = 12, .how = Cause::BOARDED, .killer = {{"Mad Molly", 3}}},
                     .table = {{.id = 3, .name = "Ann", .place = 1, .alive_s = 612.5}}};
  const auto results = engine::from_value<Results>(sent(lost));
  EXPECT_EQ(results.personal.how, Cause::BOARDED);
  EXPECT_EQ(results.personal.killer->name, "Mad Molly");
  EXPECT_FALSE(results.personal.winner);
  EXPECT_EQ(results.table[0].alive_s, 612.5);

  const LobbyState harbour{.launch_step = 1350, .crew_rooms = {{.room_id = 5, .watching = 2}}};
  EXPECT_EQ(engine::from_value<LobbyState>(sent(harbour)).crew_rooms[0].watching, 2);
}

TEST(RoomMessages, NoMatchIsBuiltFromARoomThatCannotBe) {
  const auto refuses = [](const auto& change) {
    RoomJoined room = ROOM;
    change(room);
    return !read_room(sent(room));
  };
  EXPECT_TRUE(refuses([](RoomJoined& room) { room = {.cap = 0, .your_id = 0}; }));
  EXPECT_TRUE(refuses([](RoomJoined& room) { room = {.cap = 256, .your_id = 0}; }));
  EXPECT_TRUE(refuses([](RoomJoined& room) { room.your_id = 30; }));
  EXPECT_TRUE(refuses([](RoomJoined& room) { room.your_id = -1; }));
  EXPECT_TRUE(refuses([](RoomJoined& room) { room.roster[0].id = 30; }));
  EXPECT_TRUE(refuses([](RoomJoined& room) { room.looks.pop_back(); }));
  EXPECT_FALSE(refuses([](RoomJoined& room) { room.looks.clear(); }));
  EXPECT_TRUE(!read_room(engine::Value("no map")));
}

}  // namespace
}  // namespace kav
