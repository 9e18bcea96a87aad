#include "game/net/input_packet.h"

#include <gtest/gtest.h>

#include "tests/game/net/hex.h"

namespace kav::wire {
namespace {

constexpr std::string_view ONE_SHOT =
    "03 0100 0100 ffff 00000000 3412 01 038101 01 01 01 03 07 2800 f6ff";  // fire to starboard at ship 7

TEST(InputPacket, IsTheseBytes) {
  InputPacket packet{.seq = 1, .frame = 1, .time = 0x1234};
  packet.frames.push_back({{3, -1.0}, HOLDS_CUT});
  packet.actions.push_back({ActionKind::FIRE, Side::STARBOARD, 7, engine::Vec2(10.0f, -2.5f), 1});
  std::array<std::uint8_t, InputPacket::LONGEST> room;
  EXPECT_EQ(to_hex(write_input(packet, room)), tidy(ONE_SHOT));

  const auto read = read_input(from_hex(ONE_SHOT));
  ASSERT_TRUE(read) << read.error();
  EXPECT_EQ(read->frames[0].helm.rudder, -1.0);
  EXPECT_EQ(read->frames[0].held, HOLDS_CUT);
  EXPECT_EQ(read->actions[0].side, Side::STARBOARD);
  EXPECT_EQ(read->actions[0].target, 7);
  EXPECT_EQ(read->actions[0].aim, engine::Vec2(10.0f, -2.5f));
}

TEST(InputPacket, TheFullestHasItsRoom) {
  InputPacket packet;
  while (!packet.frames.full()) packet.frames.push_back({});
  while (!packet.actions.full()) packet.actions.push_back({});
  std::array<std::uint8_t, InputPacket::LONGEST> room;
  EXPECT_EQ(write_input(packet, room).size(), room.size());
}

TEST(InputPacket, ErrorsNameTheField) {
  const std::string start = "03 0100 0100 ffff 00000000 3412 ";
  for (const auto& [bytes, field] : {std::pair<std::string, std::string>{"", "kind"},
                                     {"02", "kind"},
                                     {start, "frames"},
                                     {start + "07", "frames"},
                                     {start + "01 040000 00", "frames"},  // throttle 4
                                     {start + "00 05", "actions"},
                                     {start + "00 01 01 05", "actions"},  // kind 5
                                     {start + "00 01 01 01 00 07 2800 f6", "actions"},
                                     {start + "00 00 00", "end"}}) {
    const auto packet = read_input(from_hex(bytes));
    ASSERT_FALSE(packet) << bytes;
    EXPECT_EQ(packet.error(), field) << bytes;
  }
}

TEST(ActionQueue, KeepsFourForASecond) {
  ActionQueue queue(1000);
  for (int i = 0; i < 5; ++i) queue.push({ActionKind::SHIELD}, i);
  EXPECT_EQ(queue.expired(), 1);
  EXPECT_EQ(queue.pending(0)[0].seq, 2);
  queue.ack(3);
  EXPECT_EQ(queue.pending(1003).size(), 2u);
  EXPECT_EQ(queue.pending(1004).size(), 1u);
  EXPECT_EQ(queue.expired(), 2);
}

TEST(ActionQueue, NumbersStartAgain) {
  ActionQueue queue(1000);
  for (int i = 0; i < 258; ++i) queue.push({}, 0);  // holds 255, 0, 1, 2
  queue.ack(1);
  const auto pending = queue.pending(0);
  ASSERT_EQ(pending.size(), 1u);
  EXPECT_EQ(pending[0].seq, 2);
}

InputPacket packet(int seq, int frame, int frames) {
  InputPacket packet{.seq = static_cast<std::uint16_t>(seq), .frame = static_cast<std::uint16_t>(frame)};
  for (int i = 0; i < frames; ++i) packet.frames.push_back({{i, 0.0}});
  return packet;
}

TEST(SeatInput, TakesEachFrameOnceAndCountsTheLost) {
  SeatInput input(40, 10);
  EXPECT_EQ(input.helm(), nullptr);
  EXPECT_EQ(input.accept(packet(1, 100, 6), 0)->frames, 6);
  EXPECT_EQ(input.counts().frames_missing, 0);
  EXPECT_EQ(input.accept(packet(2, 110, 6), 0)->frames, 6);
  EXPECT_EQ(input.counts().frames_missing, 4);
  EXPECT_EQ(input.accept(packet(3, 110, 6), 0)->frames, 0);
  EXPECT_EQ(input.helm()->helm.throttle, 0);  // the newest stands first
  EXPECT_EQ(input.frame_ack(), 110);
}

TEST(SeatInput, RefusesWhatIsDoubledLateOrTooMuch) {
  SeatInput input(40, 10);
  ASSERT_TRUE(input.accept(packet(65535, 1, 1), 0));
  ASSERT_TRUE(input.accept(packet(0, 2, 1), 0));
  EXPECT_FALSE(input.accept(packet(0, 3, 1), 0));
  EXPECT_FALSE(input.accept(packet(65000, 3, 1), 0));
  for (int seq = 1; seq <= 36; ++seq) ASSERT_TRUE(input.accept(packet(seq, 3, 1), 999)) << seq;
  EXPECT_FALSE(input.accept(packet(37, 3, 1), 999)) << "the 41st of this second";
  EXPECT_TRUE(input.accept(packet(37, 3, 1), 1000));
  EXPECT_EQ(input.counts().doubled, 1);
  EXPECT_EQ(input.counts().late, 1);
  EXPECT_EQ(input.counts().too_many, 1);
}

TEST(SeatInput, LetsEachActionThroughOnce) {
  SeatInput input(40, 10);
  int seq = 0;
  const auto act = [&](int number) {
    InputPacket next = packet(++seq, 1, 1);
    next.actions.push_back({.kind = ActionKind::SHIELD, .seq = static_cast<std::uint8_t>(number)});
    return input.accept(next, 0)->actions.size() == 1;
  };
  EXPECT_TRUE(act(250));
  EXPECT_TRUE(act(3));
  EXPECT_FALSE(act(3));
  EXPECT_FALSE(act(251));
  for (int number = 4; number < 12; ++number) EXPECT_TRUE(act(number));
  EXPECT_FALSE(act(12)) << "the 11th of this second";
  EXPECT_EQ(input.action_ack(), 12) << "or it would come again";
}

TEST(SeatInput, RemembersTheNewestThatArrived) {
  SeatInput input(40, 10);
  EXPECT_EQ(input.snapshot_ack(), -1);
  InputPacket sent = packet(1, 1, 1);
  sent.snapshot_ack = 5;
  sent.event_ack = 9;
  input.accept(sent, 0);
  sent = packet(2, 2, 1);  // of a client that has begun anew
  input.accept(sent, 0);
  EXPECT_EQ(input.snapshot_ack(), 5);
  EXPECT_EQ(input.event_ack(), 9u);
}

TEST(SeatInput, EchoesTheClockWithTheTimeSince) {
  SeatInput input(40, 10);
  EXPECT_EQ(input.time_echo(500), 0);
  InputPacket sent = packet(1, 1, 1);
  sent.time = 65500;
  input.accept(sent, 1000);
  EXPECT_EQ(input.time_echo(1050), 14);
}

}  // namespace
}  // namespace kav::wire
