// What a captain does, on its way to the server: his helm in every step, and his actions until they have arrived.
//
// The server counts his packets through all rooms and connections, so there is one for all of them.
#pragma once

#include <cstdint>

#include "game/net/input_packet.h"

namespace kav {

class Uplink {
 public:
  Uplink();

  wire::HelmFrame helm;  // as he holds it now

  void act(const wire::Action& action, std::int64_t now_ms);
  void arrived(std::uint8_t action) { _actions.ack(action); }
  void give_up_actions() { _actions.clear(); }

  void step();                 // takes down the helm of one step
  bool is_packet_due() const;  // every second step, and at once after an action
  wire::InputPacket packet(std::int64_t now_ms);

 private:
  wire::ActionQueue _actions;
  engine::FixedList<wire::HelmFrame, wire::InputPacket::FRAMES> _frames;  // newest first
  std::uint16_t _frame = 0, _packet = 0;
  int _steps_since_packet = 0;
  bool _has_new_action = false;
};

}  // namespace kav
