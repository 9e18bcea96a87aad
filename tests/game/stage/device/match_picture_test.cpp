// Looks at a whole match.
#include <gtest/gtest.h>

#include "engine/device/gl_renderer.h"
#include "engine/device/sdl_display.h"
#include "engine/log.h"
#include "game/account/shop.h"
#include "game/stage/show/match_show.h"

namespace kav {
namespace {

using engine::Vec2, engine::Vec3;

const engine::Files files;

// What all of them draw with is made once.
struct MatchPicture : testing::Test {
  static void SetUpTestSuite() {
    models.emplace(Models::load(files).value());
    assets.emplace(files, *models, fonts);
  }
  static void TearDownTestSuite() { assets.reset(); }

  static inline engine::Fonts fonts;
  static inline std::optional<Models> models;
  static inline std::optional<MatchAssets> assets;
};

struct ShownMatch {
  ShownMatch(const MatchAssets& assets, Mode mode, int ships, engine::SdlDisplay& display, bool mobile = false)
      : match({.mode = mode, .seed = 7, .ships = ships}, assets.models),
        orders(match.sim, match.combat, *match.sim.player()),
        show(match, orders, assets, profile_for(Tier::HIGH, mobile), actions, display, ui) {}
  void step() {
    match.step();
    show.frame(STEP, 0.0);
  }

