#include "game/match/personal_card.h"

#include "game/match/match.h"

namespace kav {

PersonalCard personal_card(const Match& match, const Ship& ship, bool victory, std::optional<double> end_time) {
  const Sim& sim = match.sim;
  const ShipStats& stats = sim.referee.stats(ship);
  const bool lost = stats.elim_time >= 0.0;
  const auto named = [](const Ship* other) {
    return other ? std::optional<PersonalCard::Other>({other->state.name, other->state.level}) : std::nullopt;
  };

  PersonalCard card;
  card.mode = match.setup.mode;
  card.victory = victory;
  card.place = victory ? 1 : ship.state.place;
  card.total = static_cast<int>(sim.ships().size());
  card.eliminations = ship.state.eliminations;
  card.items = ship.state.items_collected;
  card.best_level = std::max(stats.best_level, ship.state.level);
  card.time_s = lost ? stats.elim_time : end_time.value_or(sim.match_time());
  if (lost) card.how = stats.how;
  card.killer = named(sim.ship_by_id(stats.killer_id));
  if (!victory) card.winner = named(sim.referee.winner());
  return card;
}

std::string text(const PersonalCard& card) {
  const auto named = [](std::string_view role, const std::optional<PersonalCard::Other>& other) {
    return other ? fmt::format(" {} {} L{}", role, other->name, other->level) : std::string();
  };
  return fmt::format("{} in {}: place {} of {}, eliminations {}, items {}, best level {}, time {:.0f} s{}{}{}",
                     card.victory ? "victory" : "defeat", word(card.mode), card.place, card.total, card.eliminations,
                     card.items, card.best_level, card.time_s, card.how ? fmt::format(", {}", word(*card.how)) : "",
                     named("by", card.killer), named("winner", card.winner));
}

std::string_view ending(const PersonalCard& card) {
  if (card.victory) return "VICTORY!";
  constexpr engine::Words<Cause> WORDS{"SUNK", "BOARDED", "LOST TO THE STORM", "WRECKED"};
  return WORDS[card.how.value_or(Cause::SUNK)];
}

std::string_view killer_words(const PersonalCard& card) {
  constexpr engine::Words<Cause> BY_ANOTHER{"Sunk by", "Boarded by", "", "Rammed by"},
      ALONE{"", "", "", "Wrecked on the rocks"};
  return (card.killer ? BY_ANOTHER : ALONE)[card.how.value_or(Cause::SUNK)];
}

}  // namespace kav
