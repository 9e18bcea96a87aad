/*
 * Finds looks and bundles by id and reckons what a captain still has to pay. price_for() first
 * rules out what has ended or is owned already, then prices a bundle or a single look, each with
 * regard to what he owns.
 */
#include "game/account/shop.h"

#include <algorithm>

namespace kav {
namespace {

// The pointer leads into the list itself, so it holds only as long as the list isn't changed.
template <class List>
auto* find_id(const List& list, std::string_view id) {
  const auto found = std::ranges::find(list, id, [](const auto& entry) -> std::string_view { return entry.id; });
  return found == list.end() ? nullptr : &*found;
}

// The full prices of a bundle's looks, but for one.
std::int64_t sum_of(const Catalogue& catalogue, const Catalogue::Bundle& bundle, const auto& counts) {
  std::int64_t sum = 0;
  for (const std::string& id : bundle.items) {
    const Catalogue::Item* const item = catalogue.item(id);
    if (item && counts(id)) sum += item->price;
  }
  return sum;
}

std::uint8_t look_byte(std::string_view look) { return static_cast<std::uint8_t>(known_look(look)); }

}  // namespace

Looks look_bytes(const Outfit& outfit) {
  return {look_byte(outfit.ship), look_byte(outfit.captain), look_byte(outfit.crew)};
}

const Catalogue::Item* Catalogue::item(std::string_view id) const { return find_id(items, id); }
const Catalogue::Bundle* Catalogue::bundle(std::string_view id) const { return find_id(bundles, id); }

std::vector<std::string> Catalogue::looks_in(std::string_view id) const {
  const Bundle* const its = bundle(id);
  return its ? its->items : std::vector{std::string(id)};
}

std::optional<std::int64_t> price_for(const Catalogue& catalogue, const std::vector<std::string>& owned,
                                      std::string_view id) {
  const auto owns = [&](const std::string& look) { return std::ranges::count(owned, look) > 0; };
  // An owned look passes even after its offer has ended, and so does one the catalogue doesn't
  // list. An offer ends at the very second of until.
  const auto can_be_had = [&](const std::string& look) {
    const Catalogue::Item* const item = catalogue.item(look);
    return owns(look) || !item || !item->until || *item->until > catalogue.now;
  };
  const std::vector<std::string> looks = catalogue.looks_in(id);
  // One missing look whose offer has ended takes the whole bundle off sale.
  if (!std::ranges::all_of(looks, can_be_had)) return std::nullopt;
  if (std::ranges::all_of(looks, owns)) return std::nullopt;
  if (const Catalogue::Bundle* const bundle = catalogue.bundle(id)) {
    // With a bundle at 20'000 and one look of 12'000 owned, 8'000 remain. It never goes below 0,
    // even if the owned looks cost more than the bundle.
    return std::max<std::int64_t>(0, bundle->price - sum_of(catalogue, *bundle, owns));
  }
  const Catalogue::Item* const item = catalogue.item(id);
  if (!item) return std::nullopt;
  std::int64_t price = item->price;
  for (const Catalogue::Bundle& bundle : catalogue.bundles) {
    const auto is_other = [&](const std::string& look) { return look != id; };
    // True if the bundle holds this look and he owns all its others.
    const bool is_last =
        std::ranges::count(bundle.items, id) > 0 &&
        std::ranges::all_of(bundle.items, [&](const auto& look) { return !is_other(look) || owns(look); });
    const std::int64_t rest = bundle.price - sum_of(catalogue, bundle, is_other);
    // For looks of 12'000 each in a bundle of 20'000, the last one costs min(12'000, 8'000) =
    // 8'000. A rest of 0 or less is passed over, or the look would be free. With several such
    // bundles the cheapest counts.
    if (is_last && rest > 0) price = std::min(price, rest);
  }
  return price;
}

}  // namespace kav
