#include "game/online/server_address.h"

#include <fmt/ranges.h>
#include <gtest/gtest.h>

namespace kav {
namespace {

std::string read(std::string_view text) {
  const auto server = parse_server(text);
  return server ? fmt::format("{} at {}", server->host, fmt::join(server->ports, ", ")) : server.error();
}

TEST(ServerAddress, IsReadAsPeopleTypeIt) {
  EXPECT_EQ(read(" 10.0.0.5 "), "10.0.0.5 at 24600, 24601");
  EXPECT_EQ(read("ship.example:7"), "ship.example at 7");
  EXPECT_EQ(read("ship.example:seven"), "ship.example at 24600, 24601");
  EXPECT_EQ(read("[fd00::1]:7"), "fd00::1 at 7");
  EXPECT_EQ(read("fd00::1"), "fd00::1 at 24600, 24601");
  for (const std::string_view odd : {"a:0", "a:65536", "a:-1"}) EXPECT_EQ(read(odd), "Ports go from 1 to 65535.");
  for (const std::string_view odd : {"a b", "a\nb", "a\x7F"}) EXPECT_EQ(read(odd), "An address has no blanks in it.");
  for (const std::string_view odd : {"", ":7", "[]:7"}) EXPECT_EQ(read(odd), "That is no server's address.");
}

TEST(ServerAddress, TellsWhetherItIsNearby) {
  for (const std::string_view near : {"localhost", "Den.local", "127.0.0.1", "10.1.2.3", "172.16.0.1", "192.168.0.1",
                                      "169.254.0.1", "fe80::1", "fd12::1", "::1"}) {
    EXPECT_TRUE(is_nearby(near)) << near;
  }
  for (const std::string_view far : {"172.15.0.1", "172.32.0.1", "8.8.8.8", "fdic.example", "10.example", "2001::1"}) {
    EXPECT_FALSE(is_nearby(far)) << far;
  }
}

}  // namespace
}  // namespace kav
