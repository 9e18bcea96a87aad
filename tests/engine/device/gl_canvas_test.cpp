// Looks at canvases, drawn as a phone would.
#include "engine/device/gl_canvas.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "engine/device/gl_renderer.h"
#include "engine/device/sdl_display.h"

namespace engine {
namespace {

namespace fs = std::filesystem;

constexpr int WIDTH = 64, HEIGHT = 48;
constexpr Color WHITE, ORANGE{1.0f, 0.5f, 0.25f, 1.0f};
const Rect ALL{{0.0f, 0.0f}, {WIDTH, HEIGHT}};

using Seen = std::array<int, 3>;

struct GlCanvasTest : testing::Test {
  void SetUp() override {
    fs::remove_all(folder);
    fs::create_directories(folder / "kav");
    fs::copy("kav/shaders", folder / "kav/shaders", fs::copy_options::recursive);
    auto opened = SdlDisplay::open({.width = WIDTH, .height = HEIGHT, .offscreen = true, .mobile_gl = true});
    if (!opened) GTEST_SKIP() << opened.error();
    display = std::move(*opened);
    renderer = std::make_unique<GlRenderer>(files, *display);
  }
  void TearDown() override { fs::remove_all(folder); }

  void draw(const Scene* scene = nullptr) {
    renderer->draw(scene, &canvas.list);
    EXPECT_EQ(glGetError(), 0u);
    image = renderer->picture();
    ASSERT_EQ(image.width, WIDTH);
  }
  Seen seen(int x = WIDTH / 2, int y = HEIGHT / 2) const {
    const std::uint8_t* texel = image.at(x, y);
    return {texel[0], texel[1], texel[2]};
  }
  static SpriteRef one_color(const std::array<std::uint8_t, 4>& texel) {
    Image picture(8, 8);
    for (std::size_t i = 0; i < picture.rgba.size(); ++i) picture.rgba[i] = texel[i % 4];
    return std::make_shared<Sprite>(std::make_shared<Texture>(std::move(picture), Texture::Use{.mipmaps = false}));
  }

