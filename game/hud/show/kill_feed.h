// Who sank whom, and who has become legendary. What the player sinks himself has a banner instead.
#pragma once

#include "game/hud/show/news_column.h"

namespace kav {

class KillFeed : public engine::Listener {
 public:
  explicit KillFeed(const HudBase& base);
  void listen(MatchEvents& events);
  void place();
  void frame(const HudFrame& frame);

 private:
  void on_eliminated(const Elimination& news);
  void on_leveled_up(Ship& ship, int level);

  const HudBase _base;
  NewsColumn _column;
};

}  // namespace kav
