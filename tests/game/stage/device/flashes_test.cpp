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
    screen = &_eye.emplace(*_renderer);
  }
  void sail(std::vector<std::string_view> args) {
    args.insert(args.end(), {"--kav-seed=7", "--kav-quality=low"});
    start(args);
    run_until(Flow::PLAYING);
    _eye->meter = {};
    match().sim.player()->guard.floor = 0.5;
  }
  Match& match() { return game->shown()->played.match; }
  void look() {
    _eye->now += FRAME;
    game->frame(FRAME);
  }
  void expect_harmless() {
    EXPECT_GT(_eye->meter.light().flashes + _eye->meter.red().flashes, 0) << "there is something to see";
    EXPECT_LE(_eye->meter.light().flashes, engine::FlashMeter::SAFE);
    EXPECT_LE(_eye->meter.red().flashes, engine::FlashMeter::SAFE);
  }

 private:
  std::unique_ptr<engine::SdlDisplay> _offscreen;
  std::optional<engine::GlRenderer> _renderer;
  std::optional<Eye> _eye;
};

TEST_F(Flashes, LightningNearbyIsHarmless) {
  sail({"--kav-mode=quick"});
  const Storm& storm = match().storm;
  match().storm.tick(430.0);  // until the wall is near
  double since_strike = 0.0;
  game->show()->lightning().connect([&](const engine::Vec3&) { since_strike = 0.0; });
  for (double s = 0.0; s < 9.0; s += FRAME) {
    match().sim.player()->teleport(storm.safe_center() + Vec2(0.4 * storm.safe_radius(), 0.0), 0.5 * engine::PI);
    since_strike += FRAME;
    display.hidden = since_strike > 0.8;  // which saves drawing
    look();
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
