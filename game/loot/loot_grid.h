// Places by id, for quick questions about what is near.
//
// The map is cut into squares, each with a chain of entries. The entries of what is gone are used again, so
// nothing is allocated once the grid has held as much as it ever will.
#pragma once

#include <vector>

#include "engine/maths.h"

namespace kav {

class LootGrid {
 public:
  explicit LootGrid(double map_radius);
  void reserve(std::size_t room) { _entries.reserve(room); }

  // Places must be finite. Where something lies is the caller's to know: it names it to remove or move it.
  void add(int id, const engine::Vec2& pos);
  void remove(int id, const engine::Vec2& pos);
  void move(int id, const engine::Vec2& from, const engine::Vec2& to);

  // Appends the ids within r, in an order that depends only on what was done to the grid. From a place that
  // is not finite nothing is near.
  void near(const engine::Vec2& pos, double r, std::vector<int>& out) const;

 private:
  struct Entry {
    int id;
    engine::Vec2 pos;
    int next;  // in the chain; −1: the last
  };

  int axis(double coordinate) const;
  int& chain_at(const engine::Vec2& pos) { return _chains[axis(pos.x) * _side + axis(pos.y)]; }
  int& link_to(int id, const engine::Vec2& pos);

  double _half;              // of the covered square's side
  int _side;                 // squares in a row
  std::vector<int> _chains;  // by square: its first entry, −1 for none
  std::vector<Entry> _entries;
  int _free = -1;  // chain of entries to use again
};

}  // namespace kav
