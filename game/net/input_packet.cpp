#include "game/net/input_packet.h"

namespace kav::wire {
namespace {

struct Throttle {
  void write(engine::ByteWriter& out, int stage) const { out.put<std::uint8_t>(static_cast<std::uint8_t>(stage)); }
  bool read(engine::ByteReader& in, int& stage) const {
    stage = static_cast<std::int8_t>(in.take<std::uint8_t>());
    return stage >= -1 && stage <= 3;
  }
};

struct Rudder {
  static constexpr int STEPS = 127;  // to each side

  void write(engine::ByteWriter& out, double rudder) const {
    out.put<std::uint8_t>(static_cast<std::uint8_t>(engine::nearest<std::int8_t>(rudder * STEPS, -STEPS)));
  }
  bool read(engine::ByteReader& in, double& rudder) const {
    const auto steps = static_cast<std::int8_t>(in.take<std::uint8_t>());
    rudder = static_cast<double>(steps) / STEPS;
    return steps >= -STEPS;
  }
};

constexpr auto HELM = engine::Group([](auto& io, auto& helm) {
  io("throttle", helm.throttle, Throttle());
  io("rudder", helm.rudder, Rudder());
});
constexpr auto FRAMES = engine::ListOf(engine::Group([](auto& io, auto& frame) {
  io("helm", frame.helm, HELM);
  io("held", frame.held, engine::U8);
}));

// Its number and its kind, and what that kind needs.
struct ActionBytes {
  enum : std::uint8_t { STARBOARD = 1, AIMED = 2 };
  static constexpr engine::Scaled<std::int16_t> QUARTERS{4.0};

  void write(engine::ByteWriter& out, const Action& action) const {
    out.put<std::uint8_t>(action.seq);
    out.put<std::uint8_t>(static_cast<std::uint8_t>(index_of(action.kind) + 1));
    if (action.kind == ActionKind::FIRE) {
      const int flags = (action.side == Side::STARBOARD ? STARBOARD : 0) | (action.aim ? AIMED : 0);
      out.put<std::uint8_t>(static_cast<std::uint8_t>(flags));
    }
    if (action.kind <= ActionKind::HARPOON) SHIP.write(out, action.target);
    if (action.kind == ActionKind::FIRE) {
      const engine::Vec2 aim = action.aim.value_or(engine::Vec2(0.0f));
      QUARTERS.write(out, aim.x);
      QUARTERS.write(out, aim.y);
    }
  }

  bool read(engine::ByteReader& in, Action& action) const {
    action.seq = in.take<std::uint8_t>();
    const auto kind = in.take<std::uint8_t>();
    if (kind < 1 || kind > engine::KINDS<ActionKind>) return false;
    action.kind = static_cast<ActionKind>(kind - 1);
    const int flags = action.kind == ActionKind::FIRE ? in.take<std::uint8_t>() : 0;
    if (action.kind <= ActionKind::HARPOON) SHIP.read(in, action.target);
    if (action.kind == ActionKind::FIRE) {
      engine::Vec2 aim(0.0f);
      QUARTERS.read(in, aim.x);
      QUARTERS.read(in, aim.y);
      action.side = flags & STARBOARD ? Side::STARBOARD : Side::PORT;
      if (flags & AIMED) action.aim = aim;
    }
    return flags <= (STARBOARD | AIMED);
  }

