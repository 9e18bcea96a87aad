// The sea on which a newcomer learns: an instructor who sails beside him, and targets that come when a lesson wants
// them. It stages each lesson, and tells what the player does with it. Cards, marks and the way from one lesson to the
// next are for whoever shows it.
#pragma once

#include "game/loot/lesson_loot.h"
#include "game/tutorial/practice_volleys.h"

namespace kav {

// In their order.
enum class LessonStep { SAILS, HELM, LOOK, LOOT, CANNONS, UPGRADE, HARPOON, BOARDING, SHIELD, SPYGLASS, STORM, ONLINE };
inline constexpr engine::Words<LessonStep> STEP_WORDS{"sails",   "helm",     "look",   "loot",     "cannons", "upgrade",
                                                      "harpoon", "boarding", "shield", "spyglass", "storm",   "online"};
constexpr std::string_view word(LessonStep step) { return STEP_WORDS[step]; }

// Where a lesson takes place, now.
struct LessonPlace {
  engine::Vec3 pos{0.0f};
  double radius = 0.0;
  Ship* target = nullptr;  // none: it isn't about a ship
  Ship* other = nullptr;   // a second one, as good as the first
};

// What the player has done, or what is done to him.
enum class LessonNews {
  HIT,         // a target, by his guns
  HOOKED,      // one, by his harpoon
  HOOKED_YOU,  // by the instructor
  CUT_FREE,
  BOARDING,
  BOARDED,  // and won
  VOLLEY_SOON,
  SHIELD_USED,
  REPAIRED,
};

class TutorialSea final : public MatchLesson, public engine::Listener {
 public:
  explicit TutorialSea(Match& match);  // in Mode::TUTORIAL. It is its lesson from now on
  ~TutorialSea() override;

  // One lesson at a time, and each once in a match.
  void begin(LessonStep step);  // gives the player what he needs for it, and lays out what belongs to it
  void skip(LessonStep step);   // gives him what he would have got
  void end(LessonStep step);
  LessonPlace place(LessonStep step) const;  // of one that was begun
  bool hook_player();                        // by the instructor, with a line that only holds. False: he can't

  engine::Signal<LessonNews> happened;  // in the lesson that is on
  engine::Signal<> stepped;             // after each step of the match

  Ship& instructor() const { return _instructor.ship; }
  const LessonLoot& loot() const { return _loot; }
  std::optional<Outlook> player_looks;  // none: along his bow. What he sees doesn't jump

  void tick(double dt) override;
  void after_step(double /*dt*/) override { stepped.emit(); }

 private:
  void listen();
  void crew_the_ships();
  void find_the_start();

  LessonPlace stage(LessonStep step);
  LessonPlace stage_helm() const;
  LessonPlace stage_cannons();
  LessonPlace stage_storm();
  LessonPlace show_ahead(int seat, double distance, double to_port_deg = 0.0);
  void show(Ship& target, const engine::Vec2& pos, const engine::Vec2& heading);
  void weaken_crew(Ship& target) const;

  bool is_target(const Ship& ship) const { return &ship != &_player && &ship != &_instructor.ship; }
  void tell(LessonNews news);
  void on_harpooned(const Harpooned& news);
  void on_line_cut(const LineCut& news);
  void on_battle_finished(Ship& winner, Ship& loser);
  void let_lines_slip();
  void hook_when_near();

  Match& _match;
  Ship& _player;
  OpenWater _water;
  Instructor _instructor;
  PracticeVolleys _volleys;
  LessonLoot _loot;

  std::optional<LessonStep> _step;  // that is on
  engine::ByKind<LessonStep, LessonPlace> _places;
  std::optional<double> _hook_at;  // match seconds: when the instructor's harpoon is due
  bool _was_hooked = false;        // by him, in this lesson
};

}  // namespace kav
