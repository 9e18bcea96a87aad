#include "game/naval/ship_grid.h"

#include "game/naval/kav_ship.h"

namespace kav {

ShipGrid::ShipGrid(double map_radius, double cell_size, int ship_count)
    : _cell_size(cell_size),
      _side(2 * (static_cast<int>(map_radius / cell_size) + 2) + 1),
      _middle(_side / 2),
      _first(static_cast<std::size_t>(_side * _side), -1),
      _last(_first),
      _next(static_cast<std::size_t>(ship_count), -1),
      _cell(_next),
      _pos(_next.size(), engine::Vec2(0.0f)),
      _ships(_next.size(), nullptr) {
  _used.reserve(2 * _next.size());
  _moved.reserve(_next.size());
}

// What lies beyond the rim, however far, belongs to the cells along it.
int ShipGrid::axis(double coordinate) const {
  return engine::to_whole<int>(engine::clamp(coordinate / _cell_size + _middle, 1.0, _side - 2.0), _middle);
}

int ShipGrid::cell_of(const engine::Vec2& pos) const { return axis(pos.x) * _side + axis(pos.y); }

void ShipGrid::add(int id, int cell) {
  _cell[id] = cell;
  _next[id] = -1;
  if (_first[cell] < 0) {
    _first[cell] = id;
    _used.push_back(cell);  // may stand there already when the cell had emptied; that does no harm
  } else {
    _next[_last[cell]] = id;
  }
  _last[cell] = id;
}

void ShipGrid::remove(int id) {
  const int cell = _cell[id];
  int before = -1;
  for (int other = _first[cell]; other != id; other = _next[other]) before = other;
  (before < 0 ? _first[cell] : _next[before]) = _next[id];
  if (_last[cell] == id) _last[cell] = before;
}

void ShipGrid::rebuild(const std::vector<Ship*>& ships) {
  for (const int cell : _used) _first[cell] = -1;
  _used.clear();
  _moved.clear();
  for (Ship* ship : ships) {
    const int id = ship->id();
    _ships[id] = ship;
    _pos[id] = ship->pos2();
    add(id, cell_of(_pos[id]));
  }
}

void ShipGrid::moved(Ship& ship) {
  const int id = ship.id();
  _pos[id] = ship.pos2();
  if (std::find(_moved.begin(), _moved.end(), id) == _moved.end()) _moved.push_back(id);
}

void ShipGrid::refile() {
  for (const int id : _moved) {
    const int cell = cell_of(_pos[id]);
    if (cell == _cell[id]) continue;
    remove(id);
    add(id, cell);
  }
  _moved.clear();
}

const engine::Vec2& ShipGrid::pos(const Ship& ship) const { return _pos[ship.id()]; }

void ShipGrid::near(const engine::Vec2& pos, double r, std::vector<Ship*>& out) const {
  out.clear();
  if (!engine::is_finite(pos) || !(r >= 0.0)) return;
  const int x_end = axis(pos.x + r), z_from = axis(pos.y - r), z_end = axis(pos.y + r);
  for (int x = axis(pos.x - r); x <= x_end; ++x) {
    for (int z = z_from; z <= z_end; ++z) {
      for (int id = _first[x * _side + z]; id >= 0; id = _next[id]) {
        if (engine::length_squared(_pos[id] - pos) <= r * r && _ships[id]->afloat()) out.push_back(_ships[id]);
      }
    }
  }
}

}  // namespace kav
