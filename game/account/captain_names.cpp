#include "game/account/captain_names.h"

#include "engine/random.h"

namespace kav {
namespace {

constexpr std::array<std::string_view, 10> FIRST_WORDS{"Salty", "Barnacle", "One-Eyed", "Mad",   "Red",
                                                       "Black", "Stormy",   "Crimson",  "Lucky", "Iron"};
constexpr std::array<std::string_view, 10> LAST_WORDS{"Pete",    "Molly", "Jack",   "Anne",   "Flint",
                                                      "Quellin", "Vosk",  "Silver", "Ostrel", "Nell"};

}  // namespace

std::string new_captain_name(const engine::Clock& clock) {
  engine::Random rng(static_cast<std::uint64_t>(clock.micros()));
  const auto pick = [&](const auto& words) { return words[rng.bits() % words.size()]; };
  const std::string_view first = pick(FIRST_WORDS);
  return fmt::format("{} {}", first, pick(LAST_WORDS));
}

}  // namespace kav
