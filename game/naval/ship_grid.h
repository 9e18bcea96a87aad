// The ships afloat by square cells of the sea, for everyone who asks what is near.
//
// A ship is found where it was when the grid was last told, even if it has moved since, and no longer once it
// has sunk. Cells are chained through the ships' ids: filing a ship, moving it and asking allocate nothing.
#pragma once

#include <vector>

#include "engine/maths.h"

namespace kav {

class Ship;

class ShipGrid {
 public:
  ShipGrid(double map_radius, double cell_size, int ship_count);

  void rebuild(const std::vector<Ship*>& ships);
  // Tells the grid that a ship was pushed. It stays in its cell until refile().
  void moved(Ship& ship);
  void refile();

  const engine::Vec2& pos(const Ship& ship) const;

  // Ships afloat within r, cell by cell (x outer, z inner), in the order in which each cell got them.
  void near(const engine::Vec2& pos, double r, std::vector<Ship*>& out) const;

  // Calls test(a, b) once for every two ships in the same cell or in cells that touch.
  template <class Test>
  void each_close_pair(Test&& test) const {
    for (const int cell : _used) {
      for (int a = _first[cell]; a >= 0; a = _next[a]) {
        for (int b = _next[a]; b >= 0; b = _next[b]) test(*_ships[a], *_ships[b]);
      }
      for (const int step : {_side, 1, _side + 1, _side - 1}) {
        for (int b = _first[cell + step]; b >= 0; b = _next[b]) {
          for (int a = _first[cell]; a >= 0; a = _next[a]) test(*_ships[a], *_ships[b]);
        }
      }
    }
  }

 private:
  int axis(double coordinate) const;
  int cell_of(const engine::Vec2& pos) const;
  void add(int id, int cell);
  void remove(int id);

  double _cell_size;
  int _side;                       // cells in a row, an empty one at each end so that every cell has all its neighbours
  int _middle;                     // the row of the map's centre
  std::vector<int> _first, _last;  // by cell: ship ids, −1 for none
  std::vector<int> _used;          // cells that got a ship since the last rebuild, in that order
  std::vector<int> _next, _cell;   // by ship id
  std::vector<engine::Vec2> _pos;  // by ship id
  std::vector<Ship*> _ships;       // by ship id
  std::vector<int> _moved;
};

}  // namespace kav
