#include "game/stage/show/perf_pill.h"

#include <algorithm>
#include <limits>

#include "engine/show/ui/ui.h"
#include "game/online/online_status.h"

namespace kav {
namespace {

constexpr int LAYER = 120;  // above everything
constexpr int TEXT_SIZE = 22, TEXT_SIZE_BY_TOUCH = 30;
constexpr double TEXT_EVERY_MS = 500.0, WINDOW_MS = 5000.0;
constexpr float MARGIN = 8.0f, CORNER_MARGIN = 16.0f;

engine::StyleRef pill_style() {
  auto style = std::make_shared<engine::FlatStyle>();
  style->fill = {0.05f, 0.04f, 0.03f, 0.74f};
  style->border = engine::Sides::all(2.0f);
  style->border_color = {1.0f, 0.78f, 0.25f, 0.8f};
  style->set_radius(16.0);
  style->content = {16.0f, 4.0f, 16.0f, 6.0f};
  return style;
}

std::string link_text(const OnlineStatus& status) {
  const auto& link = status.link;
  const std::string ping = link.ping_ms ? fmt::format("{:.0f}", *link.ping_ms) : "—";
  return fmt::format("\nNET {} ms  ·  down {:.1f} up {:.1f} KB/s  ·  loss {:.1f} %  ·  buf {:.0f} ms  ·  {:.1f} MB",
                     ping, link.down_kbs, link.up_kbs, link.loss_pct, link.delay_ms, link.match_mb);
}

double per_second(double ms) { return ms > 0.0 ? 1000.0 / ms : 0.0; }

}  // namespace

PerfPill::PerfPill(engine::Ui& ui, const Kit& kit)
    : _kit(kit),
      _panel(ui.layer(LAYER).make<engine::Panel>(pill_style(), "PerfPill")),
      _words(_panel.make<engine::Label>("measuring…", kit.text(TEXT_SIZE))),
      _text_in_ms(TEXT_EVERY_MS) {
  _words.set_align(engine::Align::CENTER);
}

float PerfPill::lower_edge() const {
  constexpr float GAP = 8.0f;
  return MARGIN + _panel.min_size().y + GAP;
}

void PerfPill::frame(double frame_ms, double processor_ms, const Facts& facts, bool in_corner) {
  const float side = in_corner ? 0.0f : 0.5f;
  _panel.set_grow({in_corner ? 1.0f : 0.0f, 1.0f});
  _panel.place_at({side, 0.0f}, in_corner ? engine::Vec2(CORNER_MARGIN) : engine::Vec2(0.0f, MARGIN),
                  engine::Vec2(0.0f));
  _frames[_count++ % _frames.size()] = {frame_ms, processor_ms};
  _text_in_ms -= frame_ms;
  if (_text_in_ms > 0.0) return;
  _text_in_ms = TEXT_EVERY_MS;
  _words.set_text(perf_text(facts));
  _words.set_style(_kit.text(_panel.ui()->touch ? TEXT_SIZE_BY_TOUCH : TEXT_SIZE));
}

std::string PerfPill::perf_text(const Facts& facts) const {
  std::vector<double> times;
  double sum = 0.0, processor = 0.0;
  const std::size_t known = std::min(_count, _frames.size());
  while (times.size() < known && sum < WINDOW_MS) {
    const Frame& frame = _frames[(_count - 1 - times.size()) % _frames.size()];
    times.push_back(frame.ms);
    sum += frame.ms;
    processor += frame.processor_ms;
  }
  const double count = std::max<double>(static_cast<double>(times.size()), 1.0), mean = sum / count;
  std::ranges::sort(times);
  const double slow = times.empty() ? 0.0 : times[std::min(times.size() - 1, times.size() * 99 / 100)];
  const std::string text = fmt::format(
      "{:.0f} fps  ·  1% low {:.0f}  ·  {:.1f} ms  ·  cpu {:.1f} ms\n{} ×{:.2f}  ·  {} draws  ·  {:.2f} M prims",
      per_second(mean), per_second(slow), mean, processor / count, name(facts.tier), facts.scale,
      facts.drawing.draw_calls, static_cast<double>(facts.drawing.triangles) / 1e6);
  return facts.online ? text + link_text(*facts.online) : text;
}

bool ThreeFingerTap::hear(const engine::InputEvent& event, std::int64_t ms) {
  constexpr std::int64_t TOGETHER_MS = 350, LONG_AGO = std::numeric_limits<std::int64_t>::min();
  if (event.kind != engine::InputEvent::Kind::TOUCH) return false;
  if (!event.down) return _down.erase(event.finger), false;
  _down[event.finger] = ms;
  const auto is_old = [&](const auto& finger) { return finger.second < ms - TOGETHER_MS; };
  if (_down.size() < 3 || std::ranges::any_of(_down, is_old)) return false;
  for (auto& [finger, since] : _down) since = LONG_AGO;  // a fourth makes no other tap of them
  return true;
}

}  // namespace kav
