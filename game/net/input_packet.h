// What a captain sends, 15 times a second: his helm and his actions.
//
// A packet repeats the newest six frames of the helm and all actions that the server hasn't yet confirmed, so a lost
// packet costs neither steering nor a shot. ActionQueue keeps the captain's side of that, SeatInput the server's.
#pragma once

#include <span>
#include <tl/expected.hpp>

#include "engine/fixed_list.h"
#include "engine/rate_limit.h"
#include "game/net/quantise.h"

namespace kav::wire {

enum class ActionKind { FIRE, HARPOON, SHIELD, REPAIR };
inline constexpr engine::Words<ActionKind> ACTION_WORDS{"fire", "harpoon", "shield", "repair"};

struct Action {
  ActionKind kind = ActionKind::FIRE;
  Side side = Side::PORT;           // to fire from
  int target = -1;                  // the ship meant; −1: none
  std::optional<engine::Vec2> aim;  // where to fire, from the ship's own place
  std::uint8_t seq = 0;             // the queue numbers it
};

enum HeldKey : std::uint8_t { HOLDS_CUT = 1, HOLDS_SPYGLASS = 2 };
struct HelmFrame {
  Helm helm;
  std::uint8_t held = 0;  // of HeldKey
};

struct InputPacket {
  static constexpr std::size_t FRAMES = 6, ACTIONS = 4;

  std::uint16_t seq = 0;
  std::uint16_t frame = 0;  // number of the newest frame
  std::uint16_t snapshot_ack = NO_SNAPSHOT;
  std::uint32_t event_ack = 0;                  // 0: none yet
  std::uint16_t time = 0;                       // the captain's clock in milliseconds
  engine::FixedList<HelmFrame, FRAMES> frames;  // newest first
  engine::FixedList<Action, ACTIONS> actions;   // oldest first

  static constexpr std::uint16_t NO_SNAPSHOT = 65535;
  static constexpr std::size_t LONGEST = 65;  // bytes
};

std::span<const std::uint8_t> write_input(const InputPacket& packet, std::span<std::uint8_t> room);
// The packet, or the name of the field that was wrong.
tl::expected<InputPacket, std::string_view> read_input(std::span<const std::uint8_t> bytes);
void describe_input(engine::FieldForm& form);

// Actions that the server hasn't confirmed, at most four and none too old.
class ActionQueue {
 public:
  explicit ActionQueue(std::int64_t lifetime_ms) : _lifetime_ms(lifetime_ms) {}

  void push(Action action, std::int64_t now_ms);
  engine::FixedList<Action, InputPacket::ACTIONS> pending(std::int64_t now_ms);
  void ack(std::uint8_t seq);  // this one has arrived, and with it all before
  void clear() { _queued.clear(); }
  int expired() const { return _expired; }  // how many were given up

 private:
  struct Queued {
    Action action;
    std::int64_t pushed_ms = 0;
  };
  const std::int64_t _lifetime_ms;
  std::vector<Queued> _queued;  // oldest first
  std::uint8_t _last_seq = 0;
  int _expired = 0;
};

// What the server has of one captain's input: each frame and each action once, whatever the network does to the
// packets.
class SeatInput {
 public:
  SeatInput(int packets_per_s, int actions_per_s) : _packets(packets_per_s), _actions(actions_per_s) {}

  struct News {
    int frames = 0;  // that are new
    engine::FixedList<Action, InputPacket::ACTIONS> actions;
  };
  std::optional<News> accept(const InputPacket& packet, std::int64_t now_ms);  // nothing: the packet doesn't count

  const HelmFrame* helm() const { return _frame < 0 ? nullptr : &_helm; }  // the newest; none before the first packet
  std::uint16_t frame_ack() const { return static_cast<std::uint16_t>(std::max(_frame, 0)); }
  int action_ack() const { return _action; }  // −1: none yet; so is the next
  int snapshot_ack() const { return _snapshot; }
  std::uint32_t event_ack() const { return _event; }
  std::uint16_t time_echo(std::int64_t now_ms) const;  // the captain's clock by now, but for the way here

  struct Counts {
    int packets = 0, doubled = 0, late = 0, too_many = 0;
    int frames = 0, frames_missing = 0;
    int actions = 0, actions_repeated = 0;
  };
  const Counts& counts() const { return _counts; }

 private:
  bool is_next(const InputPacket& packet, std::int64_t now_ms);
  int take_frames(const InputPacket& packet);
  bool take_action(const Action& action, std::int64_t now_ms);

  engine::RateLimit _packets, _actions;
  int _packet = -1, _frame = -1, _action = -1, _snapshot = -1;  // the newest number of each; −1: none yet
  std::uint32_t _event = 0;
  HelmFrame _helm;
  std::uint16_t _time = 0;
  std::int64_t _arrived_ms = 0;
  Counts _counts;
};

}  // namespace kav::wire
