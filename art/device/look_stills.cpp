// Takes the shop's pictures of looks: every ship at every level, every captain and sailor, cut out of its ground, from
// the same side and in the same light.
//
//   look_stills FOLDER

#include <filesystem>

#include "engine/device/gl_renderer.h"
#include "engine/device/sdl_display.h"
#include "engine/log.h"
#include "game/appearance/show/figures.h"
#include "game/appearance/show/ship_visual.h"
#include "game/presentation/show/kav_env.h"

namespace {

using engine::Image;
using engine::Vec2;
using engine::Vec3;

// The display is 3072 × 2560 for a ship of 768 × 640; scaling down at the end smooths the edges,
// also those of the cut-out.
constexpr int FINER = 4;  // a picture is drawn so many times larger
constexpr double FOV_DEG = 18.0;

// How a kind of thing is pictured: the size, in pixels, and where in it stands what it stands on, as the shop's stages
// want it.
struct Format {
  // `foot` is a share of width and height, counted from the top left: 0.84 leaves 16 % of the
  // height below it.
  int width, height;
  Vec2 foot;
};
constexpr Format SHIP{768, 640, {0.58f, 0.84f}}, FIGURE{384, 640, {0.5f, 0.94f}};
const Vec3 SHIP_SEEN_FROM = engine::normalized(Vec3(0.86f, 0.24f, 0.62f)),
           FIGURE_SEEN_FROM = engine::normalized(Vec3(0.42f, 0.12f, 0.9f));

// Keeps one scene for all pictures. The caller puts a thing into it, calls `take`, and removes or
// hides the thing again; `take` sets anew whatever depends on size and direction.
class Studio {
 public:
  Studio(const engine::Files& files, engine::GlRenderer& renderer)
      : _renderer(renderer), _env(_scene, kav::AirTextures(files)) {
    // Runs only this once, before the settings below, so they hold for all pictures.
    _env.frame(0.0, 0.0, std::nullopt);
    _scene.fog.density = 0.0;
    _scene.sun.shadows = engine::Sun::Shadows::ONE;
    _scene.sun.shadow_size = 4096;
    _scene.sun.toward = engine::normalized(Vec3(0.5f, 0.75f, 1.0f));
    _scene.sun.energy = 1.7;
    _scene.flash = {.toward = engine::normalized(Vec3(0.1f, 0.35f, -1.0f)),  // along its edges, from behind
                    .color = engine::rgb(0x9fd0ff),
                    .energy = 1.6};
    _scene.lamps.push_back({.color = engine::rgb(0xa0d0ff), .energy = 1.3});  // from below
    _scene.camera.fov_deg = FOV_DEG;
    engine::MeshBuilder square;
    square.quad({-1, 1, 0}, {1, 1, 0}, {1, -1, 0}, {-1, -1, 0});
    // Neither light nor fog may tint the ground: `take` tells it from the thing by its colour
    // alone.
    _ground->unshaded = _ground->two_sided = true;
    _ground->fogged = false;
    _backdrop = &_scene.root.make<engine::MeshNode>("Backdrop",
                                                    std::make_shared<engine::Mesh>(std::vector{square.take(_ground)}));
    _backdrop->casts_shadow = false;
  }

  engine::Scene& scene() { return _scene; }

  // Seen from there, `foot` stands in its place, and the picture is so many metres high.
  Image take(const Format& format, const Vec3& foot, const Vec3& from, double height) {
    engine::CameraView& camera = _scene.camera;
    // The distance at which the field of view spans `height`: for 3 m it is 1.5 / tan 9°, about
    // 9.5 m. The width follows the ship's format even for figures, because the whole display is
    // always drawn.
    const double away = 0.5 * height / std::tan(engine::radians(0.5 * FOV_DEG)),
                 width = height * SHIP.width / SHIP.height;
    // `from` must be a unit vector and not vertical, or the cross product with the y axis would
    // vanish.
    const Vec3 right = engine::normalized(glm::cross(-from, Vec3(0, 1, 0))), up = glm::cross(right, -from);
    // Moves the camera's aim instead of the thing. With a foot at 0.58 the aim lies 0.08 of the
    // width to its left, so the foot appears right of the middle.
    const double aside = (0.5 - format.foot.x) * height * format.width / format.height;
    const Vec3 middle =
        foot + right * static_cast<float>(aside) + up * static_cast<float>((format.foot.y - 0.5) * height);
    camera.forward = -from;
    camera.pos = middle + from * static_cast<float>(away);
    const auto size = static_cast<float>(4.0 * width);
    // The columns are the square's axes and its place: it faces the camera, four picture widths
    // behind the aim and eight wide, enough to fill the view at that depth.
    _backdrop->local = engine::Mat4(engine::Vec4(right * size, 0), engine::Vec4(up * size, 0), engine::Vec4(from, 0),
                                    engine::Vec4(middle - from * size, 1));
    _scene.sun.shadow_distance = away + width;
    _scene.lamps[0].pos = foot + (from - 0.9f * up) * static_cast<float>(0.6 * width);
    _scene.lamps[0].reach = 2.0 * width;

    // What another ground changes is ground.
    Image picture = before(engine::rgb(0x000000));
    const Image other = before(engine::rgb(0xffffff));
    for (std::size_t i = 0; i < picture.rgba.size(); i += 4) {
      if (other.rgba[i] > picture.rgba[i] + 40) std::fill_n(&picture.rgba[i], 4, 0);
    }
    const float part = static_cast<float>(FINER * format.width);
    // Cuts the format's width out of the middle, at full height: a figure takes 1536 of 3072
    // pixels, starting at 768, while a ship takes them all.
    return resized(picture, {{0.5f * (static_cast<float>(picture.width) - part), 0.0f}, {part, picture.height}},
                   format.width, format.height);
  }

