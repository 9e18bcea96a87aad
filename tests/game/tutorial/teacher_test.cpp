#include "game/tutorial/teacher.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "tests/game/tutorial/first_voyage.h"

namespace kav {
namespace {

using Goal = LessonGoal;
using Step = LessonStep;

// Does what the card says, and nothing else.
struct Pupil : FirstVoyage {
  explicit Pupil(std::string path = {}) : teacher(sea, *this, std::move(path)) {}

  bool has(Goal goal) const { return teacher.has_met(goal); }
  void fetch(LessonPrize prize) {
    if (const LootEntity* there = sea.loot().find(prize)) steer_to(engine::flat(there->pos), 2);
  }
  void fire_at_targets() {
    const LessonPlace place = sea.place(Step::CANNONS);
    for (Ship* target : {place.target, place.other}) {
      if (!target) continue;
      const bool to_port = glm::dot(target->pos2() - player.pos2(), player.port_beam()) > 0.0f;
      const Side side = to_port ? Side::PORT : Side::STARBOARD;
      orders.fire(side, {target->position(), target});
    }
  }
  void hook() {
    Ship& target = *sea.place(teacher.step()).target;
    const double away = engine::distance(target.pos2(), player.pos2());
    steer_to(target.pos2(), away > 45.0 ? 2 : 0);
    orders.harpoon(&target);
  }
  void obey() {
    const LessonPlace place = sea.place(teacher.step());
    const engine::Vec2 there = engine::flat(place.pos);
    teacher.eyes = {};
    if (teacher.state() != Teacher::State::STEP) return stop();
    switch (teacher.step()) {
      case Step::SAILS:
        return orders.steer(has(Goal::UP) ? 0 : 3, 0.0);
      case Step::HELM:
        if (!has(Goal::LEFT)) return orders.steer(2, -1.0);
        if (!has(Goal::RIGHT)) return orders.steer(2, 1.0);
        return steer_to(there, 2);
      case Step::LOOK:
        teacher.eyes = {.look_behind = true, .see_chart = !has(Goal::CHART)};
        return;
      case Step::LOOT:
        return engine::distance(there, player.pos2()) > 45.0 ? steer_to(there, 2) : stop();
      case Step::CANNONS:
        stop();
        return fire_at_targets();
      case Step::UPGRADE:
        teacher.eyes.see_chart = has(Goal::BLUE) && !has(Goal::LOG);
        return fetch(has(Goal::PURPLE) ? LessonPrize::LEVEL_UP : LessonPrize::CANNON);
      case Step::HARPOON:
        orders.cut(teacher.was_hooked());
        return teacher.was_hooked() ? stop() : hook();
      case Step::BOARDING:
        orders.cut(false);
        return hook();
      case Step::SHIELD:
        if (!has(Goal::CRATE)) return fetch(LessonPrize::SUPPLIES);
        stop();
        if (player.state.use_s > 0.0) return;
        orders.use_supply(has(Goal::SHIELD) ? SupplyAction::REPAIR : SupplyAction::SHIELD);
        return;
      case Step::SPYGLASS:
        teacher.eyes = {.hold_spyglass = true, .inspected = place.target};
        return;
      case Step::STORM:
        return steer_to(there, 3);
      case Step::ONLINE:
        return teacher.understood();
    }
  }
  bool learn(double seconds, const std::function<bool()>& enough) {
    return until(seconds, enough, [this] { obey(); });
  }

