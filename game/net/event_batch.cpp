#include "game/net/event_batch.h"

#include "game/net/quantise.h"

namespace kav::wire {
namespace {

constexpr std::size_t MOST_EVENTS = 255;

struct BatchHeader {
  std::uint32_t first_seq = 0;
  std::uint8_t count = 0;
  std::uint32_t base_step = 0;
  std::uint8_t epoch = 0;
};
constexpr std::size_t HEADER_SIZE = 11;

void fields(auto& io, engine::Either<BatchHeader> auto& header) {
  io("kind", header, MT_EVENTS);
  io("first_seq", header.first_seq, engine::U32);
  io("count", header.count, engine::U8);
  io("base_step", header.base_step, engine::U32);
  io("epoch", header.epoch, engine::U8);
}

}  // namespace

void EventQueue::push(std::uint32_t step, std::span<const std::uint8_t> event, bool cosmetic) {
  _waiting.push_back({step, static_cast<std::uint32_t>(event.size()), cosmetic});
  _bytes.insert(_bytes.end(), event.begin(), event.end());
}

void EventQueue::push(std::uint32_t step, const Event& event) {
  std::array<std::uint8_t, LONGEST_EVENT> paper;
  engine::ByteWriter out(paper);
  write_event(out, event);
  push(step, out.written(), false);
}

EventQueue::Cut EventQueue::cut(std::uint32_t first_seq, int room, std::size_t cap) {
  if (_waiting.empty()) return {};
  BatchHeader header{.first_seq = first_seq,
                     .base_step = std::ranges::min(_waiting, {}, &Waiting::step).step,
                     .epoch = static_cast<std::uint8_t>(room)};
  _batch.resize(HEADER_SIZE);
  int dropped = 0;
  bool blocked = false;  // by an event that has to wait, since the later ones mustn't overtake it
  std::size_t from = 0, kept = 0, kept_bytes = 0;
  for (const Waiting event : _waiting) {
    const auto bytes = _bytes.begin() + static_cast<std::ptrdiff_t>(std::exchange(from, from + event.size));
    const bool fits = header.count == 0 || (header.count < MOST_EVENTS && _batch.size() + event.size + 1 <= cap);
    if (fits && !blocked) {
      const std::uint32_t offset = event.step - header.base_step;
      _batch.push_back(*bytes);  // its type
      _batch.push_back(static_cast<std::uint8_t>(std::min(offset, 255u)));
      _batch.insert(_batch.end(), bytes + 1, bytes + event.size);
      ++header.count;
    } else if (event.cosmetic) {
      ++dropped;
    } else {
      blocked = true;
      _waiting[kept++] = event;
      std::copy_n(bytes, event.size, _bytes.begin() + static_cast<std::ptrdiff_t>(kept_bytes));
      kept_bytes += event.size;
    }
  }
  _waiting.resize(kept);
  _bytes.resize(kept_bytes);

  engine::ByteWriter start(_batch);
  engine::FieldWriter io(start);
  fields(io, header);
  return {_batch, header.count, dropped};
}

tl::expected<EventBatch, std::string_view> read_batch(std::span<const std::uint8_t> packet) {
  engine::ByteReader in(packet);
  BatchHeader header;
  engine::FieldReader io(in);
  fields(io, header);
  if (!io.failed().empty()) return tl::unexpected(io.failed());

  EventBatch batch{.epoch = header.epoch};
  batch.events.reserve(header.count);
  for (std::uint32_t i = 0; i < header.count; ++i) {
    const auto type = in.take<std::uint8_t>();
    const auto offset = in.take<std::uint8_t>();
    std::string_view wrong;
    std::optional<Event> event = read_event(type, in, wrong);
    if (!event) return tl::unexpected(wrong);
    batch.events.push_back({header.first_seq + i, header.base_step + offset, std::move(*event)});
  }
  io.end();
  if (!io.failed().empty()) return tl::unexpected(io.failed());
  return batch;
}

}  // namespace kav::wire
