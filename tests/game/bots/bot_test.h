// A captain whose mind a test can read and change, on a sea laid out by hand.
#pragma once

#include <gtest/gtest.h>

#include "engine/exact.h"
#include "game/bots/bot_captain.h"
#include "tests/game/naval/sea.h"
#include "tests/game/world/maps.h"

namespace kav::bots {

class BotTest : public testing::Test {
 protected:
  using Vec2 = engine::Vec2;

  explicit BotTest(Mode mode = Mode::BR, const std::vector<std::pair<Vec2, double>>& islands = {},
                   Role role = Role::LOCAL)
      : sea(mode, 4, World(map_with(mode, islands)), role) {
    for (Ship& s : sim.ships()) {
      s.state.controller = Controller::BOT;
      place(s, {-2000.0f, 500.0f * static_cast<float>(s.id())});  // out of each other's sight
    }
    sea.storm.start();
    guild.tuning.hunt.duel_all_afloat = 0;  // or the few ships of a test would always duel
  }

  // Heading along +z, so that port looks along +x.
  static void place(Ship& s, const Vec2& pos, double yaw = 0.0) { s.teleport(pos, yaw); }

  // The captain sees the world as it is, and decides. The ships stay where they are.
  void decide(double interval = 0.5) {
    guild.now += interval;
    sim.seats.human_ships(guild.humans);
    captain.decide(b, interval);
  }
  // Files the ships by their places, which the questions for near ships rely on.
  void look_around(double seconds = 2.0) {
    for (Ship& s : sim.ships()) s.throttle = 0;
    sim.tick(STEP);
    for (double t = 0.0; t < seconds; t += 0.5) decide();
  }
  void storm_at(double seconds) { sea.storm.tick(seconds - sea.storm.elapsed()); }
  void attack_by(Ship& enemy) {
    b.attacker = &enemy;
    b.attack_at = b.hit_at = guild.now;
  }

  kav::Sea sea;
  Sim& sim = sea.sim;
  Guild guild{sim, sea.combat, sea.loot, sea.world, sea.storm, engine::Random()};
  BotCaptain captain{guild};
  Ship &ship = sim.ships()[1], &enemy = sim.ships()[2], &third = sim.ships()[3];
  Brain b{ship, Character{}};
};

}  // namespace kav::bots
