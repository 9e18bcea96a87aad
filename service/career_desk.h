// What captains have done: matches are counted here, and turned into ratings, boards, badges and coins.
#pragma once

#include "game/account/server_reports.h"
#include "service/hall.h"

namespace kav::service {

class ShopDesk;

class CareerDesk {
 public:
  CareerDesk(Hall& hall, ShopDesk& shop) : _hall(hall), _shop(shop) {}

  AccountAnswer<Profile> profile(Session& who, const ask::GetProfile& what);
  AccountAnswer<Leaderboard> board(Session& who, const ask::GetBoard& what);

  void count(const MatchReport& report);  // once, however often it is told
  void pass();
  void fill(AccountSync& sync, CaptainId captain);

 private:
  using Counters = std::map<std::string, std::int64_t, std::less<>>;  // deeds, by name

  void add_career(CaptainId captain, Mode mode, const MatchReport::Captain& his);
  void tell_gains(CaptainId captain, const MatchReport& report, const MatchReport::Captain& his,
                  const Standing& before);

  Counters deeds_in(CaptainId captain, const MatchReport& report, const MatchReport::Captain& his);
  Counters deeds_of(CaptainId captain);
  std::vector<BadgeWords> add_deeds(CaptainId captain, const MatchReport& report, const MatchReport::Captain& his);

  CareerTotals totals_of(CaptainId captain, Mode mode);
  Standing standing_of(CaptainId captain);
  std::int64_t place_for(Ranking board, std::int64_t value);

  Hall& _hall;
  ShopDesk& _shop;
};

}  // namespace kav::service
