#include "game/rules/skins.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "engine/files.h"
#include "engine/log.h"

namespace kav {
namespace {

using engine::rgb;

class SkinsTest : public testing::Test {
 protected:
  SkinsTest() {
    engine::set_log_sink([this](engine::LogTo, std::string_view line) { said += line; });
  }
  ~SkinsTest() override {
    engine::set_log_sink({});
    std::filesystem::remove_all(_folder);
  }
  Skins from_json(std::string_view text) {
    std::filesystem::create_directories((_folder / SKINS_PATH).parent_path());
    std::ofstream(_folder / SKINS_PATH) << text;
    return load();
  }
  Skins load() const { return load_skins(engine::Files(_folder)); }

  std::string said;

 private:
  const std::filesystem::path _folder = fmt::format("{}skins_{}", testing::TempDir(), getpid());
};

TEST_F(SkinsTest, TheGameBringsEachLookWithColoursAndAWakeOfItsOwn) {
  const Skins skins = load_skins(engine::Files());
  EXPECT_EQ(said, "");
  for (const Look look : LOOKS) {
    EXPECT_EQ(skins[look].look, look);
    EXPECT_EQ(skins[look].wake, static_cast<int>(look));
  }
  EXPECT_EQ(skins[Look::KRAKEN].ship.mid, rgb(0x1c6f78));
  EXPECT_EQ(skins[Look::DAVY_JONES].people.light, rgb(0xe6e0c8));
}

TEST_F(SkinsTest, WithoutAManifestThatItKnowsTheGameDrawsEverybodyPlain) {
  const auto expect_plain = [](const Skins& skins) {
    for (const Skin& skin : skins) {
      EXPECT_EQ(skin.look, Look::CLASSIC);
      EXPECT_EQ(skin.wake, 0);
    }
  };
  expect_plain(load());
  EXPECT_EQ(said, "") << "nothing is wrong with a game that has none";

  for (const std::string_view text : {"", "{", "[]", "7"}) {
    said.clear();
    expect_plain(from_json(text));
    EXPECT_EQ(said, "kav_skins: could not parse kav/models/skins/skins.json") << text;
  }
  expect_plain(from_json("{}"));
  said.clear();
  expect_plain(from_json(R"({"looks": ["classic", "kraken"], "skins": {"kraken": {"wake": 1}}})"));
  EXPECT_EQ(said,
            "kav_skins: kav/models/skins/skins.json looks [\"classic\",\"kraken\"] differ from the runtime's "
            "[\"classic\",\"kraken\",\"davy_jones\"]: every ship classic");
}

TEST_F(SkinsTest, WhatAManifestLeavesOutOrTellsWronglyIsAsUsual) {
  const Skins skins = from_json(R"({"looks": ["classic", "kraken", "davy_jones"], "skins": {
      "classic": {"wake": 3},
      "kraken": {"wake": 3, "standin": {"deep": "#010203", "mid": "sea green", "light": 7}}}})");
  EXPECT_EQ(said, "");
  EXPECT_EQ(skins[Look::CLASSIC].wake, 0);
  const Skin &kraken = skins[Look::KRAKEN], &davy_jones = skins[Look::DAVY_JONES];
  EXPECT_EQ(kraken.look, Look::KRAKEN);
  EXPECT_EQ(kraken.wake, 3);
  for (const SkinColors& colors : {kraken.ship, kraken.people}) {
    EXPECT_EQ(colors.deep, rgb(0x010203));
    EXPECT_EQ(colors.mid, rgb(0x1c6f78));
    EXPECT_EQ(colors.light, rgb(0x7fe9e0));
  }
  EXPECT_EQ(davy_jones.look, Look::DAVY_JONES);
  EXPECT_EQ(davy_jones.wake, 2);
  EXPECT_EQ(davy_jones.ship.mid, rgb(0x5b7a62));
}

}  // namespace
}  // namespace kav
