// Evenings on which anything may happen to friends who sail together, in any order.
#include "engine/random.h"
#include "game/online/online_match.h"
#include "tests/service/evening.h"

namespace kav::service {
namespace {

class AnyEvening : public Evening {
 protected:
  struct Friend {
    std::string name;
    Player* player = nullptr;
    OnlineFlow* flow = nullptr;

    OnlineState state = OnlineState::TITLE;
    int notice = 0;        // the last one that he has read
    bool is_idle = true;   // when he is ashore
    bool leaves = false;   // by himself
    double away_s = 0.0;   // for so long his program sleeps yet
    double cut_s = 0.0;    // and his link to the server is gone
    double calm_s = 0.0;   // for so long all has been well
    double waits_s = 0.0;  // he could do nothing
    double called_s = 0.0;
    double harbour_s = 0.0;
  };
  static constexpr double MOST_WAIT_S = 90.0, MOST_CALM_WAIT_S = 40.0, MOST_CALL_S = 10.0, MOST_HARBOUR_S = 200.0;

  void gather(int count) {
    constexpr std::array NAMES{"Anne", "Mary", "Jack", "Grace", "Henry", "Ching", "Edward", "Jeanne"};
    for (int i = 0; i < count; ++i) {
      Friend& one = friends.emplace_back(Friend{.name = NAMES[static_cast<std::size_t>(i)]});
      one.player = &captain(one.name, one.name + ".cfg");
      one.flow = &start_flow(*one.player);
    }
    for (std::size_t i = 0; i < friends.size(); ++i) {
      for (std::size_t j = 0; j < i; ++j) befriend(*friends[i].player, *friends[j].player);
    }
  }
  void note(std::string_view what) { log += fmt::format("== {:.1f} s: {}\n", now_s, what); }
  std::string story() const {
    constexpr std::size_t MOST = 300;  // lines
    std::deque<std::string_view> lines;
    for (const std::string_view line : engine::split(log, '\n')) {
      if (line.starts_with("[net]")) continue;
      lines.push_back(line);
      if (lines.size() > MOST) lines.pop_front();
    }
    return fmt::format("\n{}", fmt::join(lines, "\n"));
  }

  void live(double seconds) {
    for (double t = 0.0; t < seconds && !HasFailure(); t += STEP) {
      clock.advance(STEP);
      now_s += STEP;
      mend();
      if (service) service->poll();
      for (Friend& one : friends) {
        if ((one.away_s -= STEP) > 0.0) continue;
        one.player->account.poll();
        one.flow->frame();
        look_at(one);
      }
      if (server) server->pass();
      gate->write();
    }
  }
  void mend() {
    if (!server && (server_gone_s -= STEP) <= 0.0) {
      note("the server is back");
      open_server(TICKET_KEY);
    }
    if (!service && (service_gone_s -= STEP) <= 0.0) {
      note("the service is back");
      start();
    }
    for (Friend& one : friends) {
      if (one.cut_s <= 0.0 || (one.cut_s -= STEP) > 0.0) continue;
      note(one.name + "'s link is back");
      link_of(*one.player).cut(false);
    }
  }

  // --- whether somebody is stuck -------------------------------------------------------------------------------------
  void look_at(Friend& one) {
    const OnlineStatus& status = one.flow->status();
    const OnlineState before = std::exchange(one.state, status.state);
    if (before != status.state) {
      note(fmt::format("{}: {}, {} {}", one.name, ONLINE_STATE_WORDS[status.state], status.notice.text,
                       status.state == OnlineState::ERROR ? status.error.text + ": " + status.error.detail : ""));
    }
    if (status.state == OnlineState::TITLE && before != OnlineState::TITLE && before != OnlineState::ERROR) {
      const bool is_told = status.notice.number != one.notice || status.sails_again;
      EXPECT_TRUE(one.leaves || is_told) << one.name << " is ashore and doesn't know why" << story();
    }
    if (!status.is_on()) one.notice = status.notice.number;
    one.leaves &= status.state == OnlineState::JOINING || before == status.state;

    const auto count = [](double& seconds, bool on) { seconds = on ? seconds + STEP : 0.0; };
    count(one.calm_s, server && service && one.cut_s <= 0.0);
    count(one.waits_s, !may_act(one));
    count(one.called_s, status.state == OnlineState::TITLE && one.is_idle && one.player->account.is_called());
    count(one.harbour_s, status.state == OnlineState::HARBOUR);
    const auto expect = [&](double seconds, double most, std::string_view what) {
      EXPECT_LT(seconds, most) << one.name << what << ONLINE_STATE_WORDS[status.state] << story();
    };
    expect(one.waits_s, MOST_WAIT_S, " is stuck: ");
    expect(std::min(one.waits_s, one.calm_s), MOST_CALM_WAIT_S, " is stuck though all is well: ");
    expect(std::min(one.called_s, one.calm_s), MOST_CALL_S, " doesn't follow his party: ");
    expect(one.harbour_s, MOST_HARBOUR_S, "'s harbour never sails: ");
  }
  bool may_act(const Friend& one) {
    const OnlineStatus& status = one.flow->status();
    switch (status.state) {
      case OnlineState::JOINING:
      case OnlineState::LOADING:
        return false;
      case OnlineState::HARBOUR:
      case OnlineState::COUNTDOWN:
      case OnlineState::PLAYING:
        return sails(one);
      case OnlineState::ERROR:
        return !status.error.text.empty() && status.can.retry;
      default:
        return true;
    }
  }
  // He sees his ship about where the server has it.
  bool sails(const Friend& one) {
    one.flow->match()->orders().steer(3, one.harbour_s > 20.0 ? 1.0 : 0.5);
    const Seat* const seat = seat_of(one);
    if (!seat) return false;
    const Ship& there = seat->room->match->sim.ships()[static_cast<std::size_t>(seat->ship)];
    return engine::distance(there.pos2(), one.flow->match()->match.sim.player()->pos2()) < 30.0;
  }
  const Seat* seat_of(const Friend& one) {
    const OnlineMatch* const match = one.flow->match();
    if (!server || !match) return nullptr;
    const std::string& name = match->match.sim.player()->state.name;  // he may be a guest
    for (Room* const room : server->lobby().rooms()) {
      for (const Seat& seat : room->captains()) {
        if (seat.captain->name == name && seat.is_his() && seat.peer() != 0) return &seat;
      }
    }
    return nullptr;
  }

