// The events that a captain was sent lately, in the batches in which they went, so that a new connection of his can be
// sent those that the old one lost.
//
// It numbers his events, all through his session.
#pragma once

#include "game/net/event_batch.h"

namespace kav {

class EventLog {
 public:
  explicit EventLog(std::uint32_t last_seq) : _last_seq(last_seq) {}

  // Cuts the next batch from what waits, and keeps it. Its bytes are good until the next call; empty: nothing waits.
  wire::EventQueue::Cut cut(wire::EventQueue& waiting, int room, std::int64_t now_ms);
  void clear();

  // Calls send(bytes) for every batch that is young enough and has events after number `known`.
  template <class Send>
  void repeat(std::uint32_t known, std::int64_t now_ms, const Send& send) const {
    std::span<const std::uint8_t> bytes(_bytes);
    for (const Batch& batch : _batches) {
      if (batch.last_seq > known && is_young(batch, now_ms)) send(bytes.first(batch.size));
      bytes = bytes.subspan(batch.size);
    }
  }

 private:
  struct Batch {
    std::uint32_t last_seq;
    std::size_t size;
    std::int64_t sent_ms;
  };
  static bool is_young(const Batch& batch, std::int64_t now_ms);
  void drop_old(std::int64_t now_ms);

  std::uint32_t _last_seq;
  std::vector<Batch> _batches;  // oldest first
  std::vector<std::uint8_t> _bytes;
};

}  // namespace kav
