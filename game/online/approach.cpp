#include "game/online/approach.h"

namespace kav {
namespace {

constexpr std::int64_t PATIENCE_MS = 24000;        // in all, until there is a room
constexpr std::int64_t PARTY_PATIENCE_MS = 60000;  // which has to be one for all of them
constexpr std::int64_t SILENCE_MS = 5000;          // in one attempt
constexpr std::int64_t USUAL_MS = 1000;            // that most servers need
constexpr std::array<std::int64_t, Approach::MOST_ATTEMPTS - 1> BETWEEN_MS{500, 1000, 2000};

}  // namespace

Approach::Approach(engine::Network& network, const engine::Clock& clock, const Build& build, ServerAddress server,
                   Mode mode, bool waits_for_others)
    : _network(network),
      _clock(clock),
      _build(build),
      _server(std::move(server)),
      _mode(mode),
      _start_ms(clock.millis()),
      _patience_ms(waits_for_others ? PARTY_PATIENCE_MS : PATIENCE_MS),
      _any_port_from(waits_for_others ? MOST_ATTEMPTS : 2),
      _phase_ms(_start_ms) {}

std::optional<std::uint16_t> Approach::frame() {
  const std::int64_t now = _clock.millis();
  if (now - _start_ms >= _patience_ms) _phase = Phase::HOPELESS;
  if (_phase == Phase::WAITING && now >= _phase_ms) {
    ++_attempt;
    _phase = Phase::ASKING;
    _phase_ms = now;
    if (_server.ports.size() > 1) {
      _question = std::make_unique<ServerQuestion>(_network, _clock, _build, _server, SILENCE_MS / 1000.0);
    }
  }
  if (_phase == Phase::ASKING) {
    if (const auto port = find_port()) {
      _question.reset();
      _phase = Phase::FOUND;
      _port = *port;
    }
  }
  if (_phase == Phase::FOUND) return _port;
  const bool is_trying = _phase == Phase::ASKING || _phase == Phase::CONNECTING;
  if (is_trying && now - _phase_ms >= SILENCE_MS) failed();
  return std::nullopt;
}

bool Approach::is_unheard() const {
  return attempt() > 1 || (_phase == Phase::ASKING && _clock.millis() - _phase_ms >= USUAL_MS);
}

// The one that serves the mode. While only others answer, it is taken to be where servers have that mode: its own
// answer may be lost. Where it stays silent, any that answers, since its server knows what else there is to sail.
std::optional<std::uint16_t> Approach::find_port() {
  if (!_question) return _server.ports.front();
  _question->poll();
  const auto& answers = _question->answers();
  const auto serves = [&](const ServerQuestion::Answer& answer) { return answer.serves(_mode); };
  if (const auto right = std::ranges::find_if(answers, serves); right != answers.end()) return right->port;
  if (answers.empty()) {
    if (_question->is_over()) failed();
    return std::nullopt;
  }
  const std::uint16_t other = answers.front().port;
  if (answers.front().is_for_all_ports()) return other;
  if (_attempt < _any_port_from) return _mode == Mode::BR ? _server.ports.back() : _server.ports.front();
  return _question->is_over() ? std::optional(other) : std::nullopt;
}

void Approach::connects() {
  _phase = Phase::CONNECTING;
  _phase_ms = _clock.millis();
}

void Approach::failed() {
  if (_phase == Phase::WAITING || _phase == Phase::FOUND || _phase == Phase::HOPELESS) return;
  _question.reset();
  if (_attempt == MOST_ATTEMPTS) {
    _phase = Phase::HOPELESS;
  } else {
    _phase = Phase::WAITING;
    _phase_ms = _clock.millis() + BETWEEN_MS[_attempt - 1];
  }
}

}  // namespace kav
