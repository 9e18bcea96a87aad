// The game's menus: which screens there are, and which of them stands there follows from where the game is.
#pragma once

#include "game/menus/show/cabin.h"
#include "game/menus/show/hunt.h"
#include "game/menus/show/lesson_screens.h"
#include "game/menus/show/loading_screen.h"
#include "game/menus/show/party_invites.h"
#include "game/menus/show/pause_screens.h"
#include "game/menus/show/results_screen.h"
#include "game/menus/show/shop_counter.h"
#include "game/stage/show/play.h"

namespace kav {

class GameMenus {
 public:
  GameMenus(engine::Ui& ui, MenuAssets& assets, const LaunchOptions& options, const Machine& machine,
            const Quality& quality);

  void follow(const FlowState& flow, Play* play);  // when either has changed
  void show_results(MatchResults results);
  void frame(double dt, const Play* play);

  MenuLayer layer;
  Cabin cabin;
  NextVoyage voyage;
  PartyInvites invites;
  ShopCounter shop;
  HuntGuide hunt;
  SettingsScreen& settings;
  OfferScreen& offer;           // of the lessons
  bool offers_lessons = false;  // as soon as nothing else is asked on the title

 private:
  LoadingScreen& _loading;
  PauseScreen& _pause;
  CountdownScreen& _countdown;
  ResultsScreen& _results;
};

}  // namespace kav
