#include "game/menus/show/cabin.h"

#include <gtest/gtest.h>

namespace kav {
namespace {

TEST(Refusals, SayWhatAPlayerCanDoAboutThem) {
  struct Case {
    Errand errand;
    AccountRefusal refusal;
    std::string_view words;
  };
  for (const Case& its : {
           Case{Errand::NAME, {.err = "rate"}, "Try again later"},
           Case{Errand::SAIL, {.err = "rate"}, "Slow down a moment"},
           Case{Errand::SAIL, {.err = "busy"}, ""},
           Case{Errand::SAIL, {.err = "cant_sail", .why = "sea"}, "Your ship is still at sea"},
           Case{Errand::SAIL, {.err = "cant_sail", .why = "away"}, ""},
           Case{Errand::QUIET, {.err = "timeout"}, "Can't reach the server"},
           Case{Errand::DEVICES, {.err = "new_device", .wait_s = 86400}, "Wait 1 day"},
           Case{Errand::DEVICES, {.err = "new_device", .wait_s = 86401}, "Wait 2 days"},
           Case{Errand::ADD, {.err = "a word of next year"}, "That didn't work. Try again"},
       }) {
    EXPECT_EQ(refusal_words(its.errand, its.refusal), its.words) << its.refusal.err;
  }
  EXPECT_EQ(fmt_friend_code("ABCD2345"), "ABCD-2345");
  EXPECT_EQ(fmt_link_code("0123456789"), "012 345 6789");
  EXPECT_EQ(fmt_friend_code("ABC"), "ABC");
}

TEST(PartyNews, TellsWhoCameWhoWentAndWhoLeads) {
  const auto party = [](std::string leader, std::vector<std::string> names) {
    Party made{.leader = std::move(leader)};
    for (std::string& name : names) made.members.push_back({.name = std::move(name)});
    return made;
  };
  const Party three = party("Anne", {"Anne", "Mary", "Jack"});
  struct Case {
    Party now;
    std::string_view news;
  };
  for (const Case& its : {
           Case{three, ""},
           Case{party("Anne", {"Anne", "Mary", "Jack", "Juno"}), "Juno joined the party"},
           Case{party("Anne", {"Anne", "Mary"}), "Jack left the party"},
           Case{party("Anne", {"Anne", "Mary", "Jill"}), ""},  // Jack has another name
           Case{party("Ann", {"Ann", "Mary", "Jack"}), ""},    // and so has she who leads
           Case{party("Mary", {"Mary", "Jack"}), "You lead the party"},
           Case{party("Jack", {"Anne", "Mary", "Jack"}), "Jack leads the party"},
       }) {
    EXPECT_EQ(party_news(three, its.now, "Mary"), its.news);
  }
}

}  // namespace
}  // namespace kav
