/*
 * Keeps one connection going through repeated poll() calls: it waits for the next try, dials, then
 * reads from the stream into the frame reader, from which next() takes records. Whatever goes
 * wrong ends in lose(), which closes the link and sets the time of the next try.
 */
#include "game/account/service_link.h"

#include <algorithm>

namespace kav {
namespace {

constexpr std::array<int, 6> PAUSES_S{1, 2, 4, 8, 15, 30};
constexpr int READS = 8;  // in one poll

}  // namespace

ServiceLink::ServiceLink(const Dial::Ways& ways, AccountEndpoint service)
    : _ways(ways), _service(std::move(service)), _rng(static_cast<std::uint64_t>(ways.clock.micros())) {}

void ServiceLink::poll(bool is_wanted, int good_port) {
  if (!is_wanted) return drop();
  if (_stream) {
    std::array<std::uint8_t, 8192> piece;
    // At most 8 * 8192 bytes a poll, so a busy stream can't hold up the caller.
    for (int i = 0; i < READS; ++i) _reader.add(std::span(piece).first(_stream->read(piece)));
    return;
  }
  if (!_dial) {
    if (_ways.clock.millis() < _next_try_ms) return;
    _dial = std::make_unique<Dial>(_ways, _service, good_port, _failed_dials);
  }
  const Dial::State state = _dial->poll();
  if (state == Dial::State::FAILED) {
    ++_failed_dials;
    // The text is copied before lose() destroys the dial.
    lose(std::string(_dial->how_far()));
  } else if (state == Dial::State::THROUGH) {
    _stream = _dial->take_stream();
    _port = _dial->port();
    _dial.reset();
    _reader = FrameReader(LONGEST_FRAME);
    _fail.clear();
    // _patience stays: only served() or insist() resets it, so a service that accepts and then
    // hangs up still meets growing pauses.
    _failed_dials = 0;
  }
}

std::optional<engine::Value> ServiceLink::next() {
  if (!_stream) return std::nullopt;
  auto record = _reader.next();
  if (!record && _reader.is_broken()) {
    lose("frame");
  } else if (!record && _stream->poll() == engine::Stream::State::ENDED) {
    lose("closed");
  }
  return record;
}

bool ServiceLink::send(const engine::Value& record) {
  const std::vector<std::uint8_t> frame = write_frame(record, LONGEST_REQUEST_FRAME);
  if (_stream) _stream->write(frame);
  // True means only that the record fitted; without a stream it goes nowhere.
  return !frame.empty();
}

void ServiceLink::drop() {
  _dial.reset();
  _stream.reset();
}

void ServiceLink::lose(std::string why, std::int64_t asked_s) {
  drop();
  _fail = std::move(why);
  // When unit() gives 0.5, a pause of 4 s becomes 4.5 s.
  const double pause_s = PAUSES_S[_patience] * (1.0 + 0.25 * _rng.unit());
  _patience = std::min(_patience + 1, PAUSES_S.size() - 1);
  const std::int64_t now_ms = _ways.clock.millis();
  if (asked_s > 0) _asked_until_ms = now_ms + asked_s * 1000;
  _next_try_ms = std::max(now_ms + static_cast<std::int64_t>(pause_s * 1000.0), _asked_until_ms);
}

void ServiceLink::hurry() { _next_try_ms = _asked_until_ms; }

void ServiceLink::insist() {
  _next_try_ms = _asked_until_ms = 0;
  _patience = 0;
}

}  // namespace kav
