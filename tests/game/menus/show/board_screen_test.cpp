#include "game/menus/show/board_screen.h"

#include "game/account/sample_account.h"
#include "game/menus/show/career.h"
#include "game/ui_kits/show/sg_rows.h"
#include "tests/game/stage/show/started_game.h"

namespace kav {
namespace {

TEST(BoardGoals, NameTheNextPlaceWorthALine) {
  constexpr std::int64_t MOST = std::numeric_limits<std::int64_t>::max();  // an account may tell anything
  const Leaderboard::Goal next{36, 5}, top{100, 1800};
  const Standing ranked{.rating = 321, .places = {37, 52, 29}, .of = 10, .wins = 4};
  struct Case {
    Leaderboard board;
    Standing me;
    Ranking which;
    std::string_view line;
  };
  for (const Case& its : {
           Case{{.next = next}, ranked, Ranking::WINS, "1 to #36"},
           Case{{.next = next}, {.places = {37, 0, 0}, .wins = 5}, Ranking::WINS, "1 to #36"},
           Case{{.next = next, .top = top}, ranked, Ranking::RATING, "1,479 to TOP 100"},
           Case{{}, ranked, Ranking::WINS, ""},
           Case{{}, {.need = 3, .of = 10}, Ranking::WINS, "3 more Battle Royales"},
           Case{{}, {.need = 1, .of = 10}, Ranking::SUNK, "1 more Battle Royale"},
           Case{{}, {.idle = true}, Ranking::WINS, "1 more Battle Royale"},
           Case{{}, {}, Ranking::WINS, ""},
           Case{{.next = Leaderboard::Goal{1, MOST}},
                {.places = {2, 2, 2}, .wins = -MOST},
                Ranking::WINS,
                "9,223,372,036,854,775,807 to #1"},
       }) {
    EXPECT_EQ(goal_line(its.board, its.me, its.which), its.line);
  }
}

struct BoardScreenTest : StartedMenus {
  // The boards before a captain whose requests are written down, and answered while `answers`.
  void open(SampleAccount sample = sample_account()) {
    sample.answer = [this, answer = sample.answer](AccountState& state, std::string_view op,
                                                   const engine::Value& record) {
      asked += record["b"].text() + " ";
      return answers ? answer(state, op, record) : std::nullopt;
    };
    its_account.emplace(Dial::Ways{network, streams, clock}, Account::Setup{.sample = std::move(sample)});
    const LaunchOptions options{.test_run = true};
    menus.emplace(ui, *menu_assets, options, Machine{display, renderer, clock, online, *its_account, platform, {}},
                  Quality({}, options));
    menus->layer.show(ScreenKey::BOARDS);
    pass();
  }
  void pass() {
    for (int i = 0; i < 3; ++i) {
      its_account->poll();
      menus->frame(0.02, nullptr);
      ui.frame(0.02);
    }
  }
  void press(std::string_view name) {
    screen().find<engine::Button>(name)->press();
    pass();
  }
  engine::Control& screen() { return *menus->layer.root().find("boards"); }
  std::string read(std::string_view within, std::string_view name = "SgLabel") {
    return screen().find(within)->find<engine::Label>(name)->text();
  }

  engine::Ui ui;
  std::optional<Account> its_account;
  std::optional<GameMenus> menus;
  std::string asked;
  bool answers = true;
};

TEST_F(BoardScreenTest, AsksForABoardWhenItIsLookedAt) {
  open();
  EXPECT_EQ(asked, "wins ");
  EXPECT_EQ(read("First", "Captain"), "Pellwick");
  press("Board_sunk");
  press("Board_wins");
  EXPECT_EQ(asked, "wins sunk ") << "what is known is still good";
  clock.advance(61.0);
  its_account->changed.emit();
  pass();
  EXPECT_EQ(asked, "wins sunk wins ");
}

TEST_F(BoardScreenTest, ARefusalIsToldAndTriedAgainWhenThePlayerWantsIt) {
  answers = false;
  open();
  EXPECT_EQ(menus->layer.root().find("News")->find<engine::Label>("SgLabel")->text(), NO_SERVICE);
  EXPECT_EQ(read("Board_sunk", "Place"), "#52") << "his own places are known without a board";
  EXPECT_EQ(read("Board_wins", "Place"), "#37");
  menus->layer.show(ScreenKey::TITLE);
  EXPECT_EQ(menus->layer.root().find("title")->find<engine::Label>("WinsPlace")->text(), "#37");
  menus->layer.show(ScreenKey::BOARDS);
  pass();
  EXPECT_EQ(read("First", "Value"), DASH);
  its_account->changed.emit();
  pass();
  EXPECT_EQ(asked, "wins wins ") << "once each time that he comes";
  answers = true;
  press("Board_wins");
  EXPECT_EQ(asked, "wins wins wins ");
  EXPECT_EQ(read("First", "Value"), "148");
}

TEST_F(BoardScreenTest, WithoutALinkItShowsWhatItHasOrHowToTryAgain) {
  SampleAccount sample = sample_account();
  sample.state.is_signed_in = false;
  sample.state.link = AccountLink::DOWN;
  sample.state.me.standing.reset();
  open(sample);
  EXPECT_EQ(ui.focused()->name, "Retry");
  EXPECT_FALSE(screen().find("Boards")->visible());

  sample.state.boards[0] = KnownBoard{.board = {.rows = {{.place = 1, .name = "Juno", .wins = 1}}, .ranked = 1}};
  open(sample);
  EXPECT_TRUE(screen().find("Offline")->visible());
  EXPECT_EQ(read("First", "Captain"), "Juno");
  EXPECT_EQ(read("ListHead", "Captain"), "1 captain");
  press("Board_rating");
  EXPECT_EQ(read("First", "Value"), DASH);
  EXPECT_EQ(asked, "");
}

TEST_F(BoardScreenTest, TheListScrollsByKeys) {
  open();
  const auto press_key = [&](engine::Key key) {
    ui.handle({.kind = engine::InputEvent::Kind::KEY, .key = key, .down = true});
    pass();
  };
  const engine::ScrollArea& list = screen().find<SgScroll>("Captains")->area();
  press_key(engine::Key::RIGHT);
  ASSERT_EQ(ui.focused(), &list);
  press_key(engine::Key::DOWN);
  press_key(engine::Key::DOWN);
  EXPECT_EQ(list.value(), 2.0 * list.step);
  press_key(engine::Key::LEFT);
  EXPECT_EQ(ui.focused()->name, "Board_wins");
  press("Board_sunk");
  EXPECT_EQ(list.value(), 0.0);
}

}  // namespace
}  // namespace kav