  const fs::path folder = fs::temp_directory_path() / fmt::format("kav_canvas_test_{}", getpid());
  const Files files{folder};
  std::unique_ptr<SdlDisplay> display;
  std::unique_ptr<GlRenderer> renderer;
  Canvas canvas;
  Image image;
};

void expect_near(const Seen& seen, const Seen& expected, int tolerance = 1) {
  for (std::size_t i = 0; i < 3; ++i) EXPECT_NEAR(seen[i], expected[i], tolerance) << "part " << i;
}

TEST_F(GlCanvasTest, ColoursReachTheWindowAsTheyWereGiven) {
  canvas.draw_rect({{8, 4}, {20, 10}}, ORANGE);
  draw();
  expect_near(seen(8, 4), {255, 128, 64});
  expect_near(seen(27, 13), {255, 128, 64});
  for (const auto& [x, y] : {std::pair{7, 4}, {8, 3}, {28, 13}, {27, 14}}) expect_near(seen(x, y), {0, 0, 0});
}

TEST_F(GlCanvasTest, EveryBlendingMeetsWhatLiesBelow) {
  const Color half{1.0f, 0.0f, 0.5f, 0.5f};
  for (const auto& [blend, expected] : {std::pair{Blend::ALPHA, Seen{191, 64, 128}},
                                        {Blend::ADD, Seen{255, 128, 192}},
                                        {Blend::MULTIPLY, Seen{128, 64, 96}}}) {
    canvas.clear();
    canvas.draw_rect(ALL, {0.5f, 0.5f, 0.5f, 1.0f});
    const auto material = std::make_shared<Material>();
    material->blend = blend;
    canvas.use(material);
    canvas.draw_rect(ALL, half);
    draw();
    expect_near(seen(), expected, 2);
  }
}

TEST_F(GlCanvasTest, PicturesAreTintedAndTheirClearTexelsDontColourTheirEdges) {
  const Color grey{0.5f, 0.5f, 0.5f, 1.0f};
  Image half_clear(2, 1);
  half_clear.rgba = {128, 128, 128, 255, 255, 0, 0, 0};
  const Sprite edge(std::make_shared<Texture>(std::move(half_clear), Texture::Use{.repeat = false, .mipmaps = false}));
  canvas.draw_rect(ALL, grey);
  canvas.draw_texture_rect(edge, ALL);
  canvas.draw_texture_rect(*one_color({128, 255, 255, 255}), {{0, 0}, {8, 8}}, {1.5f, 0.5f, 0.0f, 1.0f});
  draw();
  for (int x = 0; x < WIDTH; ++x) expect_near(seen(x), {128, 128, 128}, 2);
  expect_near(seen(4, 4), {192, 128, 0}, 2);
}

TEST_F(GlCanvasTest, APictureTooLargeForPhonesIsShownWhole) {
  Image picture(5000, 10);
  for (int x = 0; x < picture.width; ++x) {
    for (int y = 0; y < picture.height; ++y)
      std::ranges::copy(std::array{x < 2500 ? 255 : 0, 128, 0, 255}, picture.at(x, y));
  }
  const Sprite wide(std::make_shared<Texture>(std::move(picture), Texture::Use{.mipmaps = false}));
  canvas.draw_texture_rect(wide, ALL);
  draw();
  for (const int y : {0, HEIGHT - 1}) {
    expect_near(seen(WIDTH / 2 - 1, y), {255, 128, 0});
    expect_near(seen(WIDTH / 2, y), {0, 128, 0});
  }
}

TEST_F(GlCanvasTest, LettersStayCrispBetweenPixels) {
  Mask stripes(4, 1);
  stripes.opacity = {255, 0, 255, 0};
  const auto page = std::make_shared<Texture>(std::move(stripes));
  for (const float off : {0.0f, 0.3f, 0.7f}) {
    canvas.clear();
    Canvas::Shape shape = canvas.add_shape(4, 2, page);
    for (const Vec2& corner : {Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)}) {
      shape.point(Vec2(10.0f + off, 5.0f) + corner * Vec2(4.0f, 1.0f), {}, corner, true);
    }
    shape.quad(0, 1, 2, 3);
    draw();
    const int first = off < 0.5f ? 10 : 11;
    for (int i = 0; i < 4; ++i) EXPECT_EQ(seen(first + i, 5)[0], i % 2 == 0 ? 255 : 0) << off;
  }
}

TEST_F(GlCanvasTest, EachPictureOfADrawCallIsTheRightOne) {
  for (int i = 0; i < 8; ++i) {
    const auto grey = static_cast<std::uint8_t>(30 * i + 10);
    canvas.draw_texture_rect(*one_color({grey, 0, 0, 255}), {{8.0f * i, 0}, {8, 8}});
  }
  canvas.draw_rect({{0, 8}, {8, 8}}, WHITE);
  draw();
  EXPECT_EQ(renderer->figures().draw_calls, 1);
  for (int i = 0; i < 8; ++i) expect_near(seen(8 * i + 4, 4), {30 * i + 10, 0, 0});
  expect_near(seen(4, 12), {255, 255, 255});
}

TEST_F(GlCanvasTest, ClipsCutAtWholePixelsFromTheTop) {
  Canvas part;
  part.draw_rect(ALL, WHITE);
  canvas.list.append(part.list, {}, {}, Rect{{10, 5}, {20, 10}});
  draw();
  expect_near(seen(10, 5), {255, 255, 255});
  expect_near(seen(29, 14), {255, 255, 255});
  for (const auto& [x, y] : {std::pair{9, 5}, {10, 4}, {30, 14}, {29, 15}}) expect_near(seen(x, y), {0, 0, 0});
}

TEST_F(GlCanvasTest, MasksShowOnlyWhatWasPutIntoThem) {
  const auto page = std::make_shared<Texture>(Mask(32, 32));
  canvas.draw_texture_rect(Sprite(page), {{0, 0}, {32, 32}}, ORANGE);
  draw();
  expect_near(seen(5, 5), {0, 0, 0});
  Mask letter(3, 2);
  letter.opacity.assign(6, 255);
  page->put(letter, 4, 6);
  draw();
  expect_near(seen(4, 6), {255, 128, 64});
  expect_near(seen(6, 7), {255, 128, 64});
  for (const auto& [x, y] : {std::pair{3, 6}, {4, 5}, {7, 7}, {6, 8}}) expect_near(seen(x, y), {0, 0, 0});
  for (const int row : {2, 14, 28}) page->put(letter, 20, row);
  draw();
  for (const int row : {2, 14, 28}) expect_near(seen(20, row), {255, 128, 64});
}

TEST_F(GlCanvasTest, ProgramsKnowTheThingThatTheyPaintAndTheScreen) {
  std::ofstream(folder / "kav/shaders/places.glsl") << R"(
uniform float strength, other;
uniform vec4 tone;
vec4 fragment() {
  if (item_place().y > item_size.y / 2.0) return vec4(place / screen_size, 0.0, 1.0);
  return vec4(item_share().x, tone.g, strength + other, 1.0);
})";
  const auto material = std::make_shared<Material>("places");
  material->params.set("strength", 0.25);
  material->params.set("tone", Color{0.0f, 0.5f, 0.0f, 1.0f});
  const auto common = std::make_shared<Params>();
  common->set("strength", 1.0);
  common->set("other", 0.5);
  material->common = common;
  Canvas item;
  item.use(material, {{2, 2}, {10, 10}});
  item.draw_rect({{2, 2}, {10, 10}}, WHITE);
  canvas.list.append(item.list, Transform2::moved({6, 6}) * Transform2::scaled({2, 2}), {}, std::nullopt);
  draw();
  expect_near(seen(25, 10), {198, 128, 191}, 2);
  expect_near(seen(25, 25), {102, 135, 0}, 2);
}

TEST_F(GlCanvasTest, LiesOverTheWholeWindowAndTheSceneCanBeHadWithoutIt) {
  std::ofstream(folder / "kav/shaders/red_sky.glsl") << "vec3 sky(vec3 toward) { return vec3(0.5, 0.0, 0.0); }";
  Scene scene;
  scene.sky = std::make_shared<Material>("red_sky");
  draw(&scene);
  const Seen sky = seen();
  EXPECT_GT(sky[0], 100);
  const int right = WIDTH - 4, top = 3;
  Canvas part;
  part.draw_rect(ALL, {0.0f, 0.0f, 1.0f, 1.0f});
  canvas.list.append(part.list, {}, {}, Rect{{WIDTH - 8, 0}, {8, 8}});
  for (const bool in_time : {false, true}) {
    renderer.reset();  // which lets go of its frames
    renderer = std::make_unique<GlRenderer>(files, *display, in_time);
    for (const double scale : {1.0, 0.5}) {
      scene.render_scale = scale;
      draw(&scene);
      expect_near(seen(right, top), {0, 0, 255});
      expect_near(seen(), sky);
      image = renderer->picture(false);
      expect_near(seen(right, top), sky);
    }
  }
  draw();
  image = renderer->picture(false);
  expect_near(seen(right, top), {0, 0, 0});
}

}  // namespace
}  // namespace engine
