#include "game/net/session_recording.h"

#include "engine/log.h"

namespace kav {
namespace {

// A file holds records, each its size in four bytes and then a Value: a map with what it is and when it came.
constexpr std::string_view WHAT = "t", WHEN = "ms";

constexpr std::int64_t FLUSH_MS = 1000;
constexpr double SKIP_SPEED = 16.0;
constexpr int MOST_AT_ONCE = 4000;  // records in one poll

engine::Value without_secrets(const engine::Value& value) {
  if (!value.is_map()) return value;
  engine::Value::Map map = value.map();
  for (auto& [key, item] : map) {
    if (key == "tk" || key == "token" || key == "session_token") item = "recorded";
  }
  return map;
}

std::vector<engine::Value> read_records(std::span<const std::uint8_t> file) {
  std::vector<engine::Value> records;
  engine::ByteReader in(file);
  while (true) {
    const std::span<const std::uint8_t> bytes = in.take(in.take<std::uint32_t>());
    std::optional<engine::Value> record = engine::parse_bytes(bytes);
    if (!in.ok() || !record) return records;  // the program may have ended in the middle of one
    records.push_back(std::move(*record));
  }
}

}  // namespace

// --- writing ---------------------------------------------------------------------------------------------------------

SessionRecorder::SessionRecorder(const std::filesystem::path& path, const engine::Clock& clock, const Build& build,
                                 std::string_view server, const AuthRequest& request,
                                 std::function<std::optional<double>()> round_trip_ms, User& user)
    : _clock(clock),
      _round_trip_ms(std::move(round_trip_ms)),
      _user(user),
      _start_ms(clock.millis()),
      _flushed_ms(_start_ms),
      _file(path, std::ios::binary) {
  if (!_file) engine::log_error("[net] cannot record to {}", path.string());
  write("start", {{"server", server},
                  {"request", without_secrets(engine::to_value(request))},
                  {"build", build.id},
                  {"protocol", PROTOCOL},
                  {"unix", clock.unix_seconds()},
                  {"rules", build.rules}});
}

void SessionRecorder::connected(const AuthReply& reply) {
  write("connected", {{"reply", without_secrets(engine::to_value(reply))}});
  _user.connected(reply);
}

void SessionRecorder::disconnected(std::string_view why, const AuthReply* reply) {
  write("disconnected", {{"why", why}, {"reply", reply ? without_secrets(engine::to_value(*reply)) : engine::Value()}});
  _user.disconnected(why, reply);
}

void SessionRecorder::snapshot(std::span<const std::uint8_t> packet) {
  write("snapshot", {{"bytes", engine::Value::Bytes(packet.begin(), packet.end())}});
  _user.snapshot(packet);
}

void SessionRecorder::events(std::span<const std::uint8_t> packet) {
  write("events", {{"bytes", engine::Value::Bytes(packet.begin(), packet.end())}});
  _user.events(packet);
}

void SessionRecorder::news(News what, const engine::Value& value) {
  write("control", {{"news", static_cast<int>(what)}, {"value", without_secrets(value)}});
  _user.news(what, value);
}

void SessionRecorder::write(std::string_view what, engine::Value::Map record) {
  const std::int64_t now = _clock.millis();
  record.emplace_back(WHAT, what);
  record.emplace_back(WHEN, now - _start_ms);
  if (const auto round_trip = _round_trip_ms()) record.emplace_back("rtt", *round_trip);
  const engine::Value::Bytes bytes = engine::to_bytes(record);
  std::array<std::uint8_t, 4> size;
  engine::ByteWriter(size).put<std::uint32_t>(static_cast<std::uint32_t>(bytes.size()));
  for (const std::span<const std::uint8_t> piece : {std::span<const std::uint8_t>(size), std::span(bytes)}) {
    _file.write(reinterpret_cast<const char*>(piece.data()), std::ssize(piece));
  }
  if (now - _flushed_ms < FLUSH_MS) return;
  _flushed_ms = now;
  _file.flush();
}

// --- playing ---------------------------------------------------------------------------------------------------------

SessionReplay::SessionReplay(std::span<const std::uint8_t> recording, const engine::Clock& clock, const Build& build,
                             double speed, double skip_s, User& user)
    : _records(read_records(recording)), _clock(clock), _speed(speed), _skip_ms(skip_s * 1000.0), _user(user) {
  if (!empty() && _records[0]["rules"].text() != build.rules) {
    engine::log_error("[net] This session was recorded by a build that speaks otherwise. Record it again.");
  }
}

void SessionReplay::connect(std::string_view /*host*/, std::uint16_t /*port*/, const AuthRequest& /*request*/,
                            bool /*only_back*/) {
  _is_open = true;
  _polled_ms = _clock.millis();
}

void SessionReplay::poll() {
  if (!_is_open) return;
  const auto passed = static_cast<double>(_clock.millis() - std::exchange(_polled_ms, _clock.millis()));
  _at_ms += passed * (_at_ms < _skip_ms ? std::max(SKIP_SPEED, _speed) : _speed);
  const auto is_due = [&] { return _next < _records.size() && _records[_next][WHEN].real() <= _at_ms; };
  for (int i = 0; i < MOST_AT_ONCE && _is_open && is_due(); ++i) {
    play(_records[_next++]);
  }
}

void SessionReplay::play(const engine::Value& record) {
  const std::string& what = record[WHAT].text();
  if (record.has("rtt")) _round_trip_ms = record["rtt"].real();
  if (what == "connected") {
    _user.connected(engine::from_value<AuthReply>(record["reply"]));
  } else if (what == "disconnected") {
    const AuthReply reply = engine::from_value<AuthReply>(record["reply"]);
    _user.disconnected(record["why"].text(), record["reply"].is_map() ? &reply : nullptr);
  } else if (what == "snapshot") {
    _user.snapshot(record["bytes"].bytes());
  } else if (what == "events") {
    _user.events(record["bytes"].bytes());
  } else if (what == "control") {
    _user.news(static_cast<News>(record["news"].integer()), record["value"]);
  }
}

}  // namespace kav
