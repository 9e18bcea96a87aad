// The lesson sea with a scripted player, who has nothing but a captain's orders.
#pragma once

#include "engine/exact.h"
#include "engine/files.h"
#include "game/naval/ship_orders.h"
#include "game/tutorial/tutorial_sea.h"

namespace kav {

inline const Models& real_models() {
  static const Models models = Models::load(engine::Files()).value();
  return models;
}

struct FirstVoyage : Match {
  FirstVoyage()
      : Match({.mode = Mode::TUTORIAL, .seed = *mode_row(Mode::TUTORIAL).seed, .ships = mode_row(Mode::TUTORIAL).ships},
              real_models()) {
    sea.happened.connect([this](LessonNews what) { news.push_back(what); });
  }

  void begin(LessonStep next) {
    if (current) sea.end(*current);
    current = next;
    news.clear();
    sea.begin(next);
  }
  int heard(LessonNews what) const { return static_cast<int>(std::ranges::count(news, what)); }

  void run(double seconds) {
    for (int i = 0; i < std::lround(seconds / STEP); ++i) step();
  }
  // Acts before each step until it is done. False: it took too long.
  bool until(
      double seconds, const std::function<bool()>& done, const std::function<void()>& act = [] {}) {
    for (int i = 0; i < std::lround(seconds / STEP); ++i) {
      if (done()) return true;
      act();
      step();
    }
    return done();
  }
  bool until(
      double seconds, LessonNews what, const std::function<void()>& act = [] {}) {
    return until(
        seconds, [&] { return heard(what) > 0; }, act);
  }

  void stop() { orders.steer(0, 0.0); }
  void steer_to(const engine::Vec2& pos, int throttle = 3) {
    const double off_bow = engine::exact::signed_angle(player.heading(), pos - player.pos2());
    orders.steer(std::abs(off_bow) > 1.0 ? std::min(throttle, 1) : throttle, engine::clamp(2.0 * off_bow, -1.0, 1.0));
  }
  bool sail_to(const engine::Vec2& pos, double near, double seconds = 120.0) {
    return until(
        seconds, [&] { return engine::distance(player.pos2(), pos) <= near; }, [&] { steer_to(pos); });
  }
  bool sail_to(const LessonPlace& place) { return sail_to(engine::flat(place.pos), place.radius); }
  bool harpoon(Ship& target, double seconds = 60.0) {
    return until(seconds, LessonNews::HOOKED, [&] {
      steer_to(target.pos2(), engine::distance(target.pos2(), player.pos2()) > 45.0 ? 2 : 0);
      orders.harpoon(&target);
    });
  }
  Ship& ship(int seat) { return *sim.ship_by_id(seat); }

  Ship& player = *sim.player();
  TutorialSea sea{*this};
  DirectOrders orders{sim, combat, player};
  std::optional<LessonStep> current;
  std::vector<LessonNews> news;  // of the current lesson
};

}  // namespace kav
