// Harbours and matches of a server, one after another, until the player is back on the title.
#pragma once

#include "game/online/online_flow.h"
#include "game/stage/show/harbour_ticks.h"
#include "game/stage/show/play.h"

namespace kav {

class OnlinePlay final : public Play, public engine::Listener {
 public:
  // Follows the way online, wherever that leads.
  OnlinePlay(const Stage& stage, OnlineFlow& online);
  ~OnlinePlay() override { _online.quit(); }

  ShownMatch* shown() override { return _shown.get(); }

  Mode mode() const override { return _online.status().mode; }
  Progress progress() const override;
  void begin() override {}  // the server does
  MatchResults results() override;
  void play_again() override { _online.back_to_harbour(); }
  bool is_done() override { return false; }
  void run(double dt) override;

 private:
  void show_match();
  void tell_news();

  const Stage _stage;
  OnlineFlow& _online;
  std::optional<HarbourTicks> _ticks;  // none: nothing is heard
  std::unique_ptr<ShownMatch> _shown;
  bool _has_begun = false;      // the match on the screen
  int _news_told;               // the number of the last
  std::pair<bool, bool> _told;  // whether the results on the screen have the table, and what the match has brought
};

}  // namespace kav
