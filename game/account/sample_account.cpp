/*
 * Builds one invented captain's account in memory and answers requests about it, all from fixed
 * figures. sample_account() fills an AccountState and puts an answer function beside it. Some
 * answers change the state they are handed, as for purchases, looks and parties; others are built
 * anew by the sample functions. sample_standing() feeds the profile, the boards and the state, so
 * they show the same rating and places. Neither the real clock nor chance plays a part, so the
 * figures are the same on each run.
 */
#include "game/account/sample_account.h"

#include "game/account/badge_words.h"

namespace kav {
namespace {

// This is the catalogue's clock, too. price_for() measures offers against Catalogue::now, so one
// that lasts until NOW + 9 * DAY_S stays open however late the program runs.
constexpr std::int64_t NOW = 1'798'761'600, DAY_S = 86'400;
// ROWS must not fall below his worst place in sample_standing(), 52, or that board would lack his
// own row.
constexpr std::int64_t RANKED = 1842, ROWS = 65;
// The order counts: sample_account() makes friends of the first 12, while the last two, Ysolde and
// Hook 7, are still asking to be.
constexpr std::array<std::string_view, 14> NAMES{
    "Ottoline",      "Pellwick",  "Mary Hawkridge",   "Juno",   "Grisk",      "Wilhelmina Worm", "Bo",
    "Captain Quill", "Saltbeard", "MMMMMMMMMMMMMMMM", "Ferren", "Old Tobias", "Ysolde",          "Hook 7"};

// Wins, sunk, matches and kd100 stand again in the br figures of sample_profile(), so a change
// here has to be made there as well.
Standing sample_standing() {
  return {.rating = 321,
          .places = {37, 52, 29},
          .of = 10,
          .ranked = RANKED,
          .level = 3,
          .wins = 4,
          .sunk = 96,
          .matches = 38,
          .kd100 = 282};
}

// He stands on each board where his standing has him; the better the place of another, the more he has.
Leaderboard sample_board(Ranking ranking) {
  const Standing me = sample_standing();
  const std::int64_t own = me.places[ranking], rating = *me.rating;
  // Rounds mine * own / place up, so at his own place the result is exactly his own figure, and a
  // better place never has less. On the rating board, where own is 29 and he has 321, place 28
  // gets (9309 + 27) / 28 = 333 and place 1 gets 9309.
  const auto at = [own](std::int64_t place, std::int64_t mine) { return (mine * own + place - 1) / place; };
  // These three must stand in the same order as the places in sample_standing(), as one ranking
  // picks from both.
  const std::int64_t value = ByRanking{me.wins, me.sunk, rating}[ranking];
  // The goal is the place just above his, with the value its row gets from the same formula: 28
  // and 333 on the rating board. His place has to be 2 or worse, since at() divides by own - 1.
  Leaderboard board{.ranked = RANKED, .me = me, .moved = 3, .next = Leaderboard::Goal{own - 1, at(own - 1, value)}};
  for (std::int64_t place = 1; place <= ROWS; ++place) {
    // Place 1 takes NAMES[1], Pellwick; Ottoline comes at place 14, and from 15 on the names
    // repeat.
    std::string name(NAMES[static_cast<std::size_t>(place) % NAMES.size()]);
    if (place == own) name = "Ann Blackwater";
    // Others move between -2 and 2 places. Their kd100 falls by 4 a place: on the rating board
    // from 394 at the top to 138 in row 65.
    board.rows.push_back({.place = place,
                          .name = std::move(name),
                          .wins = at(place, me.wins),
                          .sunk = at(place, me.sunk),
                          .rating = at(place, rating),
                          .matches = at(place, me.matches),
                          .kd100 = *me.kd100 + 4 * (own - place),
                          .moved = place == own ? board.moved : place % 5 - 2,
                          .is_friend = place % 7 == 1,
                          .is_me = place == own});
  }
  return board;
}

// The bundle costs 20'000, its two looks apart 24'000. For a captain who owns the kraken,
// price_for() takes 12'000 off the bundle, so it costs him 8'000, and so does Davy Jones alone.
Catalogue sample_shop() {
  return {
      .version = 1,
      .items = {{.id = "kraken", .name = "Kraken", .price = 12'000},
                {.id = "davy_jones", .name = "Davy Jones", .price = 12'000, .is_new = true, .until = NOW + 9 * DAY_S}},
      .bundles = {{.id = "deep", .name = "The Deep", .items = {"kraken", "davy_jones"}, .price = 20'000}},
      .featured = {"deep", "davy_jones", "kraken"},
      .now = NOW,
      .hunt = Hunt{.until = NOW + 9 * DAY_S, .goal = 20, .prizes = 100, .left = 63, .rules_version = 1}};
}

}  // namespace

// The figures hang together: in br he lost 38 - 4 = 34 ships, and kd100 is a hundred times the
// kills for each loss, rounded, so 96 / 34 gives 282 and 39 / 21 gives 186.
Profile sample_profile() {
  Profile profile{
      .name = "Ann Blackwater",
      .standing = sample_standing(),
      .br = {.matches = 38,
             .wins = 4,
             .top3 = 9,
             .top10 = 17,
             .kills = 96,
             .items = 612,
             .lost = 34,
             .best_place = 1,
             .most_kills = 4,
             .kd100 = 282,
             .afloat_s = 47100.0,
             .best_level = 4},
      .quick = {.matches = 21,
                .top3 = 4,
                .top10 = 13,
                .kills = 39,
                .items = 188,
                .lost = 21,
                .best_place = 2,
                .most_kills = 3,
                .kd100 = 186,
                .afloat_s = 10080.0,
                .best_level = 4},
      .rivals = {{"Ottoline", 7, 4}, {"Pellwick", 5, 6}, {"Mary Hawkridge", 3, 3}, {"Juno", 2, 0}, {"Grisk", 1, 2}},
      .earned = {"first_blood", "level2", "level3", "gold_ship", "win_br", "podium", "regular", "rival_sunk",
                 "no_friends", "captain_hunter", "iron_shield", "shipwright"},
      .progress = {{"old_salt", 59, 100}, {"nemesis", 3, 5}, {"treasure_hunter", 74, 100}, {"hooked", 19, 25}},
      .badges = Profile::Badges{.version = 1}};
  // The badges must have a value before their list is filled, hence the Badges in the initializer
  // above.
  const auto words = badge_words();
  profile.badges->list.assign(words.begin(), words.end());
  return profile;
}

// Rating and place end where sample_standing() has them, at 321 and 29. A smaller place is the
// better one, so 31 to 29 is a gain.
MatchGains sample_gains() {
  return {.kills = 4,
          .matches = 60,
          .all_wins = 4,
          .all_kills = 100,
          .rating = MatchGains::Change{311, 321},
          .place = MatchGains::Change{31, 29},
          .of = 10,
          .unlocked = {{"top_of_party", "Top of the Party", ""}},
          .coins = 121};
}

SampleAccount sample_account() {
  SampleAccount sample;
  AccountState& state = sample.state;
  state.link = AccountLink::UP;
  state.is_signed_in = true;
  state.device = DeviceRecord::State::OK;
  state.me = {.name = "Ann Blackwater",
              .code = "ABCD2345",
              .devices = 2,
              .standing = sample_standing(),
              .coins = Wallet{9450, 3000},
              .owned = {"kraken"},
              .looks = {.ship = "kraken"},
              .hunt = Hunt::Mine{.joined = true, .wins = 7},
              .shop_version = 1};
  using enum Friend::State;
  constexpr std::array STATES{ON, SEA, HARBOUR, OFF};
  // Twelve friends over four states make three of each: numbers 0, 4 and 8 are ON.
  for (std::size_t i = 0; i < 12; ++i) state.friends.push_back({std::string(NAMES[i]), STATES[i % STATES.size()]});
  state.requests_in = {"Ysolde", "WWWWWWWWWWWWWWWW", "Hook 7"};
  state.requests_out = {"Red Maeve"};
  state.blocked = {"Grumble"};
  state.invites = {{.from = "Juno", .mode = Mode::BR, .ttl_s = 60}};
  state.party = Party{.code = "QK7M2P",
                      .leader = state.me.name,
                      .members = {{.name = state.me.name},
                                  {.name = "Ottoline"},
                                  {.name = "Pellwick", .can_sail = false, .why = "sea"},
                                  {.name = "MMMMMMMMMMMMMMMM"},
                                  {.name = "Grisk", .can_sail = false, .why = "update"}}};
  state.shop = sample_shop();
  // The shop has to be there first, and state.me.hunt as well: the hunt is copied from the one and
  // his own part in it from the other.
  state.hunt = state.shop->hunt;
  state.hunt->me = *state.me.hunt;
  // The 20 and the 100 repeat goal and prizes of the hunt in sample_shop().
  state.hunt_rules = "Win 20 battle royales before the hunt ends.\n\nThe first 100 captains who do get the prize.";
  state.sign_in.offered = {"Harbour Post", "Lighthouse"};
  state.sign_in.linked = {"Lighthouse"};
  // It captures nothing and works on the state it is handed, so it doesn't depend on where the
  // sample ends up.
  sample.answer = [](AccountState& now, std::string_view op,
                     const engine::Value& record) -> std::optional<engine::Value> {
    if (op == ask::GetProfile::OP) {
      Profile profile = sample_profile();
      // Whoever is asked for gets this same profile under his own name; without a name it stays
      // Ann Blackwater's.
      if (const std::string name = record["name"].text(); !name.empty()) profile.name = name;
      return engine::to_value(profile);
    }
    if (op == ask::GetBoard::OP) return engine::to_value(sample_board(engine::from_value<ask::GetBoard>(record).board));
    if (op == ask::GetShop::OP) {
      Catalogue shop = sample_shop();
      // A new catalogue knows nothing of his part in the hunt, so the hunt comes from the state.
      shop.hunt = now.hunt;
      return engine::to_value(shop);
    }
    if (op == ask::Buy::OP) {
      const auto buy = engine::from_value<ask::Buy>(record);
      // Null when the id is a single look, which then stands for itself below. Looks he has
      // already aren't added twice.
      const Catalogue::Bundle* const bundle = now.shop->bundle(buy.item);
      for (const std::string& look : bundle ? bundle->items : std::vector{buy.item}) {
        if (!std::ranges::count(now.me.owned, look)) now.me.owned.push_back(look);
      }
      // The price is the one in the request, and all of it comes off the earned coins: 9450 - 8000
      // leaves 1450, and the 3000 bought ones stay.
      now.me.coins->earned -= buy.price;
      return engine::to_value(Done());
    }
    if (op == ask::Wear::OP) {
      const auto wish = engine::from_value<ask::Wear>(record);
      Outfit& looks = now.me.looks;
      // Pairs each wished look with the one worn. An empty wish leaves that part as it is, so a
      // wish for a captain alone keeps the kraken ship.
      for (const auto& [look, worn] :
           {std::pair(&wish.ship, &looks.ship), {&wish.captain, &looks.captain}, {&wish.crew, &looks.crew}}) {
        if (!look->empty()) *worn = *look;
      }
      return engine::to_value(Done());
    }
    if (op == ask::LeaveParty::OP) {
      now.party.reset();
      return engine::to_value(Done());
    }
    if (op == ask::OpenParty::OP) {
      now.party = Party{.code = "QK7M2P", .leader = now.me.name, .members = {{.name = now.me.name}}};
      return engine::to_value(Done());
    }
    // Without a party, this and the invitation below fall through to the end and get no answer.
    if (op == ask::KickFromParty::OP && now.party) {
      std::erase_if(now.party->members, [&](const auto& one) { return one.name == record["name"].text(); });
      return engine::to_value(Done());
    }
    if (op == ask::InviteToParty::OP && now.party) {  // who comes at once
      now.party->members.push_back({.name = record["name"].text()});
      return engine::to_value(Done());
    }
    if (op == ask::LinkCode::OP) return engine::to_value(ask::LinkCode::Reply{.code = "0123456789"});
    if (op == ask::SignIns::OP) {
      return engine::to_value(
          ask::SignIns::Reply{.offered = {"Harbour Post:web", "Lighthouse:web"}, .linked = now.sign_in.linked});
    }
    if (op == ask::BeginSignIn::OP) {
      return engine::to_value(ask::BeginSignIn::Reply{.flow = "sample", .page = "https:///auth/start?"});
    }
    if (op == ask::SuggestName::OP) return engine::to_value(ask::SuggestName::Reply{"Ann Blackwater"});
    // As if nobody had heard the request.
    return std::nullopt;
  };
  return sample;
}

}  // namespace kav
