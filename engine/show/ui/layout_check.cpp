#include "engine/show/ui/layout_check.h"

#include "engine/show/ui/widgets.h"

namespace engine {
namespace {

constexpr float SLACK = 1.5f;  // px

struct Thing {
  const Control* control;
  const Label* label;  // none: it can be pressed
  Rect box, seen;      // on the canvas, and what is left of it in a scroll area
  std::string called;
  bool may_scroll;
};

bool can_be_pressed(const Control& control) {
  return dynamic_cast<const Button*>(&control) || dynamic_cast<const Slider*>(&control) ||
         dynamic_cast<const TextField*>(&control);
}

// `room` is what the controls above let be seen, and whether one of them cuts off what it has no room for.
void gather(const Control& control, const Rect& room, bool may_scroll, std::vector<Thing>& things) {
  if (!control.visible() || control.modulate.a <= 0.0f) return;
  const auto* label = dynamic_cast<const Label*>(&control);
  const auto* button = dynamic_cast<const Button*>(&control);
  if (label && !label->text().empty()) {
    const Rect box = control.on_canvas().around(label->text_rect());
    if (room.overlaps(box))
      things.push_back({&control, label, box, room.common(box), fmt::format("\"{}\"", label->text()), may_scroll});
  } else if (can_be_pressed(control) && control.pointer != Pointer::IGNORE) {
    const std::string called = button && !button->text().empty() ? fmt::format("\"{}\"", button->text()) : control.name;
    if (const Rect box = control.canvas_rect(); room.overlaps(box))
      things.push_back({&control, nullptr, box, room.common(box), called, may_scroll});
  }
  const Rect inside = control.clips ? room.common(control.canvas_rect()) : room;
  for (const auto& child : control.children()) gather(*child, inside, may_scroll || control.clips, things);
}

bool sticks_out(const Rect& box, const Rect& room) {
  const Vec2 start = room.pos - box.pos, end = box.end() - room.end();
  return std::max({start.x, start.y, end.x, end.y}) > SLACK;
}

bool lie_over_each_other(const Thing& a, const Thing& b) {
  if (a.control->holds(*b.control) || b.control->holds(*a.control)) return false;
  const Vec2 common = a.seen.common(b.seen).size;
  return common.x > SLACK && common.y > SLACK;
}

}  // namespace

std::vector<std::string> layout_faults(const Control& root, const LeastSizes& least) {
  const Rect room = root.canvas_rect();
  std::vector<Thing> things;
  gather(root, room, false, things);
  std::vector<std::string> faults;
  for (std::size_t i = 0; i < things.size(); ++i) {
    const Thing& thing = things[i];
    const Rect& box = thing.box;
    const double size = thing.label ? glm::length(thing.label->on_canvas().x) * thing.label->style().size : INF;
    if (size < least.text) faults.push_back(fmt::format("{} is written in {:.3g} px", thing.called, size));
    if (!thing.label && std::min(box.size.x, box.size.y) < least.tap - 0.5) {
      faults.push_back(fmt::format("{} is {:.0f} by {:.0f} px", thing.called, box.size.x, box.size.y));
    }
    if (thing.label && sticks_out(thing.label->text_rect(), {Vec2(0.0f), thing.control->size()})) {
      faults.push_back(fmt::format("{} sticks out of its box", thing.called));
    }
    if (!thing.may_scroll && sticks_out(box, room)) {
      faults.push_back(fmt::format("{} sticks out of the page", thing.called));
    }
    for (std::size_t j = 0; j < i; ++j) {
      if (lie_over_each_other(thing, things[j])) {
        faults.push_back(fmt::format("{} lies over {}", thing.called, things[j].called));
      }
    }
  }
  return faults;
}

}  // namespace engine
