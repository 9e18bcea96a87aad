#include "game/world/island_names.h"

#include <fmt/format.h>

#include <iterator>
#include <span>
#include <string_view>

namespace kav {
namespace {

constexpr int NAME_ATTEMPTS = 60;

// The words and their order are part of the map: a change gives every seed other names.
constexpr std::string_view NAME_PREFIX[] = {
    "Skull",      "Rum",      "Parrot",      "Kraken",     "Doubloon",   "Barnacle",   "Cutlass", "Gull",
    "Coral",      "Mermaid",  "Grimwater",   "Cannonball", "Treasure",   "Bones",      "Lagoon",  "Anchor",
    "Grog",       "Pearl",    "Shark",       "Turtle",     "Monkey",     "Coconut",    "Siren",   "Driftwood",
    "Gunpowder",  "Jolly",    "Crow's Nest", "Galleon",    "Sunken",     "Whale",      "Pelican", "Scurvy",
    "Plank",      "Hook",     "Compass",     "Squid",      "Pirate's",   "Buccaneer",  "Dagger",  "Cutthroat",
    "Mango",      "Banana",   "Crab",        "Seahorse",   "Starfish",   "Lantern",    "Powder",  "Bosun's",
    "Salty",      "Peg Leg",  "Parley",      "Plunder",    "Marooner's", "Bilge",      "Squawk",  "Scallywag",
    "Gold Tooth", "Eyepatch", "Longboat",    "Musket",     "Keelhaul",   "Tortuga",    "Sea Dog", "Firebrand",
    "Mutiny",     "Cockle",   "Kelp",        "Moonrise",   "Stormy",     "Sandy",      "Ruby",    "Emerald",
    "Silver",     "Ghost",    "Fortune",     "Lucky",      "Old Salt's", "Hammerhead", "Octopus", "Swordfish",
    "Tiger",      "Dolphin",  "Gilded"};
constexpr std::string_view NAME_SUFFIX[] = {"Cay",   "Key",   "Rock",    "Isle",    "Atoll", "Reef",  "Cove",
                                            "Point", "Rest",  "Hideout", "Sands",   "Spit",  "Knoll", "Islet",
                                            "Bluff", "Shoal", "Nook",    "Landing", "Perch", "Haven"};
constexpr std::string_view NAME_LARGE_PREFIX[] = {"Treasure",  "Skullcrag",  "Doubloon",    "Blackwater", "Kraken's",
                                                  "Golden",    "Dead Man's", "Cannonfire",  "Mermaid's",  "Thunder",
                                                  "Buccaneer", "Emerald",    "Jolly Roger", "Sunfire",    "Serpent's"};
constexpr std::string_view NAME_LARGE[] = {"Island", "Isle",     "Stronghold", "Sanctuary", "Harbour",
                                           "Crown",  "Fortress", "Kingdom",    "Peak"};
static_assert(std::size(NAME_PREFIX) == 83 && std::size(NAME_SUFFIX) == 20);
static_assert(std::size(NAME_LARGE_PREFIX) == 15 && std::size(NAME_LARGE) == 9);

std::string_view draw_word(std::span<const std::string_view> words, engine::Random& rng) {
  return words[rng.bits() % words.size()];
}

std::string draw_name(bool large, engine::Random& rng) {
  const std::string_view first = large ? draw_word(NAME_LARGE_PREFIX, rng) : draw_word(NAME_PREFIX, rng);
  const std::string_view last = large ? draw_word(NAME_LARGE, rng) : draw_word(NAME_SUFFIX, rng);
  return fmt::format("{} {}", first, last);
}

}  // namespace

std::string IslandNames::next(bool large, engine::Random& rng) {
  for (int attempt = 0; attempt < NAME_ATTEMPTS; ++attempt) {
    const std::string name = draw_name(large, rng);
    if (_used.insert(name).second) return name;
  }
  const std::string name = fmt::format("Nameless Rock {}", _used.size() + 1);
  _used.insert(name);
  return name;
}

}  // namespace kav
