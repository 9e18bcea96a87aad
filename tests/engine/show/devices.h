// Devices without a machine behind them, for tests of what is shown.
#pragma once

#include "engine/show/display.h"
#include "engine/show/renderer.h"

namespace engine {

constexpr KeyLetters keyboard(std::u32string_view a_to_z) {
  KeyLetters letters;
  std::copy(a_to_z.begin(), a_to_z.end(), letters.begin());
  return letters;
}
inline constexpr KeyLetters FRENCH = keyboard(U"QBCDEFGHIJKL,NOPARSTUVZXYW"),
                            BEPO = keyboard(U"AKXIPE,CDTSRQ'LJBOUÈV.ÉY^À");

class TestDisplay final : public Display {
 public:
  std::span<const InputEvent> poll() override {
    ++polls;
    _polled = std::exchange(events, {});
    _polled.insert(_polled.end(), restless.begin(), restless.end());
    return _polled;
  }
  void present() override { ++presented; }
  int rate() const override { return shows_fps; }
  Vec2 size() const override { return window; }
  bool is_hidden() const override { return hidden; }
  void resize(int, int) override {}
  void capture_mouse(bool on) override { captured = on; }
  void show_cursor(Cursor shown) override { cursor = shown; }
  void write_at(const std::optional<Rect>& field) override { written = field; }
  bool has_mouse() const override { return mouse; }
  const KeyLetters& letters() const override { return keyboard; }

  std::vector<InputEvent> events;    // for the next poll
  std::vector<InputEvent> restless;  // after those, with every poll: of a device that lies somewhere and trembles
  Vec2 window{1600.0f, 900.0f};
  bool captured = false, mouse = true, hidden = false;
  int shows_fps = 60;
  int polls = 0;  // one a frame
  int presented = 0;
  KeyLetters keyboard = US_LETTERS;
  std::optional<Rect> written;
  Cursor cursor = Cursor::ARROW;

 private:
  std::vector<InputEvent> _polled;
};

class TestRenderer : public Renderer {
 public:
  void prepare(const Scene&) override { ++prepared; }
  using Renderer::draw;
  void draw(const Scene* scene, const CanvasList*) override {
    ++drawn;
    if (scene) ++scenes_drawn;
  }
  Image picture(bool = true) override { return drawn > 0 ? Image(2, 2) : Image(); }
  const FrameFigures& figures() const override { return measured; }
  std::string adapter() const override { return "none"; }

  int prepared = 0, drawn = 0, scenes_drawn = 0;
  FrameFigures measured;
};

}  // namespace engine
