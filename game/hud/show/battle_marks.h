// What is written over people who fight on deck: their health, whose crew they are, what each blow takes, and how the
// battles of others begin and end.
#pragma once

#include "game/hud/show/bars.h"
#include "game/hud/show/hud_frame.h"

namespace kav {

class BattleMarks : public engine::Listener {
 public:
  explicit BattleMarks(const HudBase& base);
  void listen(MatchEvents& events);
  void frame(const HudFrame& frame);

 private:
  // Words that rise from a place in the world.
  struct Word {
    engine::Label* label;
    engine::Vec3 from{0.0f};
    double age = engine::INF;  // s; negative until it is due
    double life = 0.0;
  };

  void on_started(const Battle& battle);
  void on_round(const Battle& battle);
  void on_finished(Ship& winner, Ship& loser);
  void say(const engine::Vec3& from, std::string_view text, engine::TextStyleRef style, double delay, double life);
  void tell_blow(const Battle& battle, const BattleHit& hit, const engine::Vec3& aside, double delay);
  void tell_losses(const Battle& battle, BattleSide side, double lost, bool killed);

  bool is_players(const Battle& battle) const;
  bool is_told_of(const Battle& battle) const;  // how it begins and ends
  engine::Vec2 scale_at(const engine::Vec3& place) const;
  engine::Vec3 over_head(const Battle& battle, BattleSide side, int fighter) const;
  engine::Vec3 over_crew(const Battle& battle, BattleSide side) const;
  std::optional<engine::Vec2> below_crew(const Battle& battle, BattleSide side) const;  // on the canvas

  void show_crew(const Battle& battle, BattleSide side);
  void show_names(const Battle* battle);  // of the ship that is followed
  void show_name(engine::Label& label, const Battle& battle, BattleSide side, engine::Vec2 at,
                 const std::optional<engine::Vec2>& foes);
  void move_words(double dt);

  const HudBase _base;
  engine::Control& _layer;
  std::array<MiniBar*, 24> _bars;
  std::size_t _bars_used = 0;
  engine::Label &_attackers_name, &_defenders_name;
  std::array<Word, 24> _words;
  std::size_t _next_word = 0;
};

}  // namespace kav
