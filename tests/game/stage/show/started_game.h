// A whole game whose devices a test plays: it sends what a player does, and lets time pass.
#pragma once

#include <filesystem>

#include <gtest/gtest.h>
#include <unistd.h>

#include "engine/log.h"
#include "engine/net/conditions.h"
#include "engine/net/loop_network.h"
#include "engine/net/loop_streams.h"
#include "game/online/online_flow.h"
#include "game/online/online_match.h"
#include "game/stage/show/game.h"
#include "tests/engine/show/devices.h"
#include "tests/engine/test_platform.h"
#include "tests/game/naval/sea.h"

namespace kav {

class StartedGame : public testing::Test {
 protected:
  static constexpr double FRAME = 1.0 / 60.0;

  // Made once for all tests.
  static void SetUpTestSuite() {
    set_up_menus();
    assets =
        std::async(std::launch::deferred, [] { return std::make_unique<const MatchAssets>(files, *models, fonts); });
  }
  static void set_up_menus() {
    models.emplace(Models::load(files).value());
    menu_assets.emplace(no_files, fonts);
  }
  static void TearDownTestSuite() { assets.reset(); }
  static void hear() { menu_assets.emplace(files, fonts); }  // from now on; no game may run

  StartedGame() {
    setenv("XDG_DATA_HOME", folder.c_str(), 1);  // or it would change what its developer has learned
    engine::set_log_sink([this](engine::LogTo, std::string_view line) { log += std::string(line) + "\n"; });
  }
  ~StartedGame() override {
    game.reset();
    engine::set_log_sink({});
    std::filesystem::remove_all(folder);
  }

  // A small match of a run that is a trial, unless the options say otherwise.
  Game& start(std::vector<std::string_view> args, bool watched = true) {
    args.insert(args.begin(), {"--kav-mode=practice", "--kav-ships=4", "--kav-quit-after=0"});
    game.emplace(parse_args(args), *assets, *menu_assets,
                 Machine{display, *screen, clock, online, account, platform, {}, watched, mixer});
    return *game;
  }
  void run(double seconds) {
    for (int i = 0; i < std::lround(seconds / FRAME); ++i) game->frame(FRAME);
  }
  void run_until(Flow flow) {
    for (int i = 0; i < 1000 && game->flow() != flow; ++i) game->frame(FRAME);
    ASSERT_EQ(game->flow(), flow);
  }
  void press(engine::Key key) {
    display.events = {{.kind = engine::InputEvent::Kind::KEY, .key = key, .down = true},
                      {.kind = engine::InputEvent::Kind::KEY, .key = key, .down = false}};
    game->frame(FRAME);
  }
  void send(engine::InputEvent::Kind kind) {
    display.events = {{.kind = kind}};
    game->frame(FRAME);
  }
  Sim& sim() { return game->shown()->played.match.sim; }
  bool logged(std::string_view text) const { return log.find(text) != log.npos; }

  engine::TestDisplay display;
  engine::TestRenderer renderer;
  engine::Renderer* screen = &renderer;  // of a test that looks at it
  engine::TestPlatform platform;
  engine::ManualClock clock;
  engine::Mixer* mixer = nullptr;  // of a test that listens
  engine::LoopNetwork network;
  engine::LoopStreams streams;
  engine::BadNetwork link{network, clock, engine::Conditions(), 5};  // the player's, for tests that cut it
  Account account{{network, streams, clock}, {}};
  OnlineFlow online{link, clock, *models, {.servers = {.option = "::1"}}, &account};
  std::optional<Game> game;
  std::string log;
  const std::string folder = fmt::format("{}/kav_game_test_{}", testing::TempDir(), getpid());  // for all files

  static inline engine::Fonts fonts;
  static inline std::optional<Models> models;
  static inline std::optional<MatchAssetsToCome> assets;
  static inline const engine::Files files;
  static inline const engine::Files no_files{"/nowhere"};
  static inline std::optional<MenuAssets> menu_assets;  // without pictures, which take long to read, and sounds
};

// For menus alone, without the game around them.
struct StartedMenus : StartedGame {
  static void SetUpTestSuite() { set_up_menus(); }
};

}  // namespace kav
