#include "engine/show/ui/layout_check.h"

#include "engine/show/ui/widgets.h"

namespace engine {
namespace {

constexpr float SLACK = 1.5f;  // px

enum class Kind { TEXT, BUTTON, CARD };

struct Thing {
  const Control* control;
  Kind kind;
  Rect box, seen;  // on the canvas, and what is left of it in a scroll area
  std::string called;
  bool may_scroll;
};

const Label& label_of(const Thing& text) { return static_cast<const Label&>(*text.control); }

std::optional<Kind> kind_of(const Control& control) {
  if (const auto* label = dynamic_cast<const Label*>(&control)) {
    return label->text().empty() ? std::nullopt : std::optional(Kind::TEXT);
  }
  const bool can_be_pressed = dynamic_cast<const Button*>(&control) || dynamic_cast<const Slider*>(&control) ||
                              dynamic_cast<const TextField*>(&control);
  if (can_be_pressed && control.pointer != Pointer::IGNORE) return Kind::BUTTON;
  const bool is_card = control.takes_room() && dynamic_cast<const Panel*>(&control);
  return is_card ? std::optional(Kind::CARD) : std::nullopt;
}

std::string name_of(const Control& control) {
  const auto* label = dynamic_cast<const Label*>(&control);
  const auto* button = dynamic_cast<const Button*>(&control);
  const std::string words = label ? label->text() : button ? button->text() : "";
  return words.empty() ? control.name : fmt::format("\"{}\"", words);
}

// `room` is what the controls above let be seen, and whether one of them cuts off what it has no room for.
void gather(const Control& control, const Rect& room, bool may_scroll, std::vector<Thing>& things) {
  if (!control.visible() || control.modulate.a <= 0.0f) return;
  if (const std::optional<Kind> kind = kind_of(control)) {
    Thing thing{&control, *kind, control.canvas_rect(), {}, name_of(control), may_scroll};
    if (kind == Kind::TEXT) thing.box = control.on_canvas().around(label_of(thing).text_rect());
    thing.seen = room.common(thing.box);
    if (!may_scroll || room.overlaps(thing.box)) things.push_back(std::move(thing));
  }
  const Rect inside = control.clips ? room.common(control.canvas_rect()) : room;
  for (const auto& child : control.children()) gather(*child, inside, may_scroll || control.clips, things);
}

bool sticks_out(const Rect& box, const Rect& room) {
  const Vec2 start = room.pos - box.pos, end = box.end() - room.end();
  return std::max({start.x, start.y, end.x, end.y}) > SLACK;
}

bool lie_over_each_other(const Thing& a, const Thing& b) {
  if (a.kind == Kind::CARD || b.kind == Kind::CARD) return false;  // that is what cards are for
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
    if (thing.kind == Kind::TEXT) {
      const Label& label = label_of(thing);
      const double size = glm::length(label.on_canvas().x) * label.style().size;
      if (size < least.text) faults.push_back(fmt::format("{} is written in {:.3g} px", thing.called, size));
      if (sticks_out(label.text_rect(), {Vec2(0.0f), label.size()})) {
        faults.push_back(fmt::format("{} sticks out of its box", thing.called));
      }
    }
    if (thing.kind == Kind::BUTTON && std::min(box.size.x, box.size.y) < least.tap - 0.5) {
      faults.push_back(fmt::format("{} is {:.0f} by {:.0f} px", thing.called, box.size.x, box.size.y));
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