  // --- what happens --------------------------------------------------------------------------------------------------
  Friend& anybody() { return friends[static_cast<std::size_t>(rng.whole(0, static_cast<int>(friends.size()) - 1))]; }
  Friend& anybody_but(const Friend& one) {
    Friend* other = &anybody();
    while (other == &one) other = &anybody();
    return *other;
  }
  template <class Ask>
  void ask_for(Friend& one, const Ask& what) {
    note(fmt::format("{} asks for {}", one.name, Ask::OP));
    one.player->account.ask(*one.player, what, [this, &one](const auto& answer) {
      if (!answer) note(fmt::format("{} is refused: {} {}", one.name, answer.error().err, answer.error().why));
    });
  }

  void happen() {
    Friend& one = anybody();
    if (one.away_s > 0.0) return;
    one.player->account.player_acted();
    const AccountState& account = one.player->state();
    const std::string& other = anybody_but(one).name;
    const Mode mode = rng.chance(0.9) ? Mode::QUICK : Mode::BR;
    const int what = rng.whole(0, 99);
    if (what < 4) {
      break_something(one);
    } else if (what < 16) {
      ask_for(one, ask::InviteToParty{other, mode});
    } else if (what < 26) {
      if (!account.invites.empty()) answer_invitation(one);
    } else if (what < 28) {
      ask_for(one, ask::LeaveParty());
    } else if (what < 30) {
      ask_for(one, ask::KickFromParty{other});
    } else if (what < 33) {
      ask_for(one, ask::PromoteInParty{other});
    } else if (what < 35) {
      if (const auto& party = anybody().player->state().party) ask_for(one, ask::AddFriend{party->code});
    } else if (what < 38) {
      using enum OnlineFlow::Pastime;
      const std::array pastimes{NONE, MENUS, MATCH};
      if (one.state == OnlineState::TITLE) pass_time(one, pastimes[static_cast<std::size_t>(rng.whole(0, 2))]);
    } else {
      press(one, mode);
    }
  }
  void pass_time(Friend& one, OnlineFlow::Pastime pastime) {
    one.is_idle = pastime == OnlineFlow::Pastime::NONE;
    one.flow->set_pastime(pastime);
  }
  void answer_invitation(Friend& one) {
    const std::string from = one.player->state().invites[0].from;
    if (rng.chance(0.2)) return ask_for(one, ask::DeclineInvite{from});
    one.leaves = true;
    ask_for(one, ask::JoinParty{from});
    one.flow->quit();  // as the menus do
  }
  // What his screen offers.
  void press(Friend& one, Mode mode) {
    OnlineFlow& flow = *one.flow;
    const AccountState& account = one.player->state();
    const OnlineStatus& status = flow.status();
    const bool gives_up = rng.chance(0.12);
    if (status.state == OnlineState::TITLE) {
      pass_time(one, OnlineFlow::Pastime::NONE);
      if (const auto ship = flow.ship_at_sea()) {
        note(fmt::format("{} {}", one.name, gives_up ? "leaves his ship" : "goes back to his ship"));
        one.leaves = gives_up;
        gives_up ? flow.leave_ship() : flow.play(one.name, *ship);
      } else if (!account.party) {
        note(one.name + " sails alone");
        flow.play(one.name, mode);
      } else if (account.leads_party()) {
        if (account.is_signed_in) ask_for(one, ask::SailParty{mode});
      } else if (account.call()) {
        note(one.name + " joins his party");
        flow.go_to_party();
      }
    } else if (status.state == OnlineState::ERROR && !gives_up) {
      note(one.name + " tries again");
      flow.retry();
    } else if (gives_up) {
      note(one.name + " quits");
      one.leaves = true;
      flow.quit();
    } else if (status.can.start_now) {
      note(one.name + " starts now");
      flow.start_now();
    } else if (status.can.back_to_harbour && status.state >= OnlineState::DEAD) {
      note(one.name + " goes back to the harbour");
      flow.back_to_harbour();
    } else if (status.is_in_match()) {
      fight(one);
    }
  }
  void fight(const Friend& one) {
    const Seat* const seat = seat_of(one);
    if (!seat || seat->room->is_harbour) return;
    Sim& sim = seat->room->match->sim;
    Ship& own = sim.ships()[static_cast<std::size_t>(seat->ship)];
    const bool ends = rng.chance(0.4);
    note(ends ? "a match ends" : one.name + " is sunk");
    const Ship& winner = rng.chance(0.5) ? own : sim.ships().back();
    for (Ship& ship : sim.ships()) {
      if (ends ? &ship != &winner : &ship == &own) sim.referee.eliminate(ship, nullptr, Cause::STORM);
    }
  }
  void break_something(Friend& one) {
    const double seconds = rng.chance(0.5) ? rng.real(0.5, 5.0) : rng.real(5.0, 45.0);
    switch (rng.whole(0, 5)) {
      case 0:
        note("the server is gone");
        server.reset();
        server_gone_s = rng.chance(0.5) ? 0.1 : seconds;
        return;
      case 1:
        note("the service is gone");
        service.reset();
        streams.cut();
        service_gone_s = rng.chance(0.9) ? seconds : 150.0;
        return;
      case 2:
        note(one.name + "'s program dies");
        return restart(one);
      case 3:
        note(one.name + "'s program sleeps");
        one.flow->away("background");
        one.away_s = seconds;
        return;
      default:
        note(one.name + "'s link is cut");
        one.cut_s = seconds;
        link_of(*one.player).cut(true);
    }
  }
  void restart(Friend& one) {
    flows.erase(one.player);
    links.erase(one.player);
    players.remove_if([&](const Player& player) { return &player == one.player; });
    Account::Setup setup{endpoint(), folder + "/" + one.name + ".cfg", "a-build"};
    one.player = &players.emplace_back(Dial::Ways{network, streams, clock}, std::move(setup));
    one.player->account.open();
    one = {.name = one.name, .player = one.player, .flow = &start_flow(*one.player)};
  }

