// The sea on which a newcomer learns: an instructor who sails beside him, and targets that come when a lesson wants
// them. It stages each lesson, and tells what the player does with it. Cards, marks and the way from one lesson to the
// next are for whoever shows it.
#pragma once

#include "game/match/match.h"

namespace kav {

// In their order.
enum class LessonStep { SAILS, HELM, LOOK, LOOT, CANNONS, UPGRADE, HARPOON, BOARDING, SHIELD, SPYGLASS, STORM, ONLINE };
inline constexpr std::array<std::string_view, 12> STEP_WORDS{"sails",   "helm",     "look",    "loot",
                                                             "cannons", "upgrade",  "harpoon", "boarding",
                                                             "shield",  "spyglass", "storm",   "online"};
constexpr std::string_view word(LessonStep step) { return STEP_WORDS[static_cast<std::size_t>(step)]; }

// Where a lesson takes place, now.
struct LessonPlace {
  engine::Vec3 pos{0.0f};
  double radius = 0.0;
  Ship* target = nullptr;  // none: it isn't about a ship
};

// What the player has done, or what is done to him.
enum class LessonNews {
  HOOKED,      // a target, by his harpoon
  SLIPPED,     // that line has come loose
  HOOKED_YOU,  // by the instructor
  CUT_FREE,
  BOARDING,
  BOARDED,  // and won
  BOARDING_LOST,
  HIT_PORT,  // a target, by a gun on that side
  HIT_STARBOARD,
  LOOTED,
  SHIELD_USED,
  REPAIRED,
  LEVEL,
  UPGRADED,
  SPOTTED,
  STORM_IN,  // inside its circle, where it is safe
  STORM_OUT,
  VOLLEY_SOON,
  VOLLEY,
};

class TutorialSea final : public MatchLesson, public engine::Listener {
 public:
  explicit TutorialSea(Match& match);  // in Mode::TUTORIAL. It is its lesson from now on
  ~TutorialSea() override;

  void begin(LessonStep step);  // gives the player what he needs for it, and lays out what belongs to it
  void skip(LessonStep step);   // gives him what he would have got
  void end(LessonStep step);
  LessonPlace place(LessonStep step) const;  // of one that was begun
  bool hook_player();                        // by the instructor, with a line that only holds. False: he can't

  engine::Signal<LessonStep, LessonNews> happened;
  engine::Signal<> stepped;  // after each step of the match

  Ship& instructor() const { return *_instructor; }

  void tick(double dt) override;
  void after_step(double dt) override { stepped.emit(); }

 private:
  Match& _match;
  Ship* _instructor = nullptr;
};

}  // namespace kav