  Teacher teacher;
};

TEST(Teacher, WhoDoesWhatTheCardsSayIsReadyWithinTenMinutes) {
  const std::string path = fmt::format("{}/kav_lessons_{}.cfg", testing::TempDir(), getpid());
  std::filesystem::remove(path);
  {
    Pupil pupil(path);
    pupil.teacher.start();
    EXPECT_TRUE(pupil.learn(600.0, [&] { return pupil.teacher.state() == Teacher::State::READY; }))
        << "stuck in " << word(pupil.teacher.step());
  }
  EXPECT_EQ(load_progress(path),
            (LessonProgress{.offered = true, .done = true, .best_step = 12, .runs = 1, .last_step = 12}));
  {
    Pupil again(path);
    again.teacher.start(Step::LOOK);
  }
  EXPECT_EQ(load_progress(path),
            (LessonProgress{.offered = true, .done = true, .best_step = 12, .runs = 2, .exits = 1, .last_step = 2}))
      << "who knows it all has skipped nothing";
  std::filesystem::remove(path);
}

TEST(Teacher, WhoDoesNothingIsNudgedAndWhoSkipsAllGetsThere) {
  Pupil pupil;
  int nudges = 0;
  pupil.teacher.nudged.connect([&] { ++nudges; });
  pupil.teacher.start();
  pupil.run(24.9);
  EXPECT_EQ(nudges, 0);
  pupil.run(40.0);
  EXPECT_EQ(nudges, 1) << "once, until he gets on";
  for (std::size_t i = 0; i < STEP_WORDS.size(); ++i) {
    EXPECT_EQ(index_of(pupil.teacher.step()), i);
    pupil.teacher.skip_step();
    pupil.run(1.0);
  }
  EXPECT_EQ(pupil.teacher.state(), Teacher::State::READY);
  EXPECT_GE(pupil.player.level(), 2) << "he has all that he would have got";
}

TEST(Teacher, WhoHasBlunderedIntoTheLookoutNeedNotFindHerInTheSpyglass) {
  Pupil pupil;
  pupil.teacher.start(Step::SPYGLASS);
  const Ship& lookout = *pupil.sea.place(Step::SPYGLASS).target;
  pupil.teacher.eyes.hold_spyglass = true;
  pupil.run(1.0);
  EXPECT_TRUE(pupil.has(Goal::RAISE) && !pupil.has(Goal::SPOT));
  pupil.player.teleport(lookout.pos2() + lookout.port_beam() * 10.0f, lookout.yaw());
  pupil.run(0.1);
  EXPECT_TRUE(pupil.has(Goal::SPOT));
}

TEST(Teacher, WhoIsToldThatHeIsThereCanLootFromThere) {
  Pupil pupil;
  pupil.teacher.start(Step::LOOT);
  const engine::Vec2 chest = engine::flat(pupil.sea.place(Step::LOOT).pos);
  const engine::Vec2 outward = engine::normalized(pupil.player.pos2() - chest);
  const auto stop_at = [&](double away) {
    pupil.player.teleport(chest + outward * static_cast<float>(away), 0.0);
    pupil.run(4.0);
  };
  const auto sail_past = [&](double away) {
    pupil.player.teleport(chest + outward * static_cast<float>(away), 0.0);
    pupil.run(0.1);
    return pupil.has(Goal::REACH);
  };
  EXPECT_TRUE(sail_past(LOOT.cache_radius - 1.0));
  EXPECT_FALSE(sail_past(LOOT.cache_radius + 20.0)) << "he is to come back";
  stop_at(LOOT.cache_radius + 1.0);
  EXPECT_FALSE(pupil.has(Goal::REACH));
  stop_at(LOOT.cache_radius - 1.0);
  EXPECT_TRUE(pupil.has(Goal::REACH) && pupil.has(Goal::LOOT));
}

TEST(Teacher, AStepIsPraisedAndTheNextOneFollows) {
  Pupil pupil;
  pupil.teacher.start();
  ASSERT_TRUE(pupil.learn(60.0, [&] { return pupil.teacher.state() == Teacher::State::CELEBRATING; }));
  pupil.run(1.5);
  EXPECT_EQ(pupil.teacher.step(), Step::SAILS);
  pupil.run(0.2);
  EXPECT_EQ(pupil.teacher.step(), Step::HELM);
  EXPECT_EQ(pupil.teacher.state(), Teacher::State::STEP);
}

}  // namespace
}  // namespace kav
