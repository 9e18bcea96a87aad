#include "engine/show/pads.h"

namespace engine {
namespace {

constexpr float MIDDLE = 0.5f;

}  // namespace

void Pads::join(InputEvent& event) {
  if (event.kind != InputEvent::Kind::PAD_AXIS) return;
  const auto axis = static_cast<std::size_t>(event.pad_axis);
  _pushed[event.pad][axis] = event.value;
  for (const auto& [pad, pushed] : _pushed) {
    if (std::abs(pushed[axis]) > std::abs(event.value)) event.value = pushed[axis];
  }
  if (event.pad_axis >= PadAxis::LEFT_TRIGGER) return;
  Stick& stick = _sticks[axis / 2];
  const int way = static_cast<int>(axis % 2);
  stick.at[way] = event.value;
  if (glm::length(stick.at) <= MIDDLE) {
    stick.way.reset();
  } else if (!stick.way) {
    stick.way = std::abs(stick.at.x) > std::abs(stick.at.y) ? 0 : 1;
  }
  event.rolled = stick.way && *stick.way != way;
}

}  // namespace engine
