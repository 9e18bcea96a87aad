// What lies behind words: panels and buttons that are drawn in nine patches, the ribbon, the chart's sheet. Their
// middle repeats or stretches, so nothing in it may change along the way in which it does.
#include "art/show/pictures/panels.h"

#include "art/show/pictures/palette.h"

namespace art {
namespace {

constexpr float PX = 0.01f;              // units a pixel
constexpr float TILE = 128, BOARD = 32;  // pixels
const Vec3 INK = DARK_OAK * 0.45f;

// Smooth, −1 to 1, with so many features across a tile and down it; goes on without a seam in the next tile.
float tiled_noise(Vec2 px, int across, int down) {
  const Vec2 p = glm::fract(px / TILE) * Vec2(across, down), cell = glm::floor(p);
  Vec2 t = p - cell;
  t = t * t * (3.0f - 2.0f * t);
  const auto value = [&](int dx, int dy) {
    const int x = (static_cast<int>(cell.x) + dx) % across, y = (static_cast<int>(cell.y) + dy) % down;
    return noise(Vec3(x, y, across));
  };
  return glm::mix(glm::mix(value(0, 0), value(1, 0), t.x), glm::mix(value(0, 1), value(1, 1), t.x), t.y);
}

Picture picture(int width, int height) {
  constexpr float OUTLINE_PX = 3;
  return {.width = width,
          .height = height,
          .outline = OUTLINE_PX / static_cast<float>(width),
          .view = Picture::View{{0, 0}, static_cast<float>(width) * PX}};
}

Shape boards(Vec2 half_px) {
  return [=](Vec3 p) {
    const float in_board = std::abs(std::fmod(p.y / PX + 64 * TILE, BOARD) - BOARD / 2) - BOARD / 2 + 1.5f;
    const float groove = 0.05f * smoothstep(-2.0f, 1.0f, in_board);
    return std::max(plate(half_px * PX)({p.x, p.y}), p.z + groove) * 0.7f;
  };
}

Material board_wood(Vec3 color) {
  return {color, 0.03f, 0, 0, [](Vec3 p, Vec3 c) {
            const Vec2 px = Vec2(p) / PX;
            const auto board = static_cast<int>(std::floor(std::fmod(px.y + 64 * TILE, TILE) / BOARD));
            constexpr std::array<float, 4> TINTS{1.0f, 0.9f, 1.06f, 0.95f};
            const float grain = tiled_noise(px, 2, 44) + 0.6f * tiled_noise(px, 3, 28);
            return c * TINTS[static_cast<std::size_t>(board)] *
                   (1.0f - 0.13f * smoothstep(0.0f, 0.5f, grain) + 0.05f * smoothstep(0.0f, -0.5f, grain));
          }};
}

// Boards in a frame with a metal edge and a nail at each corner.
Sheet wooden(const std::string& name, int margin, Vec3 inside, Vec3 frame, const Material& trim, float frame_px) {
  const int size = 2 * margin + static_cast<int>(TILE);
  const float half = static_cast<float>(size) / 2 - 4, nail = (half - frame_px * 0.5f - 1.5f) * PX;
  const auto ring = [&](float inset_px, float width_px, float round_px, float height, float soft) {
    return slab(border(plate(Vec2(half - inset_px) * PX, round_px * PX), width_px * PX), height, soft);
  };
  Model model;
  model.add(board_wood(inside), boards(Vec2(half - 4)));
  model.add({frame, 0.1f}, ring(0, frame_px, 16, 0.12f, 0.05f));
  model.add(trim, ring(frame_px - 3, 5, 16 - frame_px * 0.6f, 0.14f, 0.02f));
  for (const Vec2& corner : {Vec2(-1, -1), Vec2(1, -1), Vec2(-1, 1), Vec2(1, 1)}) {
    model.add(trim, ball(frame_px * 0.42f * PX), Placement().moved(Vec3(corner * nail, 0.11f)));
  }
  return {name, model, picture(size, size)};
}

// The paper of charts and letters: warm, with a darker rim; `half` as drawn, in units.
Material paper(Vec2 half, float round, float rim, const std::function<float(Vec2 px)>& blots) {
  return {rgb(0xf5e3b6), 0, 0, 0, [=](Vec3 p, Vec3 c) {
            const float inside = -plate(half, round)({p.x, p.y});
            const float blot = blots(Vec2(p) / PX);
            const Vec3 aged = mix(c, c * Vec3(0.97f, 0.93f, 0.83f), smoothstep(-0.6f, 0.9f, blot));
            return mix(rgb(0xc98f4e), aged, smoothstep(0.0f, rim, inside));
          }};
}

Sheet parchment() {
  constexpr int MARGIN = 36, SIZE = 2 * MARGIN + static_cast<int>(TILE);
  const Vec2 half = Vec2(static_cast<float>(SIZE) / 2 - 4) * PX;
  // Its edge is worn: a little in and out along each side, the same after each tile.
  const Flat edge = [=](Vec2 p) {
    const float wear =
        std::sin(p.x / PX * 0.1963f) * std::sin(p.y / PX * 0.1963f + 1) + 0.6f * std::sin((p.x + p.y) / PX * 0.3927f);
    return plate(half, 0.1f)(p) + 0.012f * (1 + wear);
  };
  Model model;
  const auto blots = [](Vec2 px) { return 0.25f * tiled_noise(px, 3, 3) + 0.25f * tiled_noise(px, 7, 6) - 0.1f; };
  model.add(paper(half, 0.1f, 0.17f, blots), slab(edge, 0.05f, 0.03f));
  return {"panel_parchment", model, picture(SIZE, SIZE)};
}

// A raised board in a gold rim. Held down it lies lower and darker; one that can't be pressed has lost its colour.
Sheet button(const std::string& state, Vec3 face, const Material& rim, float height) {
  constexpr int WIDTH = 148, HEIGHT = 96;
  const Vec2 half = Vec2(WIDTH / 2 - 4, HEIGHT / 2 - 6) * PX;
  const float down = 0.02f - (height < 0.1f ? 0.02f : 0.0f);
  Model model;
  model.add(plain(INK, 0), slab(move(plate(half, 0.17f), {0, -0.02f}), 0.01f));
  const Paint grain = [](Vec3 p, Vec3 c) {
    const float streak = tiled_noise(Vec2(p) / PX, 2, 30);
    return c * (1.0f - 0.07f * smoothstep(0.1f, 0.5f, streak)) * (1.0f + 0.35f * p.y);
  };
  model.add({face, 0.1f, 0, 0, grain}, slab(move(plate(half - 0.07f, 0.12f), {0, down}), height, 0.06f));
  model.add(rim, slab(border(move(plate(half, 0.17f), {0, down}), 0.075f), height + 0.03f, 0.035f));
  return {"btn_" + state, model, picture(WIDTH, HEIGHT)};
}

// A band of red cloth with gold along its edges; its ends are folded back behind it and cut to swallowtails.
Sheet ribbon() {
  constexpr int WIDTH = 1164, HEIGHT = 160;
  const auto band = [](float top_px, float bottom_px, Vec2 x_px) {
    return polygon({Vec2(x_px.x, 80 - top_px) * PX, Vec2(x_px.y, 80 - top_px) * PX, Vec2(x_px.y, 80 - bottom_px) * PX,
                    Vec2(x_px.x, 80 - bottom_px) * PX});
  };
  const Material red{rgb(0xe3201a), 0.0f, 0, 0, [](Vec3 p, Vec3 c) { return c * (0.92f + 0.22f * p.y); }};
  const Material dark{rgb(0xb81612), 0.0f};
  const Material gold = metal(GOLD);
  Model model;
  model.reach = 6;
  model.add(red, slab(band(8, 118, {-516, 516}), 0.06f, 0.03f), Placement().moved({0, 0, 0.2f}));
  for (const float y_px : {19.0f, 107.0f}) {
    model.add(gold, slab(band(y_px - 3.5f, y_px + 3.5f, {-516, 516}), 0.08f, 0.03f), Placement().moved({0, 0, 0.2f}));
  }
  const auto end = [&](float side) {
    const auto x = [&](float px) { return side * px * PX; };
    const auto y = [](float px) { return (80 - px) * PX; };
    model.add(dark,
              slab(polygon({{x(468), y(40)}, {x(574), y(40)}, {x(545), y(95)}, {x(574), y(150)}, {x(468), y(150)}}),
                   0.05f, 0.02f),
              Placement().moved({0, 0, -0.05f}));
    model.add(gold,
              slab(polygon({{x(468), y(138)}, {x(566), y(138)}, {x(570), y(144)}, {x(468), y(144)}}), 0.07f, 0.02f),
              Placement().moved({0, 0, -0.05f}));
    model.add({rgb(0x7c0d0c), 0.0f},
              slab(polygon({{x(468), y(112)}, {x(516), y(112)}, {x(468), y(150)}}), 0.05f, 0.01f),
              Placement().moved({0, 0, 0.08f}));
  };
  end(-1);
  end(1);
  return {"ribbon_red", model, picture(WIDTH, HEIGHT)};
}

// The sea chart's paper. The chart itself is a disc of 385 pixels around (460, 451) that the game draws; words stand
// above and below it. In the corners between lie a few old ink drawings.
Sheet map_sheet() {
  constexpr int WIDTH = 920, HEIGHT = 968;
  constexpr float CHART_PX = 385;
  const auto at = [](float x, float y) { return Vec2(x - WIDTH / 2, HEIGHT / 2 - y) * PX; };
  const Vec2 half = Vec2(WIDTH / 2 - 5, HEIGHT / 2 - 5) * PX, middle = at(460, 451);

  const Flat rose = join({star(4, 0.5f, 0.11f), turn(star(4, 0.34f, 0.1f), 45), border(disc(0.3f), 0.03f)});
  const Flat ship =
      join({curved("-0.42 -0.16, 0.46 -0.16, 0.34 -0.38, -0.3 -0.38"), line("0 -0.2, 0 0.46", 0.035f),
            polygon("0.06 0.42, 0.06 -0.08, 0.42 -0.08"), polygon("-0.06 0.34, -0.06 -0.08, -0.34 -0.08")});
  const Flat wave = curved_line("-0.6 0, -0.4 0.09, -0.2 0, 0 0.09, 0.2 0, 0.4 0.09, 0.6 0", 0.03f);
  const Flat drawings = join({move(grow(rose, 1.25f), at(836, 798)), move(grow(ship, 1.2f), at(86, 786)),
                              move(wave, at(90, 842)), move(grow(wave, 0.8f), at(78, 857))});
  const Flat rings = join({border(move(disc((CHART_PX + 12) * PX), middle), 0.035f),
                           border(move(disc((CHART_PX + 44) * PX), middle), 0.02f)});
  const Flat frame = border(plate(half - 0.12f, 0.12f), 0.025f);

  // Folded twice each way, long ago.
  const auto worn = [](Vec2 px) {
    const Vec2 fold = glm::abs(glm::fract(px / Vec2(307, 323) + 0.5f) - 0.5f) * 300.0f;
    return noise(Vec3(px * 0.006f, 1)) + 0.5f * noise(Vec3(px * 0.017f, 2)) +
           0.5f * smoothstep(3.0f, 0.0f, std::min(fold.x, fold.y));
  };
  const Material sheet = paper(half, 0.16f, 0.3f, worn);
  Model model;
  model.reach = 6.8f;
  model.add({sheet.color, 0, 0, 0,
             [=](Vec3 p, Vec3 c) {
               const Vec2 q(p);
               const float ink = smoothstep(0.008f, -0.008f, std::min(rings(q), frame(q)));
               const float faint = smoothstep(0.01f, -0.01f, drawings(q));
               return mix(mix(sheet.paint(p, c), rgb(0x8a5a2c), 0.6f * ink), rgb(0x9a6a38), 0.45f * faint);
             }},
            slab(
                [=](Vec2 p) {
                  return plate(half, 0.16f)(p) + 0.035f * (1 + noise({p.x * 3.1f, p.y * 3.1f, 5}));
                },
                0.05f, 0.03f));
  return {"map_sheet", model, picture(WIDTH, HEIGHT)};
}

}  // namespace

std::vector<Sheet> panels() {
  return {
      wooden("panel_wood", 44, rgb(0x7d4f2a), rgb(0xa5652f), metal(GOLD), 15),
      wooden("panel_wood_dark", 34, rgb(0x4a2e1a), rgb(0x6d4423), metal(rgb(0xc58a3c)), 11),
      parchment(),
      button("normal", rgb(0xa9652e), metal(GOLD), 0.12f),
      button("hover", rgb(0xca8238), metal(rgb(0xffd75a)), 0.12f),
      button("pressed", rgb(0x80491f), metal(GOLD * 0.85f), 0.07f),
      button("disabled", rgb(0x7d766e), metal(rgb(0xa09a90)), 0.12f),
      ribbon(),
      map_sheet(),
      logo(),
  };
}

}  // namespace art
