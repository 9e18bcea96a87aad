// Contacts of ships with each other, with islands and with the rim of the map: who is pushed where, and which
// contacts are blows. A blow slows a ship here; what it does to the hull is the sim's affair.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "game/naval/kav_ship.h"
#include "game/naval/ship_grid.h"

namespace kav {

class HarpoonLines;
class World;

// A blow between two ships, or of one on an island.
struct Blow {
  Ship* ship = nullptr;
  Ship* other = nullptr;  // none: an island
  double impact = 0.0;    // closing speed, m/s
  engine::Vec2 pos{0.0f};
};

class Collisions {
 public:
  Collisions(const World& world, const HarpoonLines& lines, ShipGrid& grid, int ship_count);

  // Parts all ships that overlap something. The blows of this step, in the order in which they fell, are good
  // until the next call.
  const std::vector<Blow>& resolve(const std::vector<Ship*>& ships, double now);
  void keep_off_islands(Ship& ship);  // one ship alone, and without a blow

 private:
  using Keel = std::array<engine::Vec2, 3>;  // the middles of its circles
  // How islands push a hull that overlaps them.
  struct Landfall {
    engine::Vec2 offset{0.0f};                         // in all
    engine::Vec2 longest{0.0f}, longest_center{0.0f};  // the longest of the pushes, and where it left its circle
  };
  // Two things that touched lately.
  struct Contact {
    std::uint64_t key = 0;
    double seen = 0.0, struck = 0.0;
  };

  Keel& keel_of(const Ship& ship);
  void part(Ship& a, Ship& b, double now);
  void ram(Ship& a, Ship& b, const engine::Vec2& normal, const engine::Vec2& point, double now);
  Landfall landfall(const Keel& keel, double radius) const;
  void strike_islands(Ship& ship, double now);
  void strike_island(Ship& ship, const engine::Vec2& offset, const engine::Vec2& point, double now);
  void keep_on_map(Ship& ship);
  void move(Ship& ship, const engine::Vec2& by);
  // The contact, if it has only now begun.
  Contact* begin_contact(std::uint64_t key, double now);
  void forget_old(double now);

  const World& _world;
  const HarpoonLines& _lines;
  ShipGrid& _grid;
  std::vector<std::optional<Keel>> _keels;  // by ship id; none yet of those that were near nothing in this step
  std::vector<Contact> _contacts;
  std::vector<Blow> _blows;
  double _next_forget = 0.0;
};

}  // namespace kav
