// Events on their way: a queue for each viewer, from which batches are cut, and the batches read again.
//
// Events are counted for each captain, across his rooms and connections, so that he can name the last one he knows. A
// batch can be sent again as it is: who knows some of its events passes over them.
#pragma once

#include <array>
#include <span>
#include <tl/expected.hpp>
#include <vector>

#include "game/net/events.h"

namespace kav::wire {

class EventQueue {
 public:
  // `event` is what write_event() wrote. A cosmetic one is dropped where there is no room for it.
  void push(std::uint32_t step, std::span<const std::uint8_t> event, bool cosmetic);
  void push(std::uint32_t step, const Event& event);  // that nobody else hears of
  bool empty() const { return _waiting.empty(); }

  struct Cut {
    std::span<const std::uint8_t> batch;  // good until the next call; empty when nothing waited
    int events = 0, dropped = 0;
  };
  // The next batch: the oldest events, as many as fit, but at least one. What must not be lost and doesn't fit waits.
  Cut cut(std::uint32_t first_seq, int room, std::size_t cap);

 private:
  struct Waiting {
    std::uint32_t step;
    std::uint32_t size;
    bool cosmetic;
  };
  std::vector<Waiting> _waiting;
  std::vector<std::uint8_t> _bytes;  // theirs, one after the other
  std::vector<std::uint8_t> _batch;
};

struct NetEvent {
  std::uint32_t seq = 0;
  std::uint32_t step = 0;  // of the room, when it happened
  Event event;
};
struct EventBatch {
  std::uint8_t epoch = 0;  // the room, in its lowest eight bits
  std::vector<NetEvent> events;
};
// All of the batch or, when anything in it is wrong, the name of the field.
tl::expected<EventBatch, std::string_view> read_batch(std::span<const std::uint8_t> packet);

}  // namespace kav::wire
