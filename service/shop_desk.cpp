#include "service/shop_desk.h"

namespace kav::service {
namespace {

// A look takes a middling captain some ten evenings.
constexpr std::int64_t COINS_FOR_A_SHIP = 100, COINS_FOR_A_PLACE = 10;  // that he sinks; that is lost before his
constexpr std::int64_t TREASURE = 3000;                                 // for the last ship afloat of a battle royale

}  // namespace

// --- the shop -------------------------------------------------------------------------------------------------------

std::vector<std::string> ShopDesk::owned_by(CaptainId captain) {
  std::vector<std::string> looks;
  for (const auto& [look] : _hall.db.all<std::string>("SELECT look FROM looks WHERE captain = ?", captain)) {
    looks.push_back(look);
  }
  return looks;
}

Wallet ShopDesk::wallet_of(CaptainId captain) {
  const auto row =
      _hall.db.one<std::int64_t, std::int64_t>("SELECT earned, bought FROM captains WHERE id = ?", captain);
  return row ? Wallet{std::get<0>(*row), std::get<1>(*row)} : Wallet();
}

Catalogue ShopDesk::catalogue() const {
  Catalogue shop = _season.shop;
  shop.now = _hall.now();
  return shop;
}

AccountAnswer<Catalogue> ShopDesk::shop(Session& who, const ask::GetShop& /*what*/) {
  Catalogue shop = catalogue();
  if (!shop.hunt) return shop;
  shop.hunt->state = is_hunt_on() ? "open" : "over";
  const auto won = _hall.db.value<std::int64_t>("SELECT max(place) FROM hunters WHERE hunt = ?", _season.number);
  shop.hunt->left = std::max<std::int64_t>(0, shop.hunt->prizes - won);
  shop.hunt->full = shop.hunt->left == 0;
  shop.hunt->me = hunt_of(who.captain);
  return shop;
}

AccountAnswer<Done> ShopDesk::buy(Session& who, const ask::Buy& what) {
  if (what.once.empty()) return refuse("bad_request");
  const auto before =
      _hall.db.value<std::string>("SELECT item FROM purchases WHERE captain = ? AND once = ?", who.captain, what.once);
  if (!before.empty()) return before == what.item ? AccountAnswer<Done>() : refuse("bad_request");

  const Catalogue shop = catalogue();
  const std::vector<std::string> owned = owned_by(who.captain), looks = shop.looks_in(what.item);
  const auto price = price_for(shop, owned, what.item);
  const auto owns = [&](const std::string& look) { return std::ranges::count(owned, look) > 0; };
  if (!price) return refuse(std::ranges::all_of(looks, owns) ? "owned" : "not_found");
  if (*price != what.price) return refuse("price");
  const Wallet wallet = wallet_of(who.captain);
  if (wallet.total() < *price) return refuse("short");

  const std::int64_t from_earned = std::clamp<std::int64_t>(wallet.earned, 0, *price);
  _hall.db.run("UPDATE captains SET earned = earned - ?, bought = bought - ? WHERE id = ?", from_earned,
               *price - from_earned, who.captain);
  _hall.db.run("INSERT INTO purchases(captain, once, item, price, at) VALUES(?, ?, ?, ?, ?)", who.captain, what.once,
               what.item, *price, _hall.now());
  for (const std::string& look : looks) give(who.captain, look);
  _hall.touch(who.captain);
  return Done();
}

void ShopDesk::give(CaptainId captain, const std::string& look) {
  _hall.db.run("INSERT OR IGNORE INTO looks(captain, look) VALUES(?, ?)", captain, look);
}

AccountAnswer<Done> ShopDesk::wear(Session& who, const ask::Wear& what) {
  const std::vector<std::string> owned = owned_by(who.captain);
  for (const std::string& look : {what.ship, what.captain, what.crew}) {
    if (!look.empty() && look != CLASSIC && !std::ranges::count(owned, look)) return refuse("not_found");
  }
  const auto or_as_before = [](const std::string& look) { return look.empty() ? std::nullopt : std::optional(look); };
  _hall.db.run(
      "UPDATE captains SET ship_look = ifnull(?, ship_look), captain_look = ifnull(?, captain_look),"
      " crew_look = ifnull(?, crew_look) WHERE id = ?",
      or_as_before(what.ship), or_as_before(what.captain), or_as_before(what.crew), who.captain);
  _hall.touch(who.captain);
  return Done();
}

// --- matches --------------------------------------------------------------------------------------------------------

void ShopDesk::reward(CaptainId captain, const MatchReport& report, const MatchReport::Captain& his,
                      MatchGains& gains) {
  if (his.crew_sailed) return;  // or staying away would pay best
  gains.coins = COINS_FOR_A_SHIP * his.deeds.kills + COINS_FOR_A_PLACE * std::max(0, report.ships - his.place);
  if (gains.won && report.mode == Mode::BR) {
    gains.treasure = TREASURE;
    gains.hunted = count_win(captain);
  }
  const std::int64_t prize = gains.hunted ? gains.hunted->coins : 0;
  _hall.db.run("UPDATE captains SET earned = earned + ? WHERE id = ?", gains.coins + gains.treasure + prize, captain);
}

// Nothing unless he hunts, and hasn't won yet.
std::optional<MatchGains::Hunted> ShopDesk::count_win(CaptainId captain) {
  const Hunt::Mine mine = hunt_of(captain);
  if (!is_hunt_on() || !mine.joined || mine.place) return std::nullopt;
  MatchGains::Hunted now{.wins = mine.wins + 1, .goal = _season.shop.hunt->goal};
  const auto place = 1 + _hall.db.value<std::int64_t>("SELECT max(place) FROM hunters WHERE hunt = ?", _season.number);
  if (now.wins >= now.goal && place <= _season.shop.hunt->prizes) {
    const Catalogue::Item* const prize = _season.shop.item(_season.prize);
    const bool has_it = std::ranges::count(owned_by(captain), _season.prize) > 0;
    now.place = place;
    now.prize = has_it ? "coins" : _season.prize;
    now.coins = has_it && prize ? prize->price : 0;
    give(captain, _season.prize);
  }
  _hall.db.run("UPDATE hunters SET wins = ?, place = nullif(?, 0), prize = ? WHERE captain = ? AND hunt = ?", now.wins,
               now.place, now.prize, captain, _season.number);
  return now;
}

// --- the hunt -------------------------------------------------------------------------------------------------------

bool ShopDesk::is_hunt_on() const { return _season.shop.hunt && _hall.now() < _season.shop.hunt->until; }

Hunt::Mine ShopDesk::hunt_of(CaptainId captain) {
  const auto row = _hall.db.one<bool, bool, std::int64_t, std::int64_t, std::string>(
      "SELECT joined, seen, wins, place, prize FROM hunters WHERE captain = ? AND hunt = ?", captain, _season.number);
  if (!row) return {};
  const auto& [joined, seen, wins, place, prize] = *row;
  return {joined, seen, wins, place > 0 ? std::optional(place) : std::nullopt, prize};
}

AccountAnswer<ask::HuntRules::Reply> ShopDesk::rules(Session& /*who*/, const ask::HuntRules& /*what*/) {
  if (!_season.shop.hunt) return refuse("not_found");
  return ask::HuntRules::Reply{_season.shop.hunt->rules_version, _season.hunt_rules};
}

AccountAnswer<Done> ShopDesk::join_hunt(Session& who, const ask::JoinHunt& what) {
  if (!_season.shop.hunt) return refuse("not_found");
  if (!is_hunt_on()) return refuse("over");
  if (what.rules_version != _season.shop.hunt->rules_version) return refuse("rules");
  return note(who, "joined");
}

AccountAnswer<Done> ShopDesk::see_hunt(Session& who, const ask::SeeHunt& /*what*/) { return note(who, "seen"); }

AccountAnswer<Done> ShopDesk::note(Session& who, std::string_view what) {
  _hall.db.run("INSERT OR IGNORE INTO hunters(captain, hunt) VALUES(?, ?)", who.captain, _season.number);
  _hall.db.run(fmt::format("UPDATE hunters SET {} = 1 WHERE captain = ? AND hunt = ?", what), who.captain,
               _season.number);
  _hall.touch(who.captain);
  return Done();
}

void ShopDesk::fill(AccountMe& me, CaptainId captain) {
  me.coins = wallet_of(captain);
  me.owned = owned_by(captain);
  me.looks = _hall.outfit_of(captain);
  me.shop_version = _season.shop.version;
  if (_season.shop.hunt) me.hunt = hunt_of(captain);
}

}  // namespace kav::service
