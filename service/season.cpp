#include "service/season.h"

#include <fmt/chrono.h>

#include <ctime>

#include "engine/hash.h"
#include "service/hall.h"

namespace kav::service {
namespace {

constexpr std::string_view NO_DAY = "an \"until\" is no day such as 2027-03-31";

constexpr std::string_view FIRST = R"({{
  "season": 1,
  "items": [
    {{"id": "kraken", "name": "Kraken", "price": 12000, "new": true}},
    {{"id": "davy_jones", "name": "Davy Jones", "price": 12000, "new": true}}
  ],
  "bundles": [{{"id": "both", "name": "The Deep", "items": ["kraken", "davy_jones"], "price": 20000}}],
  "featured": ["kraken", "davy_jones", "both"],
  "hunt": {{"until": "{:%F}", "goal": 3, "cap": 10, "prize": "kraken", "card": true}},
  "hunt_rules": [
    "THE KRAKEN HUNT",
    "By pressing JOIN you say that you have read these rules and that you take part for the fun of it.",
    "1. From the moment you join, every battle royale that you win counts, unless your crew sailed your ship for most of it.",
    "2. Whoever reaches the goal first gets the first prize, and so on, until the prizes are gone or the hunt ends. This server's clock and its count decide.",
    "3. The prize is the Kraken look for your ship, your captain and your crew. Whoever has it already gets its price in coins.",
    "4. A prize is nothing but pixels. It can't be sold, sent on or turned into money."
  ]
}}
)";

// Changes whenever the text does, so that whoever edits the file needn't think of it.
std::int64_t version_of(std::string_view text) { return 1 + (engine::fnv1a(text) & 0x3FFFFFFF); }

// The end of a day such as "2027-03-31", UTC. Nothing for anything else.
std::optional<std::int64_t> end_of(const std::string& day) {
  std::tm date{};
  const char* const end = strptime(day.c_str(), "%Y-%m-%d", &date);
  return end && *end == '\0' ? std::optional(timegm(&date) + DAY_S) : std::nullopt;
}

// What the host has to mend; "": nothing.
std::string fault_of(const Season& season) {
  std::string fault;
  const auto check = [&](std::span<const std::string> looks, std::int64_t price) {
    for (const std::string& look : looks) {
      if (known_look(look) == Look::CLASSIC) fault = fmt::format("there is no look \"{}\" to be had", look);
    }
    if (price < 0) fault = "a price is below 0";
  };
  for (const Catalogue::Item& item : season.shop.items) check({&item.id, 1}, item.price);
  for (const Catalogue::Bundle& bundle : season.shop.bundles) check(bundle.items, bundle.price);
  if (season.shop.hunt && season.prize != HUNTED_LOOK) {
    fault = fmt::format("the hunt's \"prize\" can only be \"{}\"", HUNTED_LOOK);
  }
  return fault;
}

}  // namespace

std::string first_season(std::int64_t now) { return fmt::format(FIRST, fmt::gmtime(now + 90 * DAY_S)); }

tl::expected<Season, std::string> parse_season(std::string_view json) {
  const auto file = engine::parse_json(json);
  if (!file) return tl::unexpected(fmt::format("{} at byte {}", file.error().what, file.error().at));
  Season season{.number = static_cast<int>((*file)["season"].integer(1)),
                .shop = engine::from_value<Catalogue>(*file),
                .prize = (*file)["hunt"]["prize"].text()};
  season.shop.version = version_of(json);
  for (std::size_t i = 0; i < season.shop.items.size(); ++i) {
    const engine::Value& item = (*file)["items"].list()[i];
    season.shop.items[i].until = end_of(item["until"].text());
    if (item.has("until") && !season.shop.items[i].until) return tl::unexpected(std::string(NO_DAY));
  }
  for (const engine::Value& paragraph : (*file)["hunt_rules"].list()) {
    season.hunt_rules += (season.hunt_rules.empty() ? "" : "\n\n") + paragraph.text();
  }
  if (const std::string fault = fault_of(season); !fault.empty()) return tl::unexpected(fault);
  if (!season.shop.hunt) return season;
  const auto until = end_of((*file)["hunt"]["until"].text());
  if (!until) return tl::unexpected(std::string(NO_DAY));
  season.shop.hunt->until = *until;
  season.shop.hunt->rules_version = version_of(season.hunt_rules);
  return season;
}

}  // namespace kav::service
