#include "game/online/saved_seat.h"

#include <filesystem>

#include "engine/key_file.h"

namespace kav {
namespace {

constexpr std::string_view SECTION = "session";
constexpr double QUICK_S = 1200.0, BR_S = 3600.0, HARBOUR_S = 180.0;

double seconds_kept(const SavedSeat& seat) {
  if (seat.kind == RoomKind::HARBOR) return HARBOUR_S;
  return seat.mode == Mode::BR ? BR_S : QUICK_S;
}

}  // namespace

SeatKeeper::SeatKeeper(std::string path, const engine::Clock& clock, bool may_come_back)
    : _path(std::move(path)), _clock(clock), _may_come_back(may_come_back) {
  const engine::KeyFile file = engine::KeyFile::load(_path);
  if (file.section(SECTION).is_map()) _seat = engine::from_value<SavedSeat>(file.section(SECTION));
}

void SeatKeeper::keep(SavedSeat seat) {
  _seat = std::move(seat);
  renew();
}

void SeatKeeper::renew() {
  if (!_seat) return;
  _seat->written = _clock.unix_seconds();
  _seat->expiry = _seat->written + seconds_kept(*_seat);
  write();
}

void SeatKeeper::write() {
  if (_path.empty()) return;
  const engine::Value seat = engine::to_value(*_seat);
  const auto write = [&](engine::KeyFile& file) {
    for (const auto& [key, value] : seat.map()) file.set(SECTION, key, value);
  };
  engine::KeyFile::change(_path, write, engine::Readers::OWNER);
}

void SeatKeeper::forget() {
  if (!std::exchange(_seat, std::nullopt) || _path.empty()) return;
  std::error_code none;
  std::filesystem::remove(_path, none);
}

const SavedSeat* SeatKeeper::seat() const {
  const bool is_kept = _may_come_back && _seat && !_seat->token.empty() && _clock.unix_seconds() < _seat->expiry;
  return is_kept ? &*_seat : nullptr;
}

const SavedSeat* SeatKeeper::ship() const { return seat() && _seat->kind == RoomKind::MATCH ? seat() : nullptr; }

const SavedSeat* SeatKeeper::seat_at(const ServerAddress& server) const {
  return seat() && is_same_server({_seat->host, {_seat->port}}, server) ? seat() : nullptr;
}

}  // namespace kav
