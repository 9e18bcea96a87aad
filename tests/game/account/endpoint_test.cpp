#include "game/account/endpoint.h"

#include <gtest/gtest.h>

#include <fstream>

#include "engine/net/tls.h"

namespace kav {
namespace {

class Endpoints : public testing::Test {
 protected:
  Endpoints() {
    std::filesystem::create_directories(folder);
    write("pin.pem", "for players:\n" + pin);
  }
  ~Endpoints() override { std::filesystem::remove_all(folder); }
  void write(const std::string& name, const std::string& text) const { std::ofstream(folder + name) << text; }

  const std::string folder = testing::TempDir() + "endpoints/";
  const std::string pin = engine::new_identity("kav-acct").certificate;
};

TEST_F(Endpoints, AreGivenWithTheirPorts) {
  const auto service = given_service("[fd00::1]:24602,443", folder + "pin.pem");
  EXPECT_EQ(service->host, "fd00::1");
  EXPECT_EQ(service->ports, (std::vector<std::uint16_t>{24602, 443}));
  EXPECT_EQ(service->pins, std::vector{pin});
  const auto of_server = [&](std::string_view address) {
    const auto found = given_service(address, folder + "pin.pem", "a-server");
    return found ? fmt::format("{}:{}", found->host, found->ports[0]) : "";
  };
  EXPECT_EQ(of_server(""), "a-server:24602");
  EXPECT_EQ(of_server(":443"), "a-server:443");
  EXPECT_EQ(of_server("host"), "host:24602");
  for (const std::string_view none : {"host:", "host:x", "host:1,70000"}) EXPECT_EQ(of_server(none), "") << none;
  for (const std::string_view file : {"nothing", ""})
    EXPECT_FALSE(given_service("host:24602", folder + std::string(file)));
}

TEST_F(Endpoints, StandInTheBuildsDataBesideItsServer) {
  const engine::Files files(folder);
  EXPECT_EQ(built_in_service(files, "host").host, "");
  write("kav_build.json", R"({"acct":{"pins":["no pin"]}})");
  EXPECT_EQ(built_in_service(files, "host").host, "");
  engine::Value::Map given{{"pins", engine::Value::List{pin + pin}}, {"cn", "name"}, {"ports", engine::Value::List()}};
  write("kav_build.json", engine::to_json(engine::Value::Map{{"acct", given}}));
  EXPECT_EQ(built_in_service(files, "host").host, "") << "none is a port, too";
  given.pop_back();
  write("kav_build.json", engine::to_json(engine::Value::Map{{"acct", given}}));
  const AccountEndpoint service = built_in_service(files, "host");
  EXPECT_EQ(service.host, "host");
  EXPECT_EQ(service.ports, std::vector<std::uint16_t>{24602});
  EXPECT_EQ(service.pins.size(), 2u);
  EXPECT_EQ(service.name, "name");
  EXPECT_EQ(built_in_service(files, "").host, "");
}

TEST(OwnPage, IsASecureOneOfTheServiceAndNothingElse) {
  const AccountEndpoint service{.host = "our.host"};
  for (const std::string_view good : {"https://our.host/auth/start?sid=1", "https://our.host:24602/auth/start?sid=1"}) {
    EXPECT_TRUE(is_own_page(service, good)) << good;
  }
  for (const std::string_view bad :
       {"http://our.host/auth/start?sid=1", "https://our.host.evil/auth/start?sid=1",
        "https://our.host@evil/auth/start?", "https://our.host:1@evil/auth/start?",
        "https://our.host/auth/start? --new", "https://our.host/auth/start?\"", "https://our.host/auth/start?\n",
        "https://our.host/other", "https://our.host:", ""}) {
    EXPECT_FALSE(is_own_page(service, bad)) << bad;
  }
}

}  // namespace
}  // namespace kav
