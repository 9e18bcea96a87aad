#include "game/online/uplink.h"

#include "game/net/net_config.h"

namespace kav {
namespace {

constexpr int STEPS_PER_PACKET = 2;

}  // namespace

Uplink::Uplink() : _actions(std::lround(NET.action_ttl_s * 1000.0)) {}

void Uplink::act(const wire::Action& action, std::int64_t now_ms) {
  _actions.push(action, now_ms);
  _has_new_action = true;
}

void Uplink::step() {
  ++_frame;
  ++_steps_since_packet;
  decltype(_frames) frames{helm};
  for (const wire::HelmFrame& before : _frames) {
    if (!frames.full()) frames.push_back(before);
  }
  _frames = frames;
}

bool Uplink::is_packet_due() const { return _has_new_action || _steps_since_packet >= STEPS_PER_PACKET; }

wire::InputPacket Uplink::packet(std::int64_t now_ms) {
  _steps_since_packet = 0;
  _has_new_action = false;
  return {.seq = ++_packet,
          .frame = _frame,
          .time = static_cast<std::uint16_t>(now_ms),
          .frames = _frames,
          .actions = _actions.pending(now_ms)};
}

}  // namespace kav
