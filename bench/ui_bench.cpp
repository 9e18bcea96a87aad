// What a canvas full of controls costs a frame: 500 of them, of which 50 change.
#include <fmt/format.h>

#include "bench/allocations.h"
#include "bench/measure.h"
#include "engine/show/ui/ui.h"

namespace {

using namespace engine;

// Each of the 50 panels gets eight marks and one bar, so a busy frame repaints 50 bars while 400
// marks stay as they are.
constexpr int PANELS = 50, MARKS = 8;

// Both pointers are borrowed: the controls belong to the tree under the layer, so a readout is
// good only as long as they stay in it.
struct Readout {
  Control* bar;
  Control* mark;
};

// Rows of marks and a bar, each in a frame.
std::vector<Readout> fill(Control& layer, const double& value) {
  const auto box = std::make_shared<FlatStyle>();
  box->set_radius(8.0);
  box->border = Sides::all(2.0f);
  box->border_color = {};
  box->content = Sides::all(6.0f);
  const auto filled = std::make_shared<FlatStyle>();
  std::vector<Readout> readouts;
  Grid& grid = layer.make<Grid>(5, Vec2(10.0f));
  for (int i = 0; i < PANELS; ++i) {
    Row& row = grid.make<Panel>(box).make<Row>(4.0);
    for (int mark = 0; mark < MARKS; ++mark) row.make<Panel>(filled).set_min_size({10, 20});
    Control& bar = row.make<Control>();
    bar.set_min_size({100, 20});
    // The painter holds a reference to the caller's number, so it draws whatever stands there when
    // it runs. At 0.5 a bar 100 wide is filled to 50.
    bar.painter = [&value, filled](Control& self, Canvas& canvas) {
      canvas.draw_style_box(*filled, {Vec2(0.0f), self.size() * Vec2(value, 1.0)});
    };
    // The marks were made before the bar, so the front child is the row's first mark.
    readouts.push_back({&bar, row.children().front().get()});
  }
  return readouts;
}

}  // namespace

int main() {
  Ui ui;
  double value = 0.0;
  const std::vector<Readout> readouts = fill(ui.layer(10), value);
  const auto frame = [&] {
    ui.frame(0.016);
    ui.drawing();
  };
  // One frame ahead of the timing, so that the first layout and drawing don't count as standing
  // still.
  frame();
  fmt::print("ui_still {:.3f} ms\n", time_of(500, frame));

  const auto busy_frame = [&] {
    // Climbs by 0.01 a frame and falls back to 0.1 once past 0.9, so the bars differ from one
    // frame to the next.
    value = value > 0.9 ? 0.1 : value + 0.01;
    for (const Readout& readout : readouts) readout.bar->repaint();
    frame();
  };
  for (int i = 0; i < 100; ++i) busy_frame();
  fmt::print("ui_bars {:.3f} ms\n", time_of(500, busy_frame));
  // Counted only after hundreds of busy frames, so that what is allocated just once at the start
  // stays out.
  const long before = allocations;
  for (int i = 0; i < 100; ++i) busy_frame();
  fmt::print("ui_allocations {} a frame\n", (allocations - before) / 100.0);

  // Flipped before use, so the first round already goes from 10 to 20 and each later one changes
  // the width again.
  bool wide = false;
  fmt::print("ui_layout {:.3f} ms\n", time_of(500, [&] {
               wide = !wide;
               for (const Readout& readout : readouts) readout.mark->set_min_size({wide ? 20 : 10, 20});
               frame();
             }));
  fmt::print("ui_triangles {} triangles\n", ui.drawing().indices.size() / 3);
  fmt::print("ui_batches {} batches\n", ui.drawing().batches.size());
}
