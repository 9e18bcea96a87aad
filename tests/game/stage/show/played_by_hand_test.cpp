/*
 * Plays stretches of the game through queued device events, from the title or a match's start to
 * the results and on into the next match, and checks what the player then finds. Each test runs
 * once for each way of holding, the fixture turning the same calls into key, mouse or pad events.
 * Events take effect only as frames run, and what is pressed stays held until another event lets
 * go.
 */
#include "tests/game/stage/show/played_by_hand.h"

#include "tests/game/hud/show/bridge.h"

namespace kav {
namespace {

struct AnyHands : PlayedByHand, testing::WithParamInterface<Held> {
  void begin_match() {
    open({"--kav-mode=practice", "--kav-ships=3"}, GetParam());
    run_until(Flow::PLAYING);
  }
  void win() {
    let_win(*sim().player(), sim());
    run_until(Flow::WON);
  }
  double yaw() { return sim().player()->yaw(); }
};
INSTANTIATE_TEST_SUITE_P(Hold, AnyHands, testing::Values(Held::KEYS_AND_MOUSE, Held::PAD, Held::PAD_BESIDE_ANOTHER));

TEST_P(AnyHands, SailAMatchToItsResultsAndPlayAgain) {
  begin_match();
  set_sails(2);
  ASSERT_EQ(sim().player()->throttle, 2);
  run(5.0);
  for (const double rudder : {-1.0, 1.0}) {
    const double before = yaw();
    steer(rudder);
    run(3.0);
    // Yaw grows to port: if steering left, −1, turns him by +0.5 and right by −0.5, the product is
    // −0.5 both ways.
    EXPECT_LT(engine::wrap_angle(yaw() - before) * rudder, -0.1) << "he steers " << rudder;
  }
  steer(0.0);
  game->shown()->haptics.play(Buzz::SANK_SHIP);
  run(0.1);
  EXPECT_TRUE(platform.vibrations.empty()) << "only a handheld does";

  Ship &player = *sim().player(), &enemy = sim().ships()[1];
  enemy.teleport(player.pos2() + player.port_beam() * 60.0f, yaw());
  // Called before each frame: the view turns by limited steps, so he fires only once the camera
  // has the enemy as its target.
  const auto fires = [&] {
    look_at(enemy.pos2());
    if (game->show()->camera().aim_target() == &enemy) tap(Action::FIRE);
  };
  EXPECT_TRUE(until(
      10.0, [&] { return enemy.state.hull_hp < enemy.state.hull_max; }, fires));

  win();
  // Steering goes on as the results open, for 5 s at most, and must not be taken for moves of the
  // focus.
  for (int i = 0; i < 50 && game->flow() != Flow::RESULTS; ++i) steer(i % 2 == 0 ? -1.0 : 1.0), run(0.1);
  for (const double rudder : {-1.0, 1.0, -1.0, 1.0}) steer(rudder), run(0.2);
  run(1.0);
  EXPECT_EQ(focus(), "ResPrimary") << "he has only steered";
  steer(0.0);
  choose("ResPrimary");
  run_until(Flow::PLAYING);
  set_sails(1);
  EXPECT_EQ(sim().player()->throttle, 1);
}

TEST_P(AnyHands, ThatHoldTheSailsDownLeaveThePauseAlone) {
  begin_match();
  const auto lower_sails = [this](bool down) {
    // One event holds it until the false one comes; as a stick's value, true becomes 1.0. Held
    // while the pause opens, it must not carry the focus off Resume.
    if (GetParam() != Held::KEYS_AND_MOUSE) return push(engine::PadAxis::LEFT_Y, down);
    display.events.push_back({.key = engine::Key::DOWN, .down = down});
  };
  lower_sails(true);
  tap(Action::PAUSE);
  run(1.0);
  EXPECT_EQ(focus(), "Resume");
  lower_sails(false);
  choose("Resume");
  run(0.1);
  EXPECT_FALSE(game->paused());
}

// A setting may say for which device all is laid out, but not which one gets through.
TEST_P(AnyHands, GetBackFromWhateverControlsAreSet) {
  const auto press = [this](engine::Key key, engine::PadButton button) {
    // Qualified, as plain press would here name the lambda itself.
    GetParam() == Held::KEYS_AND_MOUSE ? PlayedByHand::press(key) : press_pad(button);
  };
  open({"--kav-tutorial-path="}, GetParam());
  run_until(Flow::TITLE);
  choose("Settings");
  choose("Seg_control_mode_1");
  run(0.1);
  ASSERT_TRUE(game->menus().ui.touch);
  // First in the game where the setting was just made, from the settings screen; then from the
  // title of a new one with the same settings file.
  for (int start = 0; start < 2; ++start) {
    press(engine::Key::LEFT, engine::PadButton::LEFT);
    press(engine::Key::DOWN, engine::PadButton::DOWN);
    ASSERT_FALSE(focus().empty());
    const std::string before(focus());
    press(engine::Key::UP, engine::PadButton::UP);
    EXPECT_NE(focus(), before);
    EXPECT_TRUE(game->menus().ui.focused()->shows_focus());
    press(engine::Key::ESCAPE, engine::PadButton::EAST);
    EXPECT_EQ(screen(), "title");
    open({"--kav-tutorial-path="}, GetParam());
    run_until(Flow::TITLE);
    ASSERT_TRUE(game->menus().ui.touch) << "it is kept";
  }
}

TEST_P(AnyHands, WriteTheAddressOfAFriendsServer) {
  open({"--kav-tutorial-path="}, GetParam());
  run_until(Flow::TITLE);
  choose("SetSail");
  choose("Region");
  EXPECT_EQ(focus(), "LanField");
  if (GetParam() == Held::KEYS_AND_MOUSE) {
    for (const char32_t c : U"10.0") display.events.push_back({.kind = Kind::TEXT, .character = c});
  } else {
    using enum engine::PadButton;
    press_pad(SOUTH);
    run(0.1);
    const auto* const news = game->menus().root().find("News")->find<engine::Label>("SgLabel");
    ASSERT_TRUE(news) << "tells how it is done";
    EXPECT_TRUE(news->text().starts_with("Up, down: letter"));
    // Each place starts blank and its first step down gives 0: two steps make 1, one makes 0,
    // eleven the dot after 9. Right goes on to the next place, and the south button ends the
    // writing.
    for (const auto button : {DOWN, DOWN, RIGHT, DOWN, RIGHT}) press_pad(button);
    for (int i = 0; i < 11; ++i) press_pad(DOWN);
    for (const auto button : {RIGHT, DOWN, SOUTH}) press_pad(button);
  }
  run(0.1);
  if (GetParam() == Held::KEYS_AND_MOUSE) press(engine::Key::ENTER);
  EXPECT_EQ(screen(), "connect");
  EXPECT_EQ(online.prefs.remembered().server, "10.0");
  EXPECT_EQ(focus(), "SetSail") << "that is what he wants now";
}

// He wants the next match at once. What he presses in the first second may still be meant for this one.
TEST_P(AnyHands, AreNotKeptWaitingByTheirOwnImpatience) {
  begin_match();
  win();
  run_until(Flow::RESULTS);
  const engine::Control& results = *game->menus().root().find("results");
  EXPECT_EQ(Bridge::words(*results.find("MeRow")), "1 | You | WON | 2");
  const bool clicks = GetParam() == Held::KEYS_AND_MOUSE;
  const engine::Vec2 at = in_window(results.find("ResPrimary")->canvas_rect());
  const auto press = [&] {
    for (const bool down : {true, false}) {
      display.events.push_back({.kind = clicks ? Kind::MOUSE_BUTTON : Kind::PAD_BUTTON, .down = down, .pos = at});
    }
  };
  double waited = 0.0;
  // Rounds add 0.3 s, so by mouse only 1.2 or 1.5 fits between the limits below; 6.0 ends the loop
  // if the presses do nothing.
  for (; game->flow() == Flow::RESULTS && waited < 6.0; waited += 0.3) press(), run(0.3);
  EXPECT_EQ(game->flow(), Flow::LOADING);
  EXPECT_GT(waited, 1.0);
  EXPECT_LT(waited, clicks ? 1.6 : 3.6) << "who hammers a button may still fire";

  // He hammers on through loading, up to the frame that starts the match; the run after it gives a
  // stray press time to show.
  EXPECT_TRUE(until(
      10.0, [&] { return game->flow() == Flow::PLAYING; }, press));
  run(0.1);
  EXPECT_EQ(game->show()->input().current_feedback(), "") << "nothing of that was meant for the new ship";
}

}  // namespace
}  // namespace kav
