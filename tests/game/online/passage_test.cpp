#include "game/online/passage.h"

#include <gtest/gtest.h>

#include "engine/net/loop_network.h"
#include "engine/net/loop_streams.h"
#include "game/account/account.h"

namespace kav {
namespace {

using Way = Passage::Way;

// A captain before a server, with an account that says what a test wants it to.
class PassageTest : public testing::Test {
 protected:
  PassageTest() {
    state.link = AccountLink::UP;
    state.is_signed_in = true;
    state.device = DeviceRecord::State::OK;
    state.me.name = "Anne";
  }
  Passage& begin(const PartyLaunch& launch = {}) {
    passage.reset();
    asked.clear();
    const auto answer = [this](AccountState& /*state*/, std::string_view op, const engine::Value& record) {
      asked += fmt::format("{} {} ", op, record[op == ask::Tickets::OP ? "mode" : "go"].text());
      return tickets ? std::optional(engine::to_value(ask::Tickets::Reply{*tickets})) : std::nullopt;
    };
    account.emplace(Dial::Ways{network, streams, clock}, Account::Setup{.sample = SampleAccount{state, answer}});
    return passage.emplace(*account, clock, Mode::BR, launch);
  }
  void join_party(int members) {
    state.party = Party{.code = "ABCDEF", .leader = "Anne"};
    for (int i = 0; i < members; ++i) state.party->members.push_back({.name = i == 0 ? "Anne" : "Mary"});
  }
  // What he is told in the end, and after how many seconds.
  std::string go() {
    constexpr engine::Words<Way> WORDS{"wait", "ticket", "guest", "party", "ashore", "lost"};
    for (int tenths = 0; tenths < 100; ++tenths) {
      account->poll();
      const Passage::Answer answer = passage->frame();
      const std::string_view word = WORDS[answer.way];
      if (answer.way != Way::WAIT) return fmt::format("{:.1f} s: {} {}", tenths * 0.1, word, answer.text);
      clock.advance(0.1);
    }
    return "nothing";
  }

  engine::ManualClock clock;
  engine::LoopNetwork network;
  engine::LoopStreams streams;
  AccountState state;
  std::optional<std::vector<std::string>> tickets{{"a", "b"}};  // none: the service doesn't answer
  std::string asked;
  std::optional<Account> account;
  std::optional<Passage> passage;
};

TEST_F(PassageTest, ShowsATicketInEachAttemptAndGetsMoreWhenTheyAreUsedUp) {
  begin();
  EXPECT_EQ(go(), "0.1 s: ticket b");
  EXPECT_EQ(go(), "0.0 s: ticket a");
  EXPECT_EQ(go(), "0.1 s: ticket b");
  EXPECT_EQ(asked, "ticket.get br ticket.get br ");

  const PartyLaunch launch{.code = "go", .tickets = {"c"}};
  begin(launch);
  EXPECT_EQ(go(), "0.0 s: ticket c");
  EXPECT_EQ(go(), "0.1 s: ticket b");
  EXPECT_EQ(asked, "party.reticket go ");
  join_party(2);
  begin(launch);
  EXPECT_EQ(go(), "0.0 s: ticket c") << "who leads goes ahead";
  state.party->leader = "Mary";
  begin(launch);
  EXPECT_EQ(go(), "0.5 s: ticket c");
}

TEST_F(PassageTest, WithoutTicketsHeSailsAsAGuestUnlessOthersWouldMissHim) {
  struct Case {
    AccountLink link;
    int members;
    std::string_view alone, launched;
  };
  for (const Case& its : {
           Case{AccountLink::UP, 0, "0.1 s: guest ", "0.1 s: lost "},
           Case{AccountLink::UP, 1, "0.0 s: party ", "0.1 s: lost "},
           Case{AccountLink::DOWN, 0, "0.0 s: guest ", "0.0 s: lost "},
           Case{AccountLink::DOWN, 1, "0.0 s: guest ", "0.0 s: lost "},
           Case{AccountLink::DOWN, 2, "0.0 s: party ", "0.0 s: lost "},
           Case{AccountLink::CONNECTING, 0, "3.0 s: guest ", "3.0 s: lost "},
           Case{AccountLink::CONNECTING, 2, "3.0 s: party ", "3.0 s: lost "},
       }) {
    tickets.reset();
    state.link = its.link;
    state.is_signed_in = its.link == AccountLink::UP;
    state.party.reset();
    if (its.members > 0) join_party(its.members);
    begin();
    EXPECT_EQ(go(), its.alone) << index_of(its.link) << " " << its.members;
    begin({.code = "go"});
    EXPECT_EQ(go(), its.launched) << index_of(its.link) << " " << its.members;
  }
}

TEST_F(PassageTest, AServerMayRefuseOneTicket) {
  for (const auto& [code, end] : {std::pair("", "0.3 s: guest "), {"go", "0.3 s: lost "}}) {
    begin({.code = code});
    EXPECT_EQ(go(), "0.1 s: ticket b");
    passage->refuse("ticket", "early");
    EXPECT_EQ(go(), "1.2 s: ticket b") << "another one, once the server has grown older";
    passage->refuse("ticket", "early");
    EXPECT_EQ(go(), end);
  }
}

}  // namespace
}  // namespace kav
