#include <gtest/gtest.h>
#include <unistd.h>

#include <fstream>

#include "engine/text.h"
#include "game/match/launch_options.h"
#include "game/net/net_config.h"
#include "game/online/account_setup.h"
#include "service/service_options.h"

namespace kav::service {
namespace {

// A friend's terminal, in a checkout whose game only tells with what it was started.
struct Friend {
  Friend() {
    std::filesystem::create_directory(folder);
    std::ofstream(folder / "play") << "#!/bin/sh\nprintf '%s\\n' \"$@\" >arguments\n";
    std::filesystem::permissions(folder / "play", std::filesystem::perms::owner_all);
  }
  ~Friend() { std::filesystem::remove_all(folder); }

  Account::Setup paste(const std::string& text) const {
    std::ofstream(folder / "pasted") << text;
    EXPECT_EQ(std::system(fmt::format("cd '{}' && sh pasted", folder.string()).c_str()), 0);
    std::ifstream file(folder / "arguments");
    std::vector<std::string> arguments;
    for (std::string line; std::getline(file, line);) arguments.push_back(line);
    const std::filesystem::path before = std::filesystem::current_path();
    std::filesystem::current_path(folder);
    const LaunchOptions options = parse_args({arguments.begin(), arguments.end()});
    const auto setup =
        account_setup(options, engine::Files(folder), OnlinePrefs("", {.option = options.server}).server());
    std::filesystem::current_path(before);
    return setup;
  }

  const std::filesystem::path folder = fmt::format("{}a friend {}", testing::TempDir(), getpid());
};

TEST(Invitation, IsAllThatAFriendPastes) {
  const Friend mary;
  const std::string folder = (mary.folder / "accounts").string();
  const std::string own = open_folder(folder, 1'800'000'000).value().identity.certificate;
  for (const auto& [host, port] : {std::pair("192.168.1.20", 24602), {"a-rather-long-name.of-a-friend.example", 443}}) {
    const std::string at = fmt::format("--host={}", host), on = fmt::format("--port={}", port);
    const std::string text = invitation(parse_options({"--folder=" + folder, at, on}).value(), {});
    for (const std::string_view line : engine::split(text, '\n')) {
      EXPECT_TRUE(line.size() <= 80 || line.find(folder) != line.npos) << line;
    }
    const AccountEndpoint found = mary.paste(text.substr(text.find("echo"))).service;
    EXPECT_EQ(found.host, host);
    EXPECT_EQ(found.ports, std::vector{static_cast<std::uint16_t>(port)});
    EXPECT_EQ(found.pins, std::vector{own});
  }
}

TEST(Invitation, SaysWhomItServes) {
  const std::vector<engine::Ip> own{*engine::parse_ip("127.0.0.1"), *engine::parse_ip("10.0.0.5")};
  const auto says = [&](std::string_view argument, std::string_view words) {
    const auto options = parse_options({"--folder=x", argument});
    return options && invitation(*options, own).find(words) != std::string::npos;
  };
  EXPECT_TRUE(says("--port=24602", "on this machine only"));
  EXPECT_TRUE(says("--port=24602", "./accounts --host=10.0.0.5\n"));
  EXPECT_TRUE(says("--host=ann.example", fmt::format("UDP port {} and TCP port 24602", NET.port)));
  EXPECT_TRUE(says("--host=fd00::1", "at fd00::1."));
  EXPECT_FALSE(parse_options({"--host=ann.example:24602"}));
}

}  // namespace
}  // namespace kav::service
