// Looks at whole pictures of the game, world and readouts, when the most light comes and goes.
#include "engine/device/gl_renderer.h"
#include "engine/device/sdl_display.h"
#include "engine/show/flash_meter.h"
#include "tests/game/stage/show/started_game.h"

namespace kav {
namespace {

using engine::Vec2;

constexpr int WIDTH = 320, HEIGHT = 180;

class Eye final : public engine::Renderer {
 public:
  explicit Eye(engine::Renderer& renderer) : _renderer(renderer) {}

  void prepare(const engine::Scene& scene) override { _renderer.prepare(scene); }
  void draw(const engine::Scene* scene, const engine::CanvasList* canvas) override {
    _renderer.draw(scene, canvas);
    meter.see(_renderer.picture(), now);
  }
  engine::Image picture(bool with_canvas) override { return _renderer.picture(with_canvas); }
  const engine::FrameFigures& figures() const override { return _renderer.figures(); }
  std::string adapter() const override { return _renderer.adapter(); }

  engine::FlashMeter meter;
  double now = 0.0;

 private:
  engine::Renderer& _renderer;
};

class Flashes : public StartedGame {
 protected:
  void SetUp() override {
    auto opened = engine::SdlDisplay::open({.width = WIDTH, .height = HEIGHT, .offscreen = true, .mobile_gl = true});
    if (!opened) GTEST_SKIP() << opened.error();
    _offscreen = std::move(*opened);
    _renderer.emplace(files, *_offscreen);
    display.window = {WIDTH, HEIGHT};
    screen = &eye.emplace(*_renderer);
  }
  void TearDown() override { game.reset(); }  // before what it draws with
  void sail(std::vector<std::string_view> args) {
    args.insert(args.end(), {"--kav-seed=7", "--kav-quality=low"});
    start(args);
    run_until(Flow::PLAYING);
    eye->meter = {};
    match().sim.player()->guard.floor = 0.5;
  }
  Match& match() { return game->shown()->played.match; }
  void look(double dt = FRAME) {
    eye->now += dt;
    game->frame(dt);
  }
  void expect_harmless() {
    EXPECT_GT(eye->meter.light().flashes + eye->meter.red().flashes, 0) << "there is something to see";
    EXPECT_LE(eye->meter.light().flashes, engine::FlashMeter::SAFE);
    EXPECT_LE(eye->meter.red().flashes, engine::FlashMeter::SAFE);
  }

  std::optional<Eye> eye;

 private:
  std::unique_ptr<engine::SdlDisplay> _offscreen;
  std::optional<engine::GlRenderer> _renderer;
};

// What it draws are the worst seconds of a minute there, when the sky still flickered.
TEST_F(Flashes, TheMiddleOfTheStormIsHarmless) {
  constexpr double FROM_S = 21.0, TO_S = 23.0;
  sail({"--kav-mode=quick"});
  Ship& own = *match().sim.player();
  const Vec2 here = own.pos2();
  match().storm.raise(here - Vec2(1100.0f, 0.0f), 500.0, {.wait = 60.0, .shrink = 60.0, .radius = 400.0, .dps = 0.0});
  double dark_s = 0.0;
  while (eye->now < TO_S) {
    own.teleport(here, 0.0);
    display.hidden = eye->now < FROM_S;
    look(dark_s > 0.3 ? STEP : FRAME);
    dark_s = game->show()->scene().flash.energy > 0.0 ? 0.0 : dark_s + FRAME;
  }
  expect_harmless();
}

TEST_F(Flashes, BeingUnderFireIsHarmless) {
  sail({"--kav-mode=practice"});
  Ship &own = *match().sim.player(), &foe = match().sim.ships()[1];
  foe.teleport(own.pos2() + 60.0f * own.port_beam(), own.yaw());
  for (int i = 0; i < 150; ++i) {
    if (i % 15 == 0) match().combat.hit(own, foe, 25.0);
    if (i % 15 == 7) match().combat.fire_blank(own, i % 2 == 0 ? Side::PORT : Side::STARBOARD);
    look();
  }
  expect_harmless();
}

}  // namespace
}  // namespace kav
