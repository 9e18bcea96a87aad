// A scene drawn as a phone would, for tests that look at the picture.
#pragma once

#include <gtest/gtest.h>

#include "engine/device/gl_renderer.h"
#include "engine/device/sdl_display.h"

namespace kav {

template <int WIDTH, int HEIGHT = WIDTH>
struct DrawnScene : testing::Test {
  void SetUp() override {
    auto opened = engine::SdlDisplay::open({.width = WIDTH, .height = HEIGHT, .offscreen = true, .mobile_gl = true});
    if (!opened) GTEST_SKIP() << opened.error();
    display = std::move(*opened);
    renderer = std::make_unique<engine::GlRenderer>(files, *display);
    scene.shared.set("storm_size", 1.0);  // by which programs divide
  }

  engine::Image draw() {
    renderer->draw(scene);
    return renderer->picture();
  }
  engine::Vec3 draw_mean() {  // the mean colour of the picture, 0 to 255
    const engine::Image picture = draw();
    engine::Vec3 sum(0.0f);
    for (std::size_t i = 0; i < picture.rgba.size(); i += 4) {
      sum += engine::Vec3(picture.rgba[i], picture.rgba[i + 1], picture.rgba[i + 2]);
    }
    return sum / static_cast<float>(picture.rgba.size() / 4);
  }

  const engine::Files files;
  std::unique_ptr<engine::SdlDisplay> display;
  std::unique_ptr<engine::GlRenderer> renderer;
  engine::Scene scene;
};

}  // namespace kav
