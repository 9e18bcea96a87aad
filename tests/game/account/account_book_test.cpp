#include "game/account/account_book.h"

#include <gtest/gtest.h>

namespace kav {
namespace {

class AccountBookTest : public testing::Test {
 protected:
  AccountBookTest() {
    book.set_device({.state = DeviceRecord::State::OK, .name = "Mary"});
    party_changed.connect([this](const PartyNews& told) { news.push_back(told); });
  }
  void hear(const std::optional<Party>& party) {
    book.set_link(AccountLink::UP, "", true);
    book.apply({.me = {.name = "Mary"}, .party = party});
  }
  static Party party(std::string leader, const std::vector<std::string>& names, std::string code = "ABCDEF") {
    Party made{.code = std::move(code), .leader = std::move(leader)};
    for (const std::string& name : names) made.members.push_back({.name = name});
    return made;
  }

  engine::ManualClock clock;
  AccountFile file{""};
  engine::Signal<> changed;
  engine::Signal<const MatchGains&> match_added;
  engine::Signal<const PartyNews&> party_changed;
  AccountBook book{file, clock, {changed, match_added, party_changed}};
  std::vector<PartyNews> news;
};

TEST_F(AccountBookTest, TellsWhoCameWhoWentAndWhoLeads) {
  const Party three = party("Anne", {"Anne", "Mary", "Jack"});
  struct Case {
    std::optional<Party> now;
    std::vector<PartyNews> news;
  };
  for (const Case& its : {
           Case{three, {}},
           Case{party("Anne", {"Anne", "Mary", "Jack", "Juno", "Jill"}), {{.joined = "Juno"}}},
           Case{party("Anne", {"Anne", "Mary"}), {{.left = "Jack"}}},
           Case{party("Anne", {"Anne", "Mary", "Jill"}), {}},  // Jack has another name
           Case{party("Ann", {"Ann", "Mary", "Jack"}), {}},    // and so has she who leads
           Case{party("Mary", {"Mary", "Jack"}), {{.left = "Anne", .leader = "Mary"}}},
           Case{party("Jack", {"Jack", "Mary", "Anne"}), {{.leader = "Jack"}}},
           Case{party("Juno", {"Juno", "Mary"}, "GHIJKL"), {}},  // it is another one
           Case{std::nullopt, {}},
       }) {
    hear(std::nullopt);
    hear(three);
    hear(its.now);
    EXPECT_EQ(std::exchange(news, {}), its.news);
  }
}

TEST_F(AccountBookTest, APartyOutlivesALinkThatIsLostForAMoment) {
  const auto lose_link = [&](const std::string& why = "") { book.set_link(AccountLink::DOWN, why, false); };
  hear(party("Anne", {"Anne", "Mary"}));
  clock.advance(300.0);
  book.set_link(AccountLink::UP, "", true);
  lose_link();
  clock.advance(119.0);
  lose_link();
  ASSERT_TRUE(book.state().party);
  EXPECT_FALSE(book.state().party_is_current());
  hear(party("Anne", {"Anne", "Mary", "Jack"}));
  EXPECT_EQ(news, (std::vector<PartyNews>{{.joined = "Jack"}})) << "who came meanwhile";
  EXPECT_TRUE(book.state().party_is_current());

  int changes = 0;
  lose_link();
  changed.connect([&] { ++changes; });
  clock.advance(120.0);
  lose_link();
  EXPECT_FALSE(book.state().party);
  EXPECT_EQ(changes, 1);

  hear(party("Anne", {"Anne", "Mary"}));
  lose_link("replaced");
  EXPECT_FALSE(book.state().party) << "he sails on another device now";
}

}  // namespace
}  // namespace kav