  engine::Actions actions = default_actions();
  engine::Ui ui;
  Match match;
  DirectOrders orders;
  MatchShow show;
};

void draw_match(const MatchAssets& assets, const engine::SdlDisplay::Options& options) {
  const auto display = engine::SdlDisplay::open(options);
  if (!display) GTEST_SKIP() << display.error();
  engine::GlRenderer renderer(files, **display);
  ShownMatch shown(assets, Mode::BR, 100, **display, options.mobile_gl);
  MatchShow& show = shown.show;
  shown.step();
  renderer.prepare(show.scene());  // all programs, also of what isn't in view
  renderer.draw(show.scene());
  EXPECT_LT(renderer.figures().draw_calls, 250);

  const engine::Image image = renderer.picture();
  const std::uint8_t* sky = image.at(80, 2);
  const std::uint8_t* sea = image.at(20, 80);
  EXPECT_GT(sky[2], sky[0]);
  EXPECT_GT(sea[2], sea[0]);
  EXPECT_GT(sky[2], sea[2]);
}

TEST_F(MatchPicture, IsDrawnInFewCallsAndWithoutComplaint) {
  std::string log;
  engine::set_log_sink([&log](engine::LogTo, std::string_view line) { log += line; });
  draw_match(*assets, {.width = 160, .height = 90, .offscreen = true});
  draw_match(*assets, {.width = 160, .height = 90, .offscreen = true, .mobile_gl = true});
  engine::set_log_sink({});
  EXPECT_EQ(log, "");
}

// A fight from behind the player's ship, and then once more without each kind of thing.
TEST_F(MatchPicture, EverythingInAFightIsSeen) {
  const auto display = engine::SdlDisplay::open({.width = 320, .height = 180, .offscreen = true});
  if (!display) GTEST_SKIP() << display.error();
  engine::GlRenderer renderer(files, **display);
  ShownMatch shown(*assets, Mode::QUICK, 2, **display);
  Match& match = shown.match;
  MatchShow& show = shown.show;
  match.bots.reset();
  Ship &own = match.sim.ships()[0], &foe = match.sim.ships()[1];
  for (Ship* ship : {&own, &foe}) {
    ship->state.level = 2;
    ship->state.hull_hp = 0.2 * ship->state.hull_max;
    ship->refresh();
  }
  foe.teleport(own.pos2() + 50.0f * own.heading() + 25.0f * own.port_beam(), own.yaw() + 1.0);
  for (int i = 0; i < 90; ++i) {
    own.throttle = 3;
    if (i == 84) match.combat.fire_broadside(foe, Side::PORT, foe.position() + 60.0f * engine::on_sea(foe.port_beam()));
    shown.step();
  }
  const auto draw = [&] {
    renderer.draw(show.scene());
    return renderer.picture();
  };
  const std::function<void(engine::Node&, std::string_view, const std::function<void(engine::Node&)>&)> change =
      [&](engine::Node& node, std::string_view name, const auto& how) {
        for (const auto& child : node.children()) {
          if (child->name == name) how(*child);
          change(*child, name, how);
        }
      };
  // How many pixels show a kind of thing.
  const auto seen = [&](std::string_view name) {
    const engine::Image with = draw();
    change(show.scene().root, name, [](engine::Node& node) { node.visible = false; });
    const engine::Image without = draw();
    change(show.scene().root, name, [](engine::Node& node) { node.visible = true; });
    int pixels = 0;
    for (std::size_t i = 0; i < with.rgba.size(); i += 4) {
      int difference = 0;
      for (std::size_t k = 0; k < 3; ++k) difference += std::abs(with.rgba[i + k] - without.rgba[i + k]);
      pixels += difference > 24;
    }
    return pixels;
  };
  for (const auto& [name, least] : {std::pair{"OceanSurface", 20000},
                                    {"StormWall", 8000},
                                    {"FxSprites", 800},
                                    {"Islands", 500},
                                    {"LootBeams", 100},
                                    {"Wakes", 40},
                                    {"HullFoam", 25},
                                    {"People", 15},
                                    {"Pennant", 10}}) {
    EXPECT_GT(seen(name), least) << name;
  }
  const int rigged = seen("Hull");
  change(show.scene().root, "Hull", [](engine::Node& hull) { static_cast<engine::MeshNode&>(hull).extra.y = 1.0f; });
  EXPECT_GT(rigged, 1.5 * seen("Hull")) << "sails";
}

// Where two pictures differ by more than drivers do, a line for each place.
std::string changes(const engine::Image& before, const engine::Image& now) {
  constexpr int CELL = 8;
  constexpr float TOLERANCE = 8.0f;  // from driver to driver it is up to 6
  if (before.width != now.width || before.height != now.height) return "  their number\n";
  std::string all;
  for (int top = 0; top < now.height; top += CELL) {
    for (int left = 0; left < now.width; left += CELL) {
      Vec3 off(0.0f);
      for (int i = 0; i < CELL * CELL; ++i) {
        const std::uint8_t *a = before.at(left + i % CELL, top + i / CELL),
                           *b = now.at(left + i % CELL, top + i / CELL);
        off += Vec3(b[0] - a[0], b[1] - a[1], b[2] - a[2]) / static_cast<float>(CELL * CELL);
      }
      const float most = std::max({std::abs(off.r), std::abs(off.g), std::abs(off.b)});
      if (most > TOLERANCE) all += fmt::format("  at {}, {} by {:.0f}\n", left, top, most);
    }
  }
  return all;
}

// Moments that show what hardly any other test looks at: cloth, wood, a flag, ropes, smoke, light and weather. Who
// changes how they look finds the new pictures in build/, and takes them over if he likes them.
TEST_F(MatchPicture, ThingsLookAsTheyAreKnown) {
  constexpr int SIDE = 96, DRAWN = 2 * SIDE, ACROSS = 4;
  constexpr const char *KNOWN = "tests/game/stage/device/looks.png", *NEW = "build/looks.png";
  setenv("LIBGL_ALWAYS_SOFTWARE", "1", 1);  // each card rounds in its own way
  const auto display = engine::SdlDisplay::open({.width = DRAWN, .height = DRAWN, .offscreen = true});
  unsetenv("LIBGL_ALWAYS_SOFTWARE");
  if (!display) GTEST_SKIP() << display.error();
  engine::GlRenderer renderer(files, **display);
  if (!renderer.software()) GTEST_SKIP() << renderer.adapter();
  ShownMatch shown(*assets, Mode::QUICK, 2, **display);
  Match& match = shown.match;
  MatchShow& show = shown.show;
  match.bots.reset();
  engine::Scene& scene = show.scene();
  scene.edges = engine::Edges::PLAIN;  // alike on every card
  Ship &own = match.sim.ships()[0], &foe = match.sim.ships()[1];
  for (Ship* ship : {&own, &foe}) {
    ship->state.level = 2;
    ship->state.supplies.fill(1);
    ship->state.harpoons = {{}};
    ship->refresh();
  }
  foe.state.looks = look_bytes({"kraken", "kraken", "kraken"});
  foe.state.plating = 2;
  foe.state.hull_hp = 0.3 * foe.state.hull_max;
  foe.refresh();
  Vec2 here = own.pos2();
  const auto pass = [&](double seconds) {
    for (int i = 0; i < std::lround(seconds / STEP); ++i) {
      own.teleport(here, 0.0);
      foe.teleport(here + Vec2(30.0f, 0.0f), -0.5 * engine::PI);
      shown.step();
    }
  };
  engine::Image sheet(ACROSS * SIDE, 4 * SIDE);
  int photos = 0;
  const auto take = [&](const engine::CanvasList* canvas = nullptr) {
    renderer.draw(&scene, canvas);
    const engine::Image photo = engine::resized(renderer.picture(), {Vec2(0.0f), Vec2(DRAWN)}, SIDE, SIDE);
    const int left = photos % ACROSS * SIDE, top = photos / ACROSS * SIDE;
    for (int y = 0; y < SIDE; ++y) std::copy_n(photo.at(0, y), 4 * SIDE, sheet.at(left, top + y));
    ++photos;
  };
  const auto look = [&](const Vec3& from, const Vec3& at, double fov_deg = 50.0) {  // from the player's ship
    scene.camera.pos = engine::on_sea(here) + from;
    scene.camera.forward = engine::normalized(at - from);
    scene.camera.up = {0, 1, 0};
    scene.camera.shift = Vec2(0.0f);
    scene.camera.fov_deg = fov_deg;
    take();
  };

  pass(1.0);
  look({-22, 8, 12}, {0, 6, 0});
  scene.render_scale = 0.3;  // as a weak card draws her
  look({-22, 8, 12}, {0, 6, 0});
  scene.render_scale = 1.0;
  look({-7, 2, 0}, {0, 1.5, 0}, 14.0);  // her planks
  look({-9, 19, -5}, {0, 19, -5});      // her pennant
  look({20, 8, -16}, {30, 5, 0});
  match.sim.use_supply(own, SupplyAction::SHIELD);
  pass(1.5);
  look({-18, 34, 0}, {0, 0, 0});
  for (int i = 0; i < 300 && own.state.use_kind; ++i) pass(STEP);
  pass(0.4);
  look({-20, 8, 0}, {0, 2, 0});
  EXPECT_TRUE(match.combat.fire_harpoon(foe, own));
  pass(1.2);
  look({12, 6, -18}, {12, 2, 0});
  match.combat.fire_blank(own, Side::PORT);
  pass(0.6);
  look({12, 6, -18}, {6, 2, 0});
  show.begin_in_mist();
  pass(1.0);
  look({-40, 12, 0}, {0, 3, 0});
  pass(3.0);

  const auto storm = [&](double from_wall) {
    constexpr double RADIUS = 300.0;
    match.storm.raise(here - Vec2(0.0f, RADIUS - from_wall), RADIUS, {.wait = 60.0, .radius = RADIUS});
  };
  storm(120.0);
  const engine::Node3* bolt = nullptr;
  for (int i = 0; i < 300 && !bolt; ++i) {
    pass(STEP);
    for (const auto& node : scene.root.children()) {
      if (node->name.starts_with("Bolt") && node->visible) bolt = static_cast<const engine::Node3*>(node.get());
    }
  }
  ASSERT_TRUE(bolt);
  const Vec3 foot = Vec3(bolt->local[3]) - engine::on_sea(here);
  look(0.4f * foot + Vec3(0, 10, 0), foot + Vec3(0, 25, 0));
  storm(-60.0);
  pass(2.0);
  take();
  for (const char* program : {"canvas/spyglass", "canvas/screen_edges"}) {
    const auto material = std::make_shared<engine::Material>(program);
    material->params.set("storm", 0.5);
    material->params.set("pull", 0.6);
    material->params.set("pull_way", Vec2(-1.0f, 0.0f));
    const engine::Rect all{Vec2(0.0f), Vec2(DRAWN)};
    engine::Canvas canvas;
    canvas.use(material, all);
    canvas.draw_rect(all, {});
    take(&canvas.list);
  }

  match.storm.lift(here);
  const IslandInfo& island = match.world.islands()[0];
  here = island.pos - Vec2(0.0f, island.radius + 60.0);
  match.loot.put({.kind = LootKind::CRATE, .pos = engine::on_sea(here + Vec2(0.0f, 30.0f)), .items = {{.level = 4}}});
  pass(4.0);
  look({0, 12, -10}, {0, 4, 30});
  look({0, 120, -160}, {0, 20, 130});
  const std::string changed = changes(engine::read_image(engine::Files("."), KNOWN).value_or(engine::Image()), sheet);
  if (changed.empty()) return;
  engine::write_png(sheet, NEW);
  FAIL() << "Things look different now:\n" << changed << "If it is meant: mv " << NEW << " " << KNOWN;
}

}  // namespace
}  // namespace kav
