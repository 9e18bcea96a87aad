// The harpoon lines between ships: who is tied to whom, how the crews cut, how the reels pull.
//
// Keeps the lines and moves the ships they tie. Signals, reloads and boarding follow from what it answers and are
// Combat's business. The lists are short, so every question simply walks them.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "game/naval/kav_ship.h"

namespace kav {

class Seats;

struct HarpoonLine {
  Ship* attacker = nullptr;
  Ship* victim = nullptr;
  int level = 1, launcher = 0;
  double hp = 0.0, hp_max = 0.0;
  double length = 0.0;           // m
  double attached_at = 0.0;      // combat clock
  engine::Vec3 hit_local{0.0f};  // where it struck, in the victim's frame
  double told_at = 0.0;          // on a replica: when its server last told of it

  bool is(const HarpoonLine& other) const {  // however it has changed
    return attacker == other.attacker && victim == other.victim && launcher == other.launcher;
  }
};

// Two ships that at least one line ties.
struct LinePair {
  Ship* attacker = nullptr;  // of the oldest line
  Ship* victim = nullptr;
  double since = 0.0;                  // when that line attached
  double sep = 0.0;                    // m, the distance of the centres that the reel works toward
  double tension = 0.0;                // 0 to 1
  double reel = 0.0, reel_base = 0.0;  // m/s: of the last step, and but for a stall
  double stall_until = 0.0;
  bool fleeing = false;
  bool holds = false;  // no more: it neither reels nor leads to a boarding
};

// How the lines stand for one ship. Reel, gap and stall are those of the pair that boards first.
struct LineStatus {
  int count = 0, lines_out = 0;
  double hp = 0.0, hp_max = 0.0;
  bool cutting = false, fleeing = false;
  double reel_speed = 0.0, gap = 0.0, stalled = 0.0;
  double eta_board = engine::INF, eta_cut = engine::INF;
};

// The clear water between two hulls in metres, negative when they overlap.
double hull_gap(const Ship& a, const Ship& b);

class HarpoonLines {
 public:
  HarpoonLines();

  const std::vector<HarpoonLine>& lines() const { return _lines; }  // oldest first
  const std::vector<LinePair>& pairs() const { return _pairs; }
  bool held(const Ship& ship) const;
  bool held_by(const Ship& ship, const Ship& attacker) const;
  bool held_by_other(const Ship& ship, const Ship& other) const;
  bool linked(const Ship& a, const Ship& b) const;
  unsigned launchers_in_use(const Ship& attacker) const;  // a bit for each with a line out
  LineStatus status(const Ship& ship, double now) const;

  const HarpoonLine& attach(Ship& attacker, Ship& victim, int launcher, const engine::Vec3& pos, double now);
  // One that only holds, and so do all others between the two as long as they are tied.
  const HarpoonLine& attach_holding(Ship& attacker, Ship& victim, int launcher, const engine::Vec3& pos, double hp,
                                    double now);
  void drop_lines_of(const Ship& ship);  // on it and from it

  // The step in its order. Results are good until the next call.
  void drop_idle();                                         // lines on or from a ship that is in a deck battle or gone
  std::span<const HarpoonLine> cut(double dt, double now);  // the lines cut through
  std::span<const LinePair> reel(double dt, double now);    // the pairs close enough to board

  // A towed ship's hit on its tower holds up the reel. Seconds until it runs again, 0 when the hit doesn't count.
  double stall(const Ship& shooter, const Ship& struck, double now);

  // --- on a replica (harpoon_lines_replica.cpp): its server's events act at once, and what its snapshots tell corrects
  // what no event has told
  const HarpoonLine* net_attach(HarpoonLine line, double now);  // nothing when it is there already
  std::optional<HarpoonLine> net_cut(const Ship& victim, const Ship& attacker);
  void net_set_lines(std::span<const HarpoonLine> lines, std::span<const LinePair> pairs, const Seats& seats,
                     double now);

 private:
  LinePair* pair_of(const Ship& a, const Ship& b);  // nullptr: nothing ties them
  const HarpoonLine& add(HarpoonLine line);
  void heed(const HarpoonLine& told, double now);
  void add_next_boarding(LineStatus& status, const Ship& ship, double now) const;
  void remove(std::size_t index);
  void wear_down_lines_on(const Ship& victim, double dt, double now);
  void follow_lines(LinePair& pair) const;
  void pull(LinePair& pair, double dt, double now);

  std::vector<HarpoonLine> _lines;
  std::vector<LinePair> _pairs;
  std::vector<HarpoonLine> _cut;
  std::vector<LinePair> _close;
  std::vector<double*> _strengths;
  std::vector<HarpoonLine> _rumours;  // on a replica: that snapshots show, and no event has told of
};

}  // namespace kav
