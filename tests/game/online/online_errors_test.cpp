#include "game/online/online_errors.h"

#include <gtest/gtest.h>

namespace kav {
namespace {

TEST(OnlineErrors, WhatTheServerSaysNowTellsWhatIsLeftToDo) {
  const LostPlace ship{.boot = "b1", .token = "t", .room = 7, .is_match = true, .is_afloat = true};
  const auto reply = [](std::string_view boot, std::string_view state, std::string_view rejoin) {
    const RoomInfo room{.kind = "match", .state = std::string(state), .room = 7, .boot = std::string(boot)};
    return AuthReply{.ok = true, .rejoin = std::string(rejoin), .rooms = {{.boot = std::string(boot)}, room}};
  };
  const auto told = [](const OnlineError& error) { return fmt::format("{} {}", error.detail, error.action); };
  EXPECT_EQ(told(lost(ship, reply("b1", "PLAYING", "seat"))),
            "Your crew keeps your ship sailing. REJOIN puts you back on board while she floats. REJOIN");
  EXPECT_EQ(told(lost(ship, reply("b1", "PLAYING", ""))),
            "Your match goes on. Joining again takes you to a new harbour. JOIN HARBOUR");
  const std::string over = "That match has ended. Join the harbour to sail again. JOIN HARBOUR";
  EXPECT_EQ(told(lost(ship, reply("b1", "ENDED", ""))), over);
  EXPECT_EQ(told(lost(ship, reply("b1", "ENDED", "seat"))),
            "That match has ended, and the results are in. SEE RESULTS");
  EXPECT_EQ(told(lost({.boot = "b1", .token = "t", .room = 7, .is_match = true}, reply("b1", "ENDED", "seat"))), over)
      << "he had lost his ship, and was told so";
  EXPECT_EQ(told(lost(ship, AuthReply{.rooms = {{.boot = "b1"}}})), over) << "the room is gone";
  EXPECT_EQ(told(lost(ship, reply("b2", "PLAYING", ""))), over) << "it has restarted, and that is another match";

  const LostPlace harbour{.boot = "b1", .token = "t", .room = 7};
  const std::string gone = "Join the harbour to sail again. JOIN HARBOUR";
  EXPECT_EQ(told(lost(harbour, reply("b1", "HARBOUR", "seat"))), gone);
  const auto sailed = [](std::string_view rejoin) {
    return AuthReply{.ok = true, .rejoin = std::string(rejoin), .rooms = {{.room = 8, .boot = "b1"}}};
  };
  EXPECT_EQ(told(lost(harbour, sailed("seat"))),
            "Your crew keeps your ship sailing. REJOIN puts you back on board while she floats. REJOIN");
  EXPECT_EQ(told(lost(harbour, sailed(""))), gone) << "without him";
}

TEST(OnlineErrors, AServersWordsAreShownAsTheyAreButNeverForLong) {
  EXPECT_EQ(sent_away({"idle", ""}).detail, "You were idle for a long time. Join again to sail.");
  EXPECT_EQ(sent_away({"bad", ""}).text, "Disconnected (bad)");
  EXPECT_EQ(sent_away({"elsewhere", "On another device"}).reason, OnlineError::Reason::ELSEWHERE);
  EXPECT_EQ(sent_away({"x", "100 %s {}\nships"}).text, "100 %s {} ships");
  EXPECT_EQ(sent_away({"x", std::string(100000, 'a')}).text.size(), 160u);
}

}  // namespace
}  // namespace kav