 private:
  Image before(const engine::Color& ground) {
    _ground->albedo = ground;
    _renderer.draw(_scene);
    return _renderer.picture();
  }

  engine::GlRenderer& _renderer;
  engine::Scene _scene;
  kav::Env _env;
  engine::MaterialRef _ground = std::make_shared<engine::Material>();
  // Owned by the scene's root.
  engine::MeshNode* _backdrop;
};

// An undamaged ship with all the cannons its level allows on both sides.
kav::ShipState ship_in(kav::Look look, int level) {
  kav::ShipState state;
  state.level = level;
  state.hull_hp = state.hull_max = 1.0;
  state.looks[0] = static_cast<std::uint8_t>(look);
  for (int i = 0; i < kav::at_level(kav::SHIP_LEVELS, level).cannons_per_side; ++i) {
    state.cannons_port.push_back({.level = level});
    state.cannons_starboard.push_back({.level = level});
  }
  return state;
}

}  // namespace

int main(int argc, char** argv) {
  if (argc != 2) return engine::log_error("look_stills FOLDER"), 1;
  const std::filesystem::path folder = argv[1];
  std::filesystem::create_directories(folder);
  const engine::Files files;
  const auto display =
      engine::SdlDisplay::open({.width = FINER * SHIP.width, .height = FINER * SHIP.height, .offscreen = true});
  if (!display) return engine::log_error("{}", display.error()), 1;
  engine::GlRenderer renderer(files, **display);
  Studio studio(files, renderer);
  // Ends the program at the first picture that can't be written.
  const auto write = [&](const std::string& name, const Image& picture) {
    if (!engine::write_png(picture, folder / name)) std::exit(1);
  };

  const kav::Models models = kav::Models::load(files).value();
  const kav::ShipParts parts(models);
  const kav::FigureParts figures(models);
  kav::Figures people(studio.scene(), figures);
  for (const kav::Look look : kav::LOOKS) {
    for (int level = 1; level <= kav::MAX_LEVEL; ++level) {
      const kav::Ship ship(ship_in(look, level), models);
      kav::ShipVisual visual(studio.scene().root, ship, parts);
      visual.fill_sails(1.0);
      visual.frame(0.0);
      const kav::HullInfo& hull = models.hull_info(level);
      // Height with draft, plus 6 % to spare, has to fit above the foot, and the length has to fit
      // across; the larger need wins. A ship 20 m high and 50 m long asks for 25.2 and 31, so the
      // picture is 31 m high.
      const double high = 1.06 * (hull.overall_height + hull.draft) / SHIP.foot.y, long_enough = 0.62 * hull.length;
      // The foot is the keel, `draft` below the water line at height 0.
      write(fmt::format("{}_ship_l{}.png", kav::word(look), level),
            studio.take(SHIP, {0.0f, -hull.draft, 0.0f}, SHIP_SEEN_FROM, std::max(high, long_enough)));
      // The next picture is taken in the same scene.
      visual.show(false);
    }
    for (const auto& [rank, word] : {std::pair{kav::Rank::CAPTAIN, "captain"}, {kav::Rank::SAILOR, "crew"}}) {
      kav::FigureMotion motion;
      // The same moment of the same clip for all, so that they differ only in rank and costume.
      motion.rest(kav::Clip::IDLE);
      motion.frame(0.5);
      people.clear();
      people.add({.rank = rank, .costume = look}, motion, engine::Mat4(1.0f));
      // With the foot at 0.94, 3 m leave 2.82 m for the figure and 0.18 m below it.
      write(fmt::format("{}_{}.png", kav::word(look), word), studio.take(FIGURE, Vec3(0.0f), FIGURE_SEEN_FROM, 3.0));
    }
    // Otherwise the last sailor would stand in the pictures of the next look's ships.
    people.clear();
  }
  return 0;
}
