// A canvas with the kit's fonts but none of its pictures, for tests of what is shown with them.
#pragma once

#include "engine/show/ui/ui.h"
#include "game/ui_kits/show/kav_ui_kit.h"

namespace kav {

struct ShownKit {
  engine::Fonts fonts;
  const Kit kit{engine::Files("/nowhere"), fonts};
  engine::Ui ui;
  engine::Control& root = ui.layer(0);

  // After a frame of so many seconds.
  const engine::CanvasList& drawing(double dt = 0.0) {
    ui.frame(dt);
    return ui.drawing();
  }
  engine::Rect drawn(double dt = 0.0) {  // around all of it
    engine::Rect all;
    const engine::CanvasList& list = drawing(dt);
    for (std::size_t i = 0; i < list.vertices.size(); ++i) {
      const engine::Rect point{list.vertices[i].pos, engine::Vec2(0.0f)};
      all = i == 0 ? point : all.with(point);
    }
    return all;
  }
  bool shows(const engine::Color& color, double dt = 0.0) {
    return std::ranges::any_of(drawing(dt).vertices, [paint = engine::CanvasList::Paint(color)](const auto& vertex) {
      return vertex.paint == paint;
    });
  }
};

}  // namespace kav