  // Whatever has happened, all can sail together.
  void meet() {
    note("all meet");
    for (Friend& one : friends) {
      one.away_s = 0.0;
      one.cut_s = std::min(one.cut_s, 0.01);
    }
    server_gone_s = service_gone_s = 0.0;
    live(60.0);
    for (Friend& one : friends) {
      one.leaves = true;
      one.flow->leave_ship();
      pass_time(one, OnlineFlow::Pastime::MENUS);
      ask_for(one, ask::LeaveParty());
    }
    live(10.0);
    ask_for(friends[0], ask::OpenParty{Mode::QUICK});
    live(2.0);
    ASSERT_TRUE(friends[0].player->state().party) << story();
    for (Friend& one : friends) {
      pass_time(one, OnlineFlow::Pastime::NONE);
      one.player->account.player_acted();
      if (&one != &friends[0]) ask_for(one, ask::AddFriend{friends[0].player->state().party->code});
    }
    live(2.0);
    ask_for(friends[0], ask::SailParty{Mode::QUICK});
    live(3.0);
    for (const Friend& one : friends) {
      ASSERT_EQ(ONLINE_STATE_WORDS[one.state], "harbour") << one.name << story();
      EXPECT_EQ(one.flow->status().harbour.captains, std::ssize(friends)) << one.name << story();
    }
  }

  engine::Random rng;
  std::deque<Friend> friends;
  double now_s = 0.0, server_gone_s = 0.0, service_gone_s = 0.0;
};

// `--gtest_shuffle --gtest_repeat=100` plays other evenings, `--gtest_random_seed` one of them again.
TEST_F(AnyEvening, NobodyIsStuck) {
  rng = engine::Random(static_cast<std::uint64_t>(testing::UnitTest::GetInstance()->random_seed()));
  gather(rng.whole(2, 8));
  for (int i = 0; i < 150 && !HasFailure(); ++i) {
    happen();
    live(rng.chance(0.5) ? rng.real(0.0, 2.0) : rng.real(0.0, 20.0));
    if (i % 50 == 49 && !HasFailure()) meet();
  }
}

}  // namespace
}  // namespace kav::service
