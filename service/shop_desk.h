// Coins, looks, and the season's hunt.
#pragma once

#include "game/account/server_reports.h"
#include "service/hall.h"
#include "service/season.h"

namespace kav::service {

class ShopDesk {
 public:
  ShopDesk(Hall& hall, Season season) : _hall(hall), _season(std::move(season)) {}

  AccountAnswer<Catalogue> shop(Session& who, const ask::GetShop& what);
  AccountAnswer<Done> buy(Session& who, const ask::Buy& what);
  AccountAnswer<Done> wear(Session& who, const ask::Wear& what);

  AccountAnswer<ask::HuntRules::Reply> rules(Session& who, const ask::HuntRules& what);
  AccountAnswer<Done> join_hunt(Session& who, const ask::JoinHunt& what);
  AccountAnswer<Done> see_hunt(Session& who, const ask::SeeHunt& what);

  void reward(CaptainId captain, const MatchReport& report, const MatchReport::Captain& his, MatchGains& gains);
  void fill(AccountMe& me, CaptainId captain);

 private:
  Catalogue catalogue() const;  // as both sides reckon with it
  std::vector<std::string> owned_by(CaptainId captain);
  Wallet wallet_of(CaptainId captain);
  void give(CaptainId captain, const std::string& look);
  bool is_hunt_on() const;
  Hunt::Mine hunt_of(CaptainId captain);
  std::optional<MatchGains::Hunted> count_win(CaptainId captain);
  AccountAnswer<Done> note(Session& who, std::string_view what);

  Hall& _hall;
  const Season _season;
};

}  // namespace kav::service
