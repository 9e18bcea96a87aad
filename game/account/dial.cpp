#include "game/account/dial.h"

namespace kav {
namespace {

constexpr std::int64_t WHOLE_MS = 4000, RESOLVE_MS = 1500, CANDIDATE_MS = 1500;
constexpr std::int64_t WORTH_ANOTHER_ROUND_MS = 50;

}  // namespace

Dial::Dial(const Ways& ways, const AccountEndpoint& service, int good_port, int failures)
    : _ways(ways),
      _service(service),
      _good_port(good_port),
      _failures(failures),
      _start_ms(ways.clock.millis()),
      _tls(engine::Tls::client(service.pins, service.name)) {
  if (const auto ip = engine::parse_ip(service.host)) {
    find_candidates({*ip});
  } else {
    _lookup = ways.names.look_up(service.host);
  }
}

Dial::State Dial::poll() {
  if (!_tls || _ways.clock.millis() - _start_ms >= WHOLE_MS) return State::FAILED;
  return _lookup ? resolve() : connect();
}

Dial::State Dial::resolve() {
  const auto ips = _lookup->result();
  if (!ips && _ways.clock.millis() - _start_ms < RESOLVE_MS) return State::DIALLING;
  _lookup.reset();
  find_candidates(ips.value_or(std::vector<engine::Ip>()));
  return _candidates.empty() ? State::FAILED : connect();
}

void Dial::find_candidates(std::vector<engine::Ip> ips) {
  // One that is good on one network card only is the last resort.
  const auto is_remote = [](const engine::Ip& ip) { return !ip.is_link_local(); };
  if (std::ranges::any_of(ips, is_remote)) std::erase_if(ips, std::not_fn(is_remote));
  const std::vector<std::uint16_t>& ports = _service.ports;
  const auto good = std::ranges::find(ports, _good_port);
  const auto first_port = static_cast<std::size_t>(good == ports.end() ? 0 : good - ports.begin());
  const auto turned = static_cast<std::size_t>(_failures);
  for (std::size_t i = 0; i < ips.size(); ++i) {
    for (std::size_t j = 0; j < ports.size(); ++j) {
      const engine::Address address{ips[(i + turned) % ips.size()], ports[(first_port + j + turned) % ports.size()]};
      if (!std::ranges::count(_candidates, address)) _candidates.push_back(address);
    }
  }
}

Dial::State Dial::connect() {
  const std::int64_t now_ms = _ways.clock.millis();
  for (;;) {
    if (!_stream) {
      if (_at == _candidates.size()) {
        if (!std::exchange(_any_timed_out, false) || now_ms - _start_ms > WHOLE_MS - WORTH_ANOTHER_ROUND_MS) {
          return State::FAILED;
        }
        _at = 0;
      }
      if (_how_far == "resolve") _how_far = "tcp";
      _stream = _ways.streams.connect(_candidates[_at]);
      _candidate_ms = now_ms;
      _is_secure = false;
    }
    engine::Stream::State state = _stream->poll();
    if (state == engine::Stream::State::OPEN && !_is_secure) {
      _how_far = "tls";
      _stream = _tls->over(std::move(_stream));
      _is_secure = true;
      state = _stream->poll();
    }
    if (state == engine::Stream::State::OPEN) return State::THROUGH;
    if (_is_secure && engine::Tls::met_stranger(*_stream)) _how_far = STRANGER;
    const bool is_late = !_is_secure && now_ms - _candidate_ms >= CANDIDATE_MS;
    if (state == engine::Stream::State::OPENING && !is_late) return State::DIALLING;
    _any_timed_out |= is_late;
    _stream.reset();
    ++_at;
  }
}

}  // namespace kav
