#include "game/online/online_setup.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

namespace kav {
namespace {

TEST(OnlineSetup, AReleasedGameKnowsItsServerAndARunCanBeGivenAnother) {
  const std::filesystem::path root = fmt::format("{}kav_build_{}", testing::TempDir(), getpid());
  std::filesystem::create_directory(root);
  std::ofstream(root / "kav_build.json")
      << R"({"build": "7", "server": {"host": "play.example", "port_br": 9, "region": "US East"}})";
  const engine::Files files(root);
  const auto server = [&](const std::vector<std::string_view>& args) {
    const OnlineFlow::Setup setup = online_setup(parse_args(args), files, "Linux", "mouse");
    EXPECT_EQ(setup.build.id, "7");
    return OnlinePrefs("", setup.servers).server();
  };
  EXPECT_EQ(server({}).text, "play.example");
  EXPECT_EQ(server({}).address->ports, (std::vector<std::uint16_t>{24600, 9}));
  EXPECT_EQ(online_setup({}, files, "", "").servers.region, "US East");
  EXPECT_EQ(server({"--kav-online"}).text, "play.example");
  EXPECT_EQ(server({"--kav-server=den"}).text, "den");
  EXPECT_EQ(server({"--kav-server=den", "--kav-online=attic:5"}).text, "attic:5");
  EXPECT_EQ(server({"--kav-server=den", "--kav-server-br=7"}).address->ports.back(), 7);
  const std::string folder = "--kav-net-replay=" + root.string();
  EXPECT_TRUE(online_setup(parse_args({folder}), files, "Linux", "mouse").replay.recording.empty()) << "it is none";
  std::filesystem::remove_all(root);
}

TEST(OnlineSetup, WhatIsAskedOfALinkReachesIt) {
  const auto setup = [](const std::vector<std::string_view>& args) {
    return online_setup(parse_args(args), engine::Files("/nowhere"), "Linux", "mouse");
  };
  EXPECT_TRUE(setup({}).may_come_back);
  EXPECT_FALSE(setup({"--kav-rejoin=no"}).may_come_back);
  const OnlineFlow::Setup recorded =
      setup({"--kav-net-record=all", "--kav-net-replay-speed=2", "--kav-net-replay-skip=30"});
  EXPECT_EQ(recorded.record_to, "all");
  EXPECT_EQ(recorded.replay.speed, 2.0);
  EXPECT_EQ(recorded.replay.skip_s, 30.0);
}

}  // namespace
}  // namespace kav
