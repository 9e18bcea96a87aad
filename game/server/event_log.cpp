#include "game/server/event_log.h"

#include "game/net/net_config.h"

namespace kav {
namespace {

constexpr std::int64_t TIDY_MS = 1000;  // for so long old batches wait to be thrown away together

std::int64_t replay_ms() { return static_cast<std::int64_t>(NET.event_replay_s * 1000.0); }

}  // namespace

wire::EventQueue::Cut EventLog::cut(wire::EventQueue& waiting, int room, std::int64_t now_ms) {
  const wire::EventQueue::Cut cut = waiting.cut(_last_seq + 1, room, NET.event_batch_cap);
  if (cut.events == 0) return cut;
  drop_old(now_ms);
  _last_seq += static_cast<std::uint32_t>(cut.events);
  _batches.push_back({_last_seq, cut.batch.size(), now_ms});
  _bytes.insert(_bytes.end(), cut.batch.begin(), cut.batch.end());
  return cut;
}

void EventLog::clear() {
  _batches.clear();
  _bytes.clear();
}

bool EventLog::is_young(const Batch& batch, std::int64_t now_ms) { return now_ms - batch.sent_ms <= replay_ms(); }

void EventLog::drop_old(std::int64_t now_ms) {
  if (_batches.empty() || now_ms - _batches.front().sent_ms <= replay_ms() + TIDY_MS) return;
  const auto young = std::ranges::find_if(_batches, [&](const Batch& batch) { return is_young(batch, now_ms); });
  std::size_t size = 0;
  for (auto old = _batches.begin(); old != young; ++old) size += old->size;
  _batches.erase(_batches.begin(), young);
  _bytes.erase(_bytes.begin(), _bytes.begin() + static_cast<std::ptrdiff_t>(size));
}

}  // namespace kav
