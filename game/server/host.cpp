#include "game/server/host.h"

#include <chrono>
#include <csignal>
#include <thread>

#include "engine/log.h"

namespace kav {
namespace {

constexpr int MOST_PASSES = 3;  // at once
constexpr std::int64_t STATE_EVERY_MS = 60000;
constexpr std::int64_t LAST_WORDS_MS = 1000;  // for what the captains are told in the end to reach them

volatile std::sig_atomic_t times_told_to_end = 0;
extern "C" void tell_to_end(int /*signal*/) { times_told_to_end = times_told_to_end + 1; }

class Host {
 public:
  Host(const HostOptions& options, const engine::Clock& clock) : _options(options), _clock(clock) {}

  bool open(const Models& models, const Build& build, engine::Network& network);
  void run();

 private:
  void pass();
  void log_state();
  void close(double seconds);
  bool is_closed() const {
    return std::ranges::all_of(_servers, [](const auto& server) { return server->lobby().is_closed(); });
  }

  const HostOptions& _options;
  const engine::Clock& _clock;
  std::vector<std::unique_ptr<Server>> _servers;
  double _longest_ms = 0.0, _all_ms = 0.0;  // of the passes since the last line of state
  int _passes = 0;
};

bool Host::open(const Models& models, const Build& build, engine::Network& network) {
  std::map<std::uint16_t, std::vector<Mode>> ports;
  for (const Mode mode : _options.lobby.modes) {
    ports[mode == Mode::BR ? _options.port_br : _options.port].push_back(mode);
  }
  for (const auto& [port, modes] : ports) {
    LobbySetup lobby = _options.lobby;
    lobby.modes = modes;
    lobby.seed = _options.seed.value_or(static_cast<std::uint64_t>(_clock.unix_seconds()));
    auto server = Server::open(network, _clock, models, {port, _options.seats, build, lobby, _options.replication});
    if (!server) {
      engine::log_error("[server] Port {} can't be had: {}", port, server.error());
      return false;
    }
    for (const Mode mode : modes) engine::log("[server] port {} is open for {}", port, mode_row(mode).name);
    _servers.push_back(std::move(*server));
  }
  return true;
}

void Host::pass() {
  const std::int64_t start = _clock.micros();
  for (const auto& server : _servers) server->pass();
  const double ms = _clock.ms_since(start);
  _longest_ms = std::max(_longest_ms, ms);
  _all_ms += ms;
  ++_passes;
}

void Host::log_state() {
  for (const auto& server : _servers) {
    std::string rooms;
    for (const RoomInfo& room : server->lobby().infos()) {
      rooms += fmt::format(" | {} {} {}: {}, {} captains", room.mode, room.kind, room.room, room.state, room.humans);
      if (room.remaining_s >= 0.0) rooms += fmt::format(", sails in {:.0f} s", room.remaining_s);
      if (room.kind == "match") rooms += fmt::format(", {} afloat", room.alive);
    }
    engine::log("[server] port {}: {} connected{}", server->port(), server->lobby().connected(), rooms);
  }
  engine::log("[server] a pass took {:.2f} ms, the longest {:.1f}", _all_ms / std::max(_passes, 1), _longest_ms);
  _longest_ms = _all_ms = 0.0;
  _passes = 0;
}

void Host::close(double seconds) {
  engine::log("[server] told to end: captains have {:.0f} s", seconds);
  for (const auto& server : _servers) server->lobby().close(seconds);
}

void Host::run() {
  Pace pace(_clock.micros());
  std::int64_t state_ms = _clock.millis() + STATE_EVERY_MS;
  std::optional<std::int64_t> closed_ms;
  for (int heard = 0; !closed_ms || _clock.millis() - *closed_ms < LAST_WORDS_MS;) {
    if (heard < times_told_to_end) {
      close(heard == 0 ? _options.grace_s : 0.0);  // who says it twice means now
      heard = times_told_to_end;
    }
    const Pace::Due due = pace.take(_clock.micros());
    if (due.dropped > 0) engine::log_error("[server] too slow: {} passes are left out", due.dropped);
    for (int i = 0; i < due.passes; ++i) pass();
    if (!closed_ms && is_closed()) closed_ms = _clock.millis();
    if (_clock.millis() >= state_ms) {
      log_state();
      state_ms += STATE_EVERY_MS;
    }
    std::this_thread::sleep_for(std::chrono::microseconds(pace.next_us() - _clock.micros()));
  }
}

}  // namespace

Pace::Due Pace::take(std::int64_t now_us) {
  const auto step_us = static_cast<std::int64_t>(STEP * 1e6);
  Due due;
  for (; _next_us <= now_us; _next_us += step_us) ++(due.passes < MOST_PASSES ? due.passes : due.dropped);
  return due;
}

int run_host(const std::vector<std::string_view>& args, const Models& models, const Build& build,
             engine::Network& network, const engine::Clock& clock) {
  const auto options = parse_host_args(args);
  if (!options) {
    engine::log_error("[server] {}. See --kav-dedicated --kav-help", options.error());
    return 1;
  }
  if (options->help) {
    fmt::print("{}", host_help());
    return 0;
  }
  times_told_to_end = 0;
  std::signal(SIGTERM, tell_to_end);
  std::signal(SIGINT, tell_to_end);
  engine::set_log_level(options->log);
  Host host(*options, clock);
  if (!host.open(models, build, network)) return 1;
  host.run();
  std::signal(SIGTERM, SIG_DFL);
  std::signal(SIGINT, SIG_DFL);
  engine::log("[server] ended");
  return 0;
}

}  // namespace kav