  template <class>
  void describe(engine::FieldForm& form) const {
    for (const ActionKind kind : engine::ALL<ActionKind>) {
      std::array<std::uint8_t, 32> room;
      engine::ByteWriter out(room);
      write(out, {.kind = kind, .side = Side::STARBOARD, .target = 5, .aim = engine::Vec2(1.0f, -2.0f), .seq = 7});
      form.add(ACTION_WORDS[kind], out.written());
    }
  }
};

}  // namespace

constexpr void fields(auto& io, engine::Either<InputPacket> auto& packet) {
  io("kind", packet, MT_INPUT);
  io("seq", packet.seq, engine::U16);
  io("frame", packet.frame, engine::U16);
  io("snapshot_ack", packet.snapshot_ack, engine::U16);
  io("event_ack", packet.event_ack, engine::U32);
  io("time", packet.time, engine::U16);
  io("frames", packet.frames, FRAMES);
  io("actions", packet.actions, engine::ListOf(ActionBytes()));
}

void describe_input(engine::FieldForm& form) { form.add_fields(InputPacket()); }

std::span<const std::uint8_t> write_input(const InputPacket& packet, std::span<std::uint8_t> room) {
  engine::ByteWriter out(room);
  engine::FieldWriter io(out);
  fields(io, packet);
  return out.written();
}

tl::expected<InputPacket, std::string_view> read_input(std::span<const std::uint8_t> bytes) {
  engine::ByteReader in(bytes);
  InputPacket packet;
  engine::FieldReader io(in);
  fields(io, packet);
  io.end();
  if (!io.failed().empty()) return tl::unexpected(io.failed());
  return packet;
}

// --- the captain's side ------------------------------------------------------------------------------------------

void ActionQueue::push(Action action, std::int64_t now_ms) {
  action.seq = ++_last_seq;
  if (_queued.size() == InputPacket::ACTIONS) {
    _queued.erase(_queued.begin());
    ++_expired;
  }
  _queued.push_back({action, now_ms});
}

engine::FixedList<Action, InputPacket::ACTIONS> ActionQueue::pending(std::int64_t now_ms) {
  const auto too_old = [&](const Queued& queued) { return now_ms - queued.pushed_ms > _lifetime_ms; };
  _expired += static_cast<int>(std::erase_if(_queued, too_old));
  engine::FixedList<Action, InputPacket::ACTIONS> actions;
  for (const Queued& queued : _queued) actions.push_back(queued.action);
  return actions;
}

void ActionQueue::ack(std::uint8_t seq) {
  std::erase_if(_queued, [&](const Queued& queued) { return !seq_newer(queued.action.seq, seq); });
}

// --- the server's side ---------------------------------------------------------------------------------------------

std::optional<SeatInput::News> SeatInput::accept(const InputPacket& packet, std::int64_t now_ms) {
  if (!is_next(packet, now_ms)) return std::nullopt;
  ++_counts.packets;
  _packet = packet.seq;
  if (packet.snapshot_ack != InputPacket::NO_SNAPSHOT) _snapshot = packet.snapshot_ack;
  _event = std::max(_event, packet.event_ack);
  _time = packet.time;
  _arrived_ms = now_ms;

  News news{.frames = take_frames(packet)};
  for (const Action& action : packet.actions) {
    if (take_action(action, now_ms)) news.actions.push_back(action);
  }
  return news;
}

bool SeatInput::is_next(const InputPacket& packet, std::int64_t now_ms) {
  if (!_packets.take(now_ms)) {
    ++_counts.too_many;
    return false;
  }
  if (_packet < 0 || seq_newer(packet.seq, static_cast<std::uint16_t>(_packet))) return true;
  ++(packet.seq == _packet ? _counts.doubled : _counts.late);
  return false;
}

// How many frames are new. Only the newest steers; the others show how many got lost.
int SeatInput::take_frames(const InputPacket& packet) {
  const int carried = static_cast<int>(packet.frames.size());
  const bool first = _frame < 0;
  if (carried == 0 || (!first && !seq_newer(packet.frame, static_cast<std::uint16_t>(_frame)))) return 0;
  const int passed = first ? carried : static_cast<std::uint16_t>(packet.frame - _frame);
  const int taken = std::min(passed, carried);
  _counts.frames += taken;
  _counts.frames_missing += passed - taken;
  _frame = packet.frame;
  _helm = packet.frames[0];
  return taken;
}

bool SeatInput::take_action(const Action& action, std::int64_t now_ms) {
  if (_action >= 0 && !seq_newer(action.seq, static_cast<std::uint8_t>(_action))) {
    ++_counts.actions_repeated;
    return false;
  }
  _action = action.seq;  // also when it is one too many: it isn't to come again
  if (!_actions.take(now_ms)) return false;
  ++_counts.actions;
  return true;
}

std::uint16_t SeatInput::time_echo(std::int64_t now_ms) const {
  return _packet < 0 ? 0 : static_cast<std::uint16_t>(_time + now_ms - _arrived_ms);
}

}  // namespace kav::wire
