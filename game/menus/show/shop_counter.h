// What the shop's screens share: the look that they show, and the ways to buy and to wear it.
//
// A screen is drawn from a ShopView, and again when that has changed.
#pragma once

#include "engine/key_file.h"
#include "game/menus/show/cabin.h"
#include "game/ui_kits/show/sg_shop.h"

namespace kav {

// A look is bought whole. Each of its parts can be worn with those of others.
struct LookPart {
  std::string_view word, glyph;
  std::string Outfit::*worn;
  std::string ask::Wear::*wish;
};
inline constexpr std::array<LookPart, 3> LOOK_PARTS{
    LookPart{"ship", "slot_ship", &Outfit::ship, &ask::Wear::ship},
    LookPart{"captain", "slot_captain", &Outfit::captain, &ask::Wear::captain},
    LookPart{"crew", "slot_crew", &Outfit::crew, &ask::Wear::crew}};
inline constexpr const LookPart& SHIP_PART = LOOK_PARTS[0];

struct ShopChoice {
  std::string item;  // a look or a bundle
  const LookPart* part = &SHIP_PART;
  int level = 4;  // of the ship
  bool tries_on = true;

  bool operator==(const ShopChoice&) const = default;
};

struct ShopView {
  Catalogue shop;                        // whose clock tells whole minutes
  std::int64_t coins = 0;                // below 0: a debt…
  std::vector<std::string> owned, held;  // …that keeps him from wearing these
  Outfit looks;
  bool is_live = false;  // the service can be asked
  ShopChoice chosen;
  std::optional<Hunt> hunt;

  bool operator==(const ShopView&) const = default;

  std::optional<std::int64_t> price(std::string_view id) const;               // none: it can't be bought
  bool owns(std::string_view id) const;                                       // all of it
  bool is_there(std::string_view id) const { return price(id) || owns(id); }  // on his shelf
  bool is_held(std::string_view look) const;
  std::string name(std::string_view id) const;
  bool wears(std::string_view look) const;  // and nothing else
};

class ShopCounter final : public engine::Listener {
 public:
  // What he has seen outlives the run, unless there is no path.
  ShopCounter(Cabin& its_cabin, std::string seen_path);

  bool is_open() const;       // to this captain
  bool has_news() const;      // that he hasn't seen
  std::string prize() const;  // a look that he has won, until he has been at his locker; "": none
  void see_prize();
  void enter();  // from the title
  ShopView view() const;
  std::int64_t now() const;  // by the service's clock, the last whole minute
  void choose(const ShopChoice& choice);
  void open(const std::string& item);    // its own page
  void open_part(const LookPart& part);  // of that
  void buy(const std::string& item);     // asks first
  void wear(const ask::Wear& looks);
  void through_the_dark(ScreenKey to);  // in and out of the shop
  void follow();                        // what has changed, while one of the shop's screens is shown

  Cabin& cabin;
  ShopChoice chosen;
  SgShopArt art;
  struct Sale {
    engine::Rect at;         // where its popup showed what was bought
    std::int64_t coins = 0;  // before
  };
  std::optional<Sale> sale;  // that has just been made, until it is shown

 private:
  struct Offer {
    std::optional<std::int64_t> price;
    std::int64_t coins = 0;
    bool operator==(const Offer&) const = default;
  };
  Offer offer() const;
  void show_offer();
  void add_offer(engine::Box& column);
  void pay();
  void bought(const std::string& item);
  void see(const std::vector<std::string>& news);

  const std::string _seen_path;
  engine::KeyFile _seen;
  std::string _buying, _status;
  Offer _offer;  // as the popup shows it
  // The word under which each thing is being bought. It stays until somebody knows what became of that, so that whoever
  // tries again, at once or much later, pays once.
  std::map<std::string, std::string> _words;
};

// Of a look's part, for SgShopArt.
std::string still_of(std::string_view look, const LookPart& part, int level = 4);

}  // namespace kav
