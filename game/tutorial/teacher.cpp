#include "game/tutorial/teacher.h"

#include "engine/log.h"

namespace kav {
namespace {

using Goal = LessonGoal;
using Step = LessonStep;

constexpr double SAILING_MPS = 2.5, STOPPED_MPS = 1.5;
constexpr double RUDDER_ON = 0.45, RUDDER_HOLD_S = 0.3;
constexpr double SPYGLASS_S = 0.8, INSIDE_S = 1.0;
constexpr double ALONGSIDE_M = 20.0;  // the spyglass looks past a ship as near as that
constexpr double HOOK_AFTER_S = 9.0;  // the instructor's harpoon, should nothing else have led to it
constexpr double CELEBRATION_S = 1.6, NUDGE_S = 25.0;

constexpr std::array SAILS_GOALS{Goal::UP, Goal::STOP}, LOOK_GOALS{Goal::BEHIND, Goal::CHART};
constexpr std::array LOOT_GOALS{Goal::REACH, Goal::LOOT}, HARPOON_GOALS{Goal::HOOK, Goal::CUT};
constexpr std::array BOARDING_GOALS{Goal::HOOK, Goal::WIN}, SPYGLASS_GOALS{Goal::RAISE, Goal::SPOT};
constexpr std::array HELM_GOALS{Goal::LEFT, Goal::RIGHT, Goal::RING};
constexpr std::array CANNON_GOALS{Goal::PORT, Goal::STARBOARD, Goal::HIT};
constexpr std::array UPGRADE_GOALS{Goal::PURPLE, Goal::BLUE, Goal::LOG};
constexpr std::array SHIELD_GOALS{Goal::CRATE, Goal::SHIELD, Goal::REPAIR};
constexpr std::array STORM_GOALS{Goal::INSIDE}, ONLINE_GOALS{Goal::OK};

}  // namespace

std::span<const LessonGoal> goals_of(LessonStep step) {
  const engine::ByKind<LessonStep, std::span<const Goal>> all{
      {SAILS_GOALS, HELM_GOALS, LOOK_GOALS, LOOT_GOALS, CANNON_GOALS, UPGRADE_GOALS, HARPOON_GOALS, BOARDING_GOALS,
       SHIELD_GOALS, SPYGLASS_GOALS, STORM_GOALS, ONLINE_GOALS}};
  return all[step];
}

Teacher::Teacher(TutorialSea& sea, Match& match, std::string progress_path)
    : _sea(sea),
      _match(match),
      _player(*match.sim.player()),
      _progress_path(std::move(progress_path)),
      _progress(load_progress(_progress_path)) {
  sea.stepped.connect<&Teacher::on_step>(*this);
  sea.happened.connect<&Teacher::on_news>(*this);
  match.events.fired.connect<&Teacher::on_fired>(*this);
}

Teacher::~Teacher() {
  if (!_runs || _state == State::READY) return;
  ++_progress.exits;
  _progress.last_step = static_cast<int>(_step);
  _progress.skipped = !_progress.done;
  save_progress(_progress_path, _progress);
}

void Teacher::start(Step step) {
  _runs = true;
  _progress.offered = true;
  ++_progress.runs;
  save_progress(_progress_path, _progress);
  enter(step);
}

void Teacher::on_step() {
  if (!_runs || _state == State::READY) return;
  _state_s += STEP;
  if (_state == State::CELEBRATING) {
    if (_state_s >= CELEBRATION_S) advance();
    return;
  }
  _progress_s += STEP;
  const std::uint32_t before = _met;
  look_at_goals();
  if (_met != before) {
    _progress_s = 0.0;
    _has_nudged = false;
    changed.emit();
  }
  const auto goals = goals_of(_step);
  if (std::ranges::all_of(goals, [this](Goal goal) { return has_met(goal); }) && may_go_on()) return celebrate();
  if (_has_nudged || _progress_s < NUDGE_S) return;
  _has_nudged = true;
  nudged.emit();
}

// Nobody is praised behind his sea chart, or in the middle of a deck battle.
bool Teacher::may_go_on() const {
  return !eyes.see_chart && !(_step == Step::BOARDING && _match.boarding.is_active(_player));
}

// --- the goals -------------------------------------------------------------------------------------------------------

void Teacher::meet(Goal goal, bool on) {
  if (!on || has_met(goal)) return;
  _met |= bit(goal);
  engine::log("[tutorial] {}: {} of {} goals", word(_step), std::popcount(_met), goals_of(_step).size());
}

void Teacher::look_at_goals() {
  const double speed = std::abs(_player.speed);
  const auto hold = [](double& seconds, bool on) {
    if (on) seconds += STEP;
    return seconds;
  };
  const auto is_there = [this] {
    const LessonPlace place = _sea.place(_step);
    return engine::distance(engine::flat(place.pos), _player.pos2()) <= place.radius;
  };
  switch (_step) {
    case Step::SAILS:
      meet(Goal::UP, _player.throttle >= 2 && speed >= SAILING_MPS);
      meet(Goal::STOP, has_met(Goal::UP) && _player.throttle <= 0 && speed <= STOPPED_MPS);
      break;
    case Step::HELM:
      meet(Goal::LEFT, hold(_left_s, _player.rudder <= -RUDDER_ON) >= RUDDER_HOLD_S);
      meet(Goal::RIGHT, hold(_right_s, _player.rudder >= RUDDER_ON) >= RUDDER_HOLD_S);
      meet(Goal::RING, is_there());
      break;
    case Step::LOOK:
      meet(Goal::BEHIND, eyes.look_behind);
      meet(Goal::CHART, eyes.see_chart);
      break;
    case Step::LOOT:
      meet(Goal::LOOT, _sea.loot().taken(LessonPrize::FIRST_GEAR));
      if (has_met(Goal::LOOT) || is_there()) {
        meet(Goal::REACH);
      } else {
        _met &= ~bit(Goal::REACH);  // who sails past is to come back, not to stop
      }
      break;
    case Step::UPGRADE:
      meet(Goal::PURPLE, _sea.loot().taken(LessonPrize::CANNON));
      meet(Goal::BLUE, _sea.loot().taken(LessonPrize::LEVEL_UP) || _player.state.level >= 2);
      meet(Goal::LOG, eyes.see_chart);
      break;
    case Step::HARPOON:
      if (has_met(Goal::HOOK)) _hooked_s += STEP;
      if (_hooked_s < HOOK_AFTER_S || _has_asked_for_hook || _was_hooked) break;
      _has_asked_for_hook = _sea.hook_player();
      break;
    case Step::SHIELD:
      meet(Goal::CRATE, _sea.loot().taken(LessonPrize::SUPPLIES) ||
                            std::ranges::any_of(_player.state.supplies, [](int count) { return count > 0; }));
      break;
    case Step::SPYGLASS: {
      const Ship* const lookout = _sea.place(_step).target;
      const bool is_alongside = engine::distance(lookout->pos2(), _player.pos2()) <= ALONGSIDE_M;
      meet(Goal::RAISE, eyes.inspected == lookout || hold(_spyglass_s, eyes.hold_spyglass) >= SPYGLASS_S);
      meet(Goal::SPOT, eyes.inspected == lookout || (is_alongside && has_met(Goal::RAISE)));
      break;
    }
    case Step::STORM: {
      const Storm& storm = _match.storm;
      const bool is_inside = engine::distance(storm.safe_center(), _player.pos2()) <= storm.safe_radius();
      _inside_s = is_inside ? _inside_s + STEP : 0.0;
      meet(Goal::INSIDE, _inside_s >= INSIDE_S);
      break;
    }
    case Step::ONLINE:
      meet(Goal::OK, _understood);
      break;
    case Step::CANNONS:
    case Step::BOARDING:
      break;  // what happens there is told
  }
}

void Teacher::on_news(LessonNews news) {
  const bool is_first_hook = news == LessonNews::HOOKED_YOU && !std::exchange(_was_hooked, true);
  if (!_runs || _state != State::STEP) return;
  const std::uint32_t before = _met;
  const auto in = [this](Step step) { return _step == step; };
  switch (news) {
    case LessonNews::HIT:
      meet(Goal::HIT, in(Step::CANNONS));
      break;
    case LessonNews::HOOKED:
      meet(Goal::HOOK, in(Step::HARPOON) || in(Step::BOARDING));
      break;
    case LessonNews::CUT_FREE:
      meet(Goal::HOOK, in(Step::HARPOON));
      meet(Goal::CUT, in(Step::HARPOON));
      break;
    case LessonNews::BOARDING:
      meet(Goal::HOOK, in(Step::BOARDING));
      break;
    case LessonNews::BOARDED:
      meet(Goal::HOOK, in(Step::BOARDING));
      meet(Goal::WIN, in(Step::BOARDING));
      break;
    case LessonNews::SHIELD_USED:
      meet(Goal::CRATE, in(Step::SHIELD));
      meet(Goal::SHIELD, in(Step::SHIELD));
      break;
    case LessonNews::REPAIRED:
      meet(Goal::CRATE, in(Step::SHIELD));
      meet(Goal::REPAIR, in(Step::SHIELD));
      break;
    default:
      break;
  }
  if (_met != before || is_first_hook) changed.emit();
}

void Teacher::on_fired(const Broadside& broadside) {
  if (!_runs || _state != State::STEP || _step != Step::CANNONS || &broadside.ship != &_player) return;
  meet(broadside.side == Side::PORT ? Goal::PORT : Goal::STARBOARD);
  changed.emit();
}

// --- from step to step ----------------------------------------------------------------------------------------------

void Teacher::enter(Step step) {
  _step = step;
  _state = State::STEP;
  _met = 0;
  _state_s = _progress_s = 0.0;
  _has_nudged = _has_asked_for_hook = _understood = false;
  _left_s = _right_s = _spyglass_s = _inside_s = _hooked_s = 0.0;
  _sea.begin(step);
  engine::log("[tutorial] step {}: {}", index_of(step) + 1, word(step));
  changed.emit();
}

void Teacher::celebrate() {
  _state = State::CELEBRATING;
  _state_s = 0.0;
  const int number = static_cast<int>(_step) + 1;
  _progress.best_step = std::max(_progress.best_step, number);
  _progress.last_step = number;
  save_progress(_progress_path, _progress);
  changed.emit();
}

void Teacher::advance() {
  _sea.end(_step);
  if (_step != Step::ONLINE) return enter(static_cast<Step>(static_cast<int>(_step) + 1));
  _state = State::READY;
  _progress.done = true;
  _progress.skipped = false;
  _progress.last_step = static_cast<int>(STEP_WORDS.size());
  save_progress(_progress_path, _progress);
  changed.emit();
}

void Teacher::skip_step() {
  if (!_runs || _state == State::READY) return;
  if (_state == State::STEP) _sea.skip(_step);
  advance();
}

}  // namespace kav
