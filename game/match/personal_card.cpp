#include "game/match/personal_card.h"

namespace kav {

PersonalCard personal_card(const Match& match, bool victory, std::optional<double> end_time) {
  const Sim& sim = match.sim;
  const Ship& player = *sim.player();
  const ShipStats& stats = sim.referee.stats(player);
  const bool lost = stats.elim_time >= 0.0;
  const auto other = [](const Ship* ship) {
    return ship ? std::optional<PersonalCard::Other>({ship->state.name, ship->state.level}) : std::nullopt;
  };

  PersonalCard card;
  card.mode = match.setup.mode;
  card.victory = victory;
  card.place = victory ? 1 : player.state.place;
  card.total = static_cast<int>(sim.ships().size());
  card.eliminations = player.state.eliminations;
  card.items = player.state.items_collected;
  card.best_level = std::max(stats.best_level, player.state.level);
  card.time_s = lost ? stats.elim_time : end_time.value_or(sim.match_time());
  if (lost) card.how = stats.how;
  card.killer = other(sim.ship_by_id(stats.killer_id));
  if (!victory) card.winner = other(sim.referee.winner());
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

}  // namespace kav
