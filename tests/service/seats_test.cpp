// Whatever becomes of a captain at sea, his last ship doesn't keep him from the next one.
#include "tests/service/evening.h"

namespace kav::service {
namespace {

class Seats : public Evening {
 protected:
  OnlineFlow& flow(const Player& player) { return *flows.at(&player); }
  bool are_all(OnlineState state) const {
    return std::ranges::all_of(flows, [&](const auto& one) { return one.second->status().state == state; });
  }
  void set_sail(Player& leader, Mode mode) {
    leader.state().party ? leader.account.ask(ask::SailParty{mode}) : flow(leader).play("", mode);
  }
  void go_to_sea(const std::vector<Player*>& captains) {
    for (Player* const captain : captains) {
      start_flow(*captain);
      set_sail(*captain, Mode::QUICK);
    }
    begin_match();
  }
  void begin_match() {  // for all who have set sail
    for (int i = 0; i < 20 && !are_all(OnlineState::HARBOUR); ++i) pass(1.0);
    for (const auto& [player, flow] : flows) flow->start_now();
    for (int i = 0; i < 20 && !are_all(OnlineState::PLAYING); ++i) pass(1.0);
    ASSERT_TRUE(are_all(OnlineState::PLAYING));
  }
  void die(const Player& player) {  // his program, without a word to anybody
    link_of(player).cut(true);
    flows.erase(&player);
    link_of(player).cut(false);
  }
  // Another device of his, which knows nothing of his ship.
  Player& add_device(Player& first) {
    const std::string code = ask(first, ask::LinkCode())->code;
    Player& other = player();
    std::filesystem::remove(seat_path(other));
    start_flow(other);
    other.account.hold(true);
    run(0.2);
    EXPECT_EQ(refusal(other, ask::Redeem{.code = code}), "");
    other.account.hold(false);
    return other;
  }
};

TEST_F(Seats, NoLastShipKeepsACaptainFromHisNext) {
  enum Trouble { BROKEN_LINK, LEFT_ON_BROKEN_LINK, OTHER_DEVICE, KILLED_PROGRAM, JUST_LEFT, TROUBLES };
  constexpr std::array<std::string_view, TROUBLES> WORDS{"broken link", "left on a broken link", "other device",
                                                         "killed program", "just left"};
  std::array<Player*, TROUBLES> captains{}, friends{};
  const auto file = [](int i) { return fmt::format("{}.cfg", i); };
  for (int i = 0; i < TROUBLES; ++i) {
    start_flow(*(captains[i] = &captain(fmt::format("Anne {}", i), file(i))));
    start_flow(*(friends[i] = &captain(fmt::format("Mary {}", i))));
  }
  Player& stranger = captain("Tom");  // for whose sake the match goes on
  start_flow(stranger);
  for (const std::string_view role : {"alone", "leads", "follows"}) {
    for (int i = 0; i < TROUBLES; ++i) {
      if (role == "leads") form_party(*captains[i], {friends[i]});
      if (role == "follows") EXPECT_EQ(refusal(*captains[i], ask::PromoteInParty{friends[i]->state().me.name}), "");
    }
    const std::array<Player*, TROUBLES>& leaders = role == "follows" ? friends : captains;
    for (Player* const leader : leaders) set_sail(*leader, Mode::QUICK);
    if (role == "alone") {
      for (Player* const other : friends) set_sail(*other, Mode::QUICK);
    }
    set_sail(stranger, Mode::QUICK);
    ASSERT_NO_FATAL_FAILURE(begin_match());
    const Sim& sea = server->lobby().rooms().back()->match->sim;
    std::array<int, TROUBLES> ships{};
    for (int i = 0; i < TROUBLES; ++i) ships[i] = flow(*captains[i]).status().match.my_ship;
    for (Player* const other : friends) flow(*other).quit();

    Player& phone = *captains[OTHER_DEVICE];
    captains[OTHER_DEVICE] = &add_device(phone);
    die(phone);
    link_of(*captains[BROKEN_LINK]).cut(true);
    EXPECT_LT(time_to(flow(*captains[BROKEN_LINK]), OnlineState::ERROR), 20.0);
    flow(*captains[BROKEN_LINK]).quit();
    link_of(*captains[BROKEN_LINK]).cut(false);
    die(*captains[KILLED_PROGRAM]);
    start_flow(*(captains[KILLED_PROGRAM] = &player(file(KILLED_PROGRAM))));
    pass(1.0);
    EXPECT_EQ(flow(*captains[OTHER_DEVICE]).status().notice.text, "") << role << ": he is called nowhere yet";
    for (Player* const captain : captains) {  // a party's card asks him about it first
      if (role != "alone" && flow(*captain).ship_at_sea()) flow(*captain).leave_ship();
    }
    link_of(*captains[LEFT_ON_BROKEN_LINK]).cut(true);
    flow(*captains[LEFT_ON_BROKEN_LINK]).quit();
    pass(1.0);
    link_of(*captains[LEFT_ON_BROKEN_LINK]).cut(false);
    flow(*captains[JUST_LEFT]).quit();
    pass(0.3);

    for (Player* const leader : leaders) set_sail(*leader, Mode::BR);
    std::array<double, TROUBLES> waited_s{};
    for (double t = 0.0; t < 12.0; t += 0.1) {
      for (int i = 0; i < TROUBLES; ++i) {
        const bool is_in = flow(*captains[i]).status().state == OnlineState::HARBOUR;
        const bool is_with_friend = role == "alone" || flow(*friends[i]).status().state == OnlineState::HARBOUR;
        if (!is_in || !is_with_friend) waited_s[i] = t;
      }
      pass(0.1);
    }
    for (int i = 0; i < TROUBLES; ++i) {
      EXPECT_LT(waited_s[i], 7.0) << role << ", " << WORDS[i] << ": " << flow(*captains[i]).status().notice.text;
      EXPECT_TRUE(sea.seats.has_caretaker(sea.ships()[ships[i]])) << role << ", " << WORDS[i];
    }
    for (const auto& [player, flow] : flows) flow->quit();
    pass(3.0);
  }
}

TEST_F(Seats, HaveOneCaptainHoweverManyDevicesClaimThem) {
  Player &phone = captain("Anne"), &mary = captain("Mary");
  ASSERT_NO_FATAL_FAILURE(go_to_sea({&phone, &mary}));
  Player& laptop = add_device(phone);
  for (int i = 0; i < 20; ++i) {
    if (!flow(laptop).status().is_on()) set_sail(laptop, Mode::QUICK);
    pass(1.0);
  }
  EXPECT_EQ(flow(phone).status().state, OnlineState::PLAYING);
  EXPECT_EQ(flow(laptop).status().notice.text, "Your ship is still at sea");

  // Each claims her ship whenever the other one's link is broken, and whenever it has lost it.
  engine::Random rng(3);
  double longest_s = 0.0, twice_s = 0.0;
  for (int i = 0; i < 120; ++i) {
    for (Player* const device : {&phone, &laptop}) {
      if (rng.chance(0.1)) link_of(*device).cut(rng.chance(0.5));
      if (!flow(*device).status().is_on()) rng.chance(0.5) ? flow(*device).retry() : set_sail(*device, Mode::QUICK);
      flow(*device).start_now();
    }
    for (int steps = 0; steps < 10; ++steps) {
      pass(0.1);
      int ships = 0;
      for (Room* const room : server->lobby().rooms()) {
        for (const Seat& seat : room->captains()) ships += seat.peer() != 0 && seat.captain->name == "Anne";
      }
      twice_s = ships > 1 ? twice_s + 0.1 : 0.0;
      longest_s = std::max(longest_s, twice_s);
    }
  }
  EXPECT_LT(longest_s, 0.5);
}

TEST_F(Seats, AreKeptByWhoeverIsRefusedAnother) {
  Player& anne = captain("Anne");
  ASSERT_NO_FATAL_FAILURE(go_to_sea({&anne}));
  die(anne);
  start_flow(anne);
  pass(1.0);
  for (int i = 0; i < 25; ++i) anne.account.ask(ask::Ping());
  set_sail(anne, Mode::BR);
  pass(1.0);
  EXPECT_EQ(flow(anne).status().notice.text, "Slow down a moment");
  set_sail(anne, Mode::QUICK);
  EXPECT_LT(time_to(flow(anne), OnlineState::PLAYING), 3.0);
  EXPECT_EQ(flow(anne).status().notice.text, "Back on board");
}

TEST_F(Seats, AreTakenFromWhenTheHarbourIsLocked) {
  Player &anne = captain("Anne"), &mary = captain("Mary");
  for (Player* const player : {&anne, &mary}) start_flow(*player);
  form_party(anne, {&mary});
  pass(1.5);
  set_sail(anne, Mode::QUICK);
  pass(2.0);
  flow(anne).start_now();
  pass(1.0);
  flow(anne).quit();
  pass(2.0);
  ASSERT_EQ(flow(mary).status().state, OnlineState::HARBOUR);
  EXPECT_EQ(ask(anne, ask::SailParty())->left_out, (std::vector{Party::Member{"Mary", false, "sea"}}));
}

// Unlike a berth beside his party, in which his program has died.
TEST_F(Seats, AtSeaWaitUntilTheirCaptainWantsThem) {
  Player &anne = captain("Anne"), &mary = captain("Mary");
  for (Player* const player : {&anne, &mary}) start_flow(*player);
  form_party(anne, {&mary});
  pass(1.5);
  set_sail(anne, Mode::QUICK);
  ASSERT_LT(time_to(flow(mary), OnlineState::HARBOUR), 3.0);
  die(mary);
  start_flow(mary);
  ASSERT_LT(time_to(flow(mary), OnlineState::HARBOUR), 8.0);
  flow(anne).start_now();
  ASSERT_LT(time_to(flow(mary), OnlineState::PLAYING), 60.0);

  link_of(mary).cut(true);
  ASSERT_LT(time_to(flow(mary), OnlineState::ERROR), 30.0);
  flow(mary).quit();
  link_of(mary).cut(false);
  pass(8.0);
  EXPECT_EQ(flow(mary).status().state, OnlineState::TITLE);
  EXPECT_EQ(flow(mary).ship_at_sea(), Mode::QUICK);
}

// A match that goes badly is no better for it, and counts like any other.
TEST_F(Seats, AreNotSavedByPullingTheCable) {
  Player &anne = captain("Anne"), &mary = captain("Mary");
  ASSERT_NO_FATAL_FAILURE(go_to_sea({&anne, &mary}));
  Sim& first = sea().match->sim;
  Ship& hers = first.ships()[flow(anne).status().match.my_ship];
  Ship& marys = first.ships()[flow(mary).status().match.my_ship];
  link_of(anne).cut(true);
  flow(anne).quit();
  link_of(anne).cut(false);
  set_sail(anne, Mode::QUICK);
  EXPECT_LT(time_to(flow(anne), OnlineState::HARBOUR), 7.0);
  flow(anne).start_now();
  EXPECT_LT(time_to(flow(anne), OnlineState::PLAYING), 30.0);

  first.referee.eliminate(hers, &marys, Cause::SUNK);
  const auto end = [&](Sim& sea, Ship& winner) {
    for (Ship& ship : sea.ships()) {
      if (ship.afloat() && &ship != &winner) sea.referee.eliminate(ship, &winner, Cause::SUNK);
    }
    pass(3.0);
  };
  end(first, marys);
  Sim& second = server->lobby().rooms().back()->match->sim;
  end(second, second.ships()[flow(anne).status().match.my_ship]);
  const Profile profile = ask(anne, ask::GetProfile()).value();
  EXPECT_EQ(profile.quick.matches, 2);
  EXPECT_EQ(profile.quick.lost, 1);
  EXPECT_EQ(profile.quick.wins, 1);
}

}  // namespace
}  // namespace kav::service
