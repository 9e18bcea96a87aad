#include "game/net/session_recording.h"

#include <gtest/gtest.h>

#include "engine/log.h"
#include "tests/game/net/link_user.h"

namespace kav {
namespace {

using Lines = std::vector<std::string>;

class SessionRecording : public testing::Test {
 protected:
  ~SessionRecording() override { std::filesystem::remove(path); }

  std::vector<std::uint8_t> recorded() const {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator(file), {}};
  }
  void run(SessionReplay& replay, double seconds) {
    for (double t = 0.0; t < seconds; t += 0.1) {
      clock.advance(0.1);
      replay.poll();
    }
  }

  const std::filesystem::path path =
      std::filesystem::temp_directory_path() / fmt::format("kav_session_{}", static_cast<const void*>(this));
  engine::ManualClock clock;
};

TEST_F(SessionRecording, PlaysAsItWasWithoutItsSecrets) {
  NotingUser first, second;
  {
    SessionRecorder recorder(
        path, clock, {}, "sea.example:24600", {.name = "Ann", .token = "secret3", .ticket = "secret4"},
        [] { return 45.5; }, first);
    recorder.connected({.ok = true, .token = "secret1", .rooms = {{.mode = "br"}}});
    recorder.snapshot(std::vector<std::uint8_t>(30));
    clock.advance(10.0);
    recorder.events(std::vector<std::uint8_t>(40));
    recorder.news(News::ROOM_JOINED, engine::Value::Map{{"room_id", 5}, {"token", "secret2"}});
    recorder.disconnected("server_gone", nullptr);
  }
  SessionReplay played(recorded(), clock, {}, 1.0, 0.0, second);
  played.connect("", 0, {}, false);
  run(played, 9.5);
  EXPECT_EQ(second.heard, (Lines{"connected", "snapshot 30"}));
  EXPECT_EQ(played.round_trip_ms(), 45.5);
  EXPECT_EQ(second.replies[0].rooms[0].mode, "br");
  played.close();
  run(played, 5.0);
  EXPECT_EQ(second.heard.size(), 2u);
  played.connect("", 0, {}, false);
  run(played, 1.0);
  EXPECT_EQ(second.heard[3], R"(news 0 {"room_id":5,"token":"recorded"})");
  EXPECT_EQ(second.heard.size(), first.heard.size());

  const std::vector<std::uint8_t> bytes = recorded();
  const std::string text(bytes.begin(), bytes.end());
  EXPECT_EQ(text.find("secret"), std::string::npos);
  EXPECT_NE(text.find("sea.example:24600"), std::string::npos);
}

TEST_F(SessionRecording, CanBeSkippedInto) {
  NotingUser nobody, user;
  {
    SessionRecorder recorder(
        path, clock, {}, "", {}, [] { return std::nullopt; }, nobody);
    for (int i = 0; i < 60; ++i) {
      recorder.snapshot({});
      clock.advance(1.0);
    }
  }
  SessionReplay played(recorded(), clock, {}, 1.0, 30.0, user);
  played.connect("", 0, {}, false);
  run(played, 2.0);
  EXPECT_NEAR(static_cast<double>(user.heard.size()), 31.0, 1.0);
  run(played, 10.0);
  EXPECT_NEAR(static_cast<double>(user.heard.size()), 41.0, 1.0);
}

TEST_F(SessionRecording, WhatIsNoneIsEmptyAndWhatWasCutShortPlaysToThere) {
  NotingUser nobody, user;
  EXPECT_TRUE(SessionReplay(std::vector<std::uint8_t>{1, 2, 3, 4, 5}, clock, {}, 1.0, 0.0, user).empty());
  {
    SessionRecorder recorder(
        path, clock, {}, "", {}, [] { return std::nullopt; }, nobody);
    for (int i = 0; i < 3; ++i) recorder.snapshot({});
  }
  std::vector<std::uint8_t> bytes = recorded();
  bytes.pop_back();
  SessionReplay played(bytes, clock, {}, 1.0, 0.0, user);
  played.connect("", 0, {}, false);
  run(played, 1.0);
  EXPECT_EQ(user.heard.size(), 2u);
}

}  // namespace
}  // namespace kav
