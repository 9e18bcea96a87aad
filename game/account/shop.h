// What can be bought for coins, what it costs a captain who owns some of it already, and the season's hunt.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/value_fields.h"
#include "game/rules/look.h"

namespace kav {

using engine::Either;

inline constexpr std::string_view CLASSIC = word(Look::CLASSIC);  // everybody owns it

// The looks that a captain wears. They are bought whole, and worn in any mix.
struct Outfit {
  std::string ship{CLASSIC}, captain{CLASSIC}, crew{CLASSIC};

  bool operator==(const Outfit&) const = default;
};
constexpr void fields(auto& io, Either<Outfit> auto& looks) {
  io("ship", looks.ship);
  io("captain", looks.captain);
  io("crew", looks.crew);
}

Looks look_bytes(const Outfit& outfit);

struct Wallet {
  std::int64_t earned = 0, bought = 0;  // may be below 0 when a purchase of coins was taken back

  std::int64_t total() const { return earned + bought; }
  bool operator==(const Wallet&) const = default;
};
constexpr void fields(auto& io, Either<Wallet> auto& wallet) {
  io("e", wallet.earned);
  io("b", wallet.bought);
}

inline constexpr std::string_view HUNTED_LOOK = "kraken";  // whose name and pictures the menus show

// Whoever wins so many battle royales before the end gets that look, as long as there are prizes.
struct Hunt {
  struct Mine {  // a captain's part in it
    bool joined = false, seen = false;
    std::int64_t wins = 0;
    std::optional<std::int64_t> place;  // among the winners; none: he isn't one
    std::string prize;                  // the look that he got, or "coins" where he had it already

    bool operator==(const Mine&) const = default;
  };
  std::string state = "open";  // or "over"
  std::int64_t until = 0;      // unix seconds
  std::int64_t goal = 0, prizes = 0;
  std::optional<std::int64_t> left;  // prizes
  bool full = false;                 // none is left
  std::int64_t rules_version = 0;
  bool is_offered = false;  // show it to whoever hasn't seen it
  Mine me;

  bool operator==(const Hunt&) const = default;
};
constexpr void fields(auto& io, Either<Hunt::Mine> auto& mine) {
  io("joined", mine.joined);
  io("seen", mine.seen);
  io("wins", mine.wins);
  io("place", mine.place);
  io("prize", mine.prize);
}
constexpr void fields(auto& io, Either<Hunt> auto& hunt) {
  io("state", hunt.state);
  io("until", hunt.until);
  io("goal", hunt.goal);
  io("cap", hunt.prizes);
  io("left", hunt.left);
  io("full", hunt.full);
  io("rules_v", hunt.rules_version);
  io("card", hunt.is_offered);
  io("me", hunt.me);
}

struct Catalogue {
  struct Item {  // a look
    std::string id, name;
    std::int64_t price = 0;
    bool is_new = false;
    std::optional<std::int64_t> until;  // unix seconds; none: it stays

    bool operator==(const Item&) const = default;
  };
  struct Bundle {
    std::string id, name;
    std::vector<std::string> items;
    std::int64_t price = 0;

    bool operator==(const Bundle&) const = default;
  };
  std::int64_t version = 0;
  std::vector<Item> items;
  std::vector<Bundle> bundles;
  std::vector<std::string> featured;  // ids of both, in the order shown
  std::int64_t now = 0;               // the service's clock, unix seconds: some of it may have ended
  std::optional<Hunt> hunt;

  bool operator==(const Catalogue&) const = default;
  const Item* item(std::string_view id) const;                   // null: there is none
  const Bundle* bundle(std::string_view id) const;               // the same
  std::vector<std::string> looks_in(std::string_view id) const;  // of a bundle; a look holds itself
};
constexpr void fields(auto& io, Either<Catalogue::Item> auto& item) {
  io("id", item.id);
  io("name", item.name);
  io("price", item.price);
  io("new", item.is_new);
  io("until", item.until);
}
constexpr void fields(auto& io, Either<Catalogue::Bundle> auto& bundle) {
  io("id", bundle.id);
  io("name", bundle.name);
  io("items", bundle.items);
  io("price", bundle.price);
}
constexpr void fields(auto& io, Either<Catalogue> auto& catalogue) {
  io("v", catalogue.version);
  io("items", catalogue.items);
  io("bundles", catalogue.bundles);
  io("featured", catalogue.featured);
  io("now", catalogue.now);
  io("hunt", catalogue.hunt);
}

// What a captain pays for an item or a bundle. Nothing: he owns it, or it isn't for sale any more.
//
// Of a bundle he pays what he doesn't own yet, and its last missing look never costs more than the rest of the bundle.
// That holds for looks whose own offer has ended, too, so both sides reckon with the whole catalogue.
std::optional<std::int64_t> price_for(const Catalogue& catalogue, const std::vector<std::string>& owned,
                                      std::string_view id);

}  // namespace kav
