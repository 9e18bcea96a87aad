/*
 * Casts one ray per cell of a grid, all parallel to the view, at a Model made of distance
 * functions, and turns what they hit into an image. draw() is the way in: a Scene boxes the parts,
 * a view is taken from the Picture or fitted, look() fills the Grid with part, depth and colour,
 * draw_lines() inks the steps in depth, and finished() adds the outline and averages rays into
 * pixels. That order counts, as lines and outline are found from the parts and depths that look()
 * left behind. The Scene doesn't change once it is built, so the parallel rows share it and write
 * only to their own cells.
 */
#include <algorithm>
#include <optional>

#include "art/parallel.h"
#include "art/show/pictures/model.h"

namespace art {
namespace {

using engine::Image;

const Vec3 INK = Vec3(0x2b, 0x1d, 0x12) / 255.0f;
// Both directions are in the viewer's coordinates, so the light stays at the upper left, in front,
// however the model is turned.
const Vec3 TO_LIGHT = glm::normalize(Vec3(-0.55f, 0.72f, 0.62f));
const Vec3 TO_RIM = glm::normalize(Vec3(0.85f, -0.1f, -0.25f));

// It starts inside out, so that the first point added sets both corners. Until then it counts as
// empty.
struct Box {
  Vec3 low{1e9f}, high{-1e9f};

  bool empty() const { return low.x > high.x; }
  void add(Vec3 p) { low = glm::min(low, p), high = glm::max(high, p); }
  // Zero inside the box, since neither difference is positive there.
  float distance(Vec3 p) const { return glm::length(glm::max(glm::max(low - p, p - high), Vec3(0.0f))); }
};

// Turned as the viewer sees it: x right, y up, z at him.
class Scene {
 public:
  // Yaw acts first, then pitch, then roll. The transpose of a pure rotation undoes it, so _back
  // takes a point from the viewer's coordinates to the model's. The Scene keeps a reference to the
  // model, which has to outlive it.
  explicit Scene(const Model& model) : _model(model) {
    glm::mat4 turn(1.0f);
    turn = glm::rotate(turn, static_cast<float>(engine::radians(model.roll)), Z);
    turn = glm::rotate(turn, static_cast<float>(engine::radians(model.pitch)), X);
    turn = glm::rotate(turn, static_cast<float>(engine::radians(model.yaw)), Y);
    _back = glm::transpose(glm::mat3(turn));
    _boxes.resize(model.parts.size());
    // The boxes have their final number by now, and each task writes only its own.
    in_parallel(static_cast<int>(_boxes.size()), [&](int part) { measure(static_cast<std::size_t>(part)); });
    for (const Box& box : _boxes) {
      if (!box.empty()) _all.add(box.low), _all.add(box.high);
    }
  }

  const Box& box() const { return _all; }
  const Material& material(int part) const { return _model.parts[static_cast<std::size_t>(part)].material; }
  Vec3 place(Vec3 p, int part) const { return _model.parts[static_cast<std::size_t>(part)].placement.place(_back * p); }

  // How far it is to the nearest part; only a lower bound where that is far.
  float free(Vec3 p) const {
    float free = 1e9f;
    const Vec3 place = _back * p;
    for (std::size_t i = 0; i < _boxes.size(); ++i) {
      // The box encloses the part, so the way to it is at most the way to the part, and a part
      // whose box is no nearer than the best so far can be skipped. The costly distance is asked
      // for only within 0.3 of a box: at 0.5 the answer is just 0.5, even if the part itself is
      // 0.8 away.
      const float to_box = _boxes[i].distance(p);
      if (to_box < free) free = std::min(free, to_box > 0.3f ? to_box : _model.parts[i].distance(place));
    }
    return free;
  }

  struct Hit {
    int part = -1;
    float depth = 0;
  };
  // Follows a ray along -z from the foremost front of the boxes behind the point to their rearmost
  // back. If there are none, it would start at -1e9 and end at 1e9, so the loop doesn't run and
  // the Hit keeps part -1.
  Hit look(Vec2 point) const {
    // What doesn't lie behind the point can't be seen there.
    std::array<std::size_t, 64> parts;
    std::size_t count = 0;
    float from = -1e9f, to = 1e9f;
    for (std::size_t i = 0; i < _boxes.size() && count < parts.size(); ++i) {
      const Box& box = _boxes[i];
      if (point.x < box.low.x || point.x > box.high.x || point.y < box.low.y || point.y > box.high.y) continue;
      parts[count++] = i;
      from = std::max(from, box.high.z);
      to = std::min(to, box.low.z);
    }
    Vec3 p(point, from);
    for (int step = 0; step < 220 && p.z > to; ++step) {
      float nearest = 1e9f;
      const Vec3 place = _back * p;
      for (std::size_t i = 0; i < count; ++i) {
        const float to_box = _boxes[parts[i]].distance(p);
        // Such a part can't shorten the step any more.
        if (to_box >= nearest) continue;
        const float distance = to_box > 0.1f ? to_box : _model.parts[parts[i]].distance(place);
        if (distance < 0.0012f) return {static_cast<int>(parts[i]), p.z};
        nearest = std::min(nearest, distance);
      }
      // Going a little less than the free distance leaves a reserve for shapes whose distance
      // comes out slightly too large.
      p.z -= nearest * 0.92f;
    }
    return {};
  }

  // The four ways are corners of a tetrahedron and add up to zero, so what the distances have in
  // common cancels out and the slope remains. That takes four evaluations where pairs along the
  // axes would take six. As the offsets are made before _back, the normal is in the viewer's
  // coordinates, like the light.
  Vec3 normal(Vec3 p, int part, float around) const {
    const Part& model = _model.parts[static_cast<std::size_t>(part)];
    Vec3 sum(0.0f);
    for (const Vec3& way : {Vec3(1, -1, -1), Vec3(-1, -1, 1), Vec3(-1, 1, -1), Vec3(1, 1, 1)}) {
      sum += way * model.distance(_back * (p + way * around));
    }
    return engine::normalized(sum);
  }

 private:
  // Asks for the distance at the points of a coarse lattice, from -reach to reach on each axis.
  // The middle of a cell is 0.12 * 0.866 = 0.104 from its corners, less than NEAR = 0.108, so even
  // a tiny thing inside a cell is noticed. The cost grows with the cube of the reach: 2.6 gives 43
  // cells, thus 44 * 44 * 44 = 85184 points for each part.
  void measure(std::size_t part) {
    constexpr float STEP = 0.12f, NEAR = STEP * 0.9f;
    const int cells = static_cast<int>(2 * _model.reach / STEP);
    Box box;
    for (int z = 0; z <= cells; ++z) {
      for (int y = 0; y <= cells; ++y) {
        for (int x = 0; x <= cells; ++x) {
          const Vec3 p = Vec3(x, y, z) * STEP - _model.reach;
          if (_model.parts[part].distance(_back * p) < NEAR) box.add(p);
        }
      }
    }
    // A part that no point comes near keeps its empty box, which look() passes over.
    if (!box.empty()) _boxes[part] = {box.low - NEAR * 0.3f, box.high + NEAR * 0.3f};
  }

  const Model& _model;
  glm::mat3 _back;
  std::vector<Box> _boxes;
  Box _all;
};

struct Seen {
  int part = -1;
  float depth = -1e9f;
  Vec3 color{0.0f};
  // Less than 1 only where draw_lines() cuts a line out of a silhouette.
  float cover = 1;
};

// --- light

float lit(const Scene& scene, Vec3 from) {
  // Walks towards the light and keeps the narrowest gap in proportion to the way gone, which makes
  // soft shadows. At way 1, a gap of 0.1 leaves full light, 0.05 leaves 0.75, a mere touch 0.5,
  // and being 0.1 deep inside something gives none.
  float light = 1, way = 0.03f;
  for (int step = 0; step < 40 && way < 2.5f; ++step) {
    const float free = scene.free(from + TO_LIGHT * way);
    light = std::min(light, 0.5f + 5.0f * free / way);
    if (light <= 0) return 0;
    // The lower limit keeps it moving along close surfaces, the upper one makes it notice narrow
    // gaps on the way.
    way += glm::clamp(free, 0.015f, 0.2f);
  }
  return smoothstep(0, 1, light);
}

// Over open, flat ground the free distance equals the way and nothing is closed. If a quarter is
// missing at all four ways, the weights 1, 0.75, 0.5625 and 0.42 sum to 2.73, and the result is 1
// - 0.25 * 2.73 * 0.42 = 0.71. Nearer ways weigh more, so that creases darken.
float openness(const Scene& scene, Vec3 p, Vec3 normal) {
  float closed = 0, weight = 1;
  for (const float way : {0.03f, 0.08f, 0.16f, 0.28f}) {
    closed += weight * std::max(0.0f, way - scene.free(p + normal * way)) / way;
    weight *= 0.75f;
  }
  return glm::clamp(1.0f - closed * 0.42f, 0.0f, 1.0f);
}

// From the colour's own shade over itself to its light: shadows stay full and lean to violet, lights go to cream.
Vec3 toned(Vec3 color, float light) {
  const Vec3 full = mix(color, color * color, 0.65f);
  const Vec3 shade = full * Vec3(0.52f, 0.44f, 0.54f) + Vec3(0.02f, 0.01f, 0.05f);
  const Vec3 bright = mix(color * 1.1f, Vec3(1.0f, 0.97f, 0.84f), 0.30f);
  // Both halves give the plain colour at a light of 0.6, so there is no visible seam between them.
  return light < 0.6f ? mix(shade, color, smoothstep(0.0f, 0.6f, light))
                      : mix(color, bright, smoothstep(0.6f, 1.15f, light));
}

// Gathers sun, sky and openness into one brightness, lets toned() make a colour of it, and then
// lays highlight, rim light and glow over that.
Vec3 shaded(const Scene& scene, Vec3 p, int part) {
  const Material& material = scene.material(part);
  const Vec3 normal = scene.normal(p, part, 0.006f);
  const Vec3 color = material.paint ? material.paint(scene.place(p, part), material.color) : material.color;
  const float open = openness(scene, p, normal);
  const float facing = glm::dot(normal, TO_LIGHT);
  // What faces away from the light needs no walk towards it. The start is lifted off the surface,
  // which would otherwise shadow itself.
  const float sun = facing > 0 ? smoothstep(0.0f, 0.75f, facing) * lit(scene, p + normal * 0.012f) : 0.0f;
  const float sky = 0.5f + 0.5f * normal.y;
  // An open surface that faces up in full sun gets 0.38 + 0.66 = 1.04, an open one that faces down
  // in shadow 0.12.
  float light = (0.12f + 0.26f * sky) * open + 0.66f * sun * (0.6f + 0.4f * open);

  // The rays are parallel, so the viewer is at Z for every point.
  const Vec3 mirrored = glm::reflect(-Z, normal);
  if (material.metal > 0) {
    // A horizon in the mirror, bent a little by where the thing stands.
    const float height = mirrored.y - 0.25f * mirrored.x;
    const float sky_light = smoothstep(-0.05f, 0.3f, height) * (1.0f - 0.35f * smoothstep(0.5f, 0.95f, height));
    // The edges are given in falling order, so this grows as the mirrored direction sinks.
    const float ground = 0.45f * smoothstep(-0.15f, -0.7f, height);
    light = glm::mix(light, (0.1f + 0.95f * sky_light + ground) * (0.45f + 0.55f * open) * (0.65f + 0.35f * sun),
                     material.metal * 0.75f);
  }
  Vec3 result = toned(color, light);

  const float highlight = glm::dot(mirrored, TO_LIGHT);
  // Tied to the sun, so that nothing sparkles in shadow. Two thirds of full sun are enough for the
  // whole highlight.
  result = mix(result, Vec3(1.0f, 0.98f, 0.9f),
               material.shine * smoothstep(0.86f, 0.97f, highlight) * glm::clamp(sun * 1.5f, 0.0f, 1.0f));
  const float rim = smoothstep(0.45f, 0.95f, 1.0f - normal.z) * std::max(0.0f, glm::dot(normal, TO_RIM));
  result = mix(result, glm::min(color * 0.6f + Vec3(0.25f, 0.5f, 0.62f), Vec3(1.0f)), 0.5f * rim * open);
  // Full glow brings back the material's own colour and undoes all of the lighting above.
  return mix(result, color, material.glow);
}

// --- the picture

struct Grid {
  int width, height;
  Vec2 corner;  // upper left, in units
  float step;   // units between rays
  std::vector<Seen> seen;

  // The units span the width, and the height follows as cells are square. Rays go through the
  // middles of cells: 4 cells over 4 units lie at -1.5, -0.5, 0.5 and 1.5 from the middle.
  Grid(int w, int h, Vec2 middle, float units) : width(w), height(h), step(units / static_cast<float>(w)) {
    corner = middle + Vec2(-0.5f * static_cast<float>(w - 1), 0.5f * static_cast<float>(h - 1)) * step;
    seen.resize(static_cast<std::size_t>(w) * static_cast<std::size_t>(h));
  }
  Vec2 point(int x, int y) const { return corner + Vec2(x, -y) * step; }
  Seen& at(int x, int y) { return seen[static_cast<std::size_t>(y) * static_cast<std::size_t>(width) + x]; }
  const Seen& at(int x, int y) const { return seen[static_cast<std::size_t>(y) * static_cast<std::size_t>(width) + x]; }
  bool holds(int x, int y) const { return x >= 0 && y >= 0 && x < width && y < height; }
};

// Colours are asked for only where something is hit, and from several threads at once, so the
// function must not change shared state.
void look(const Scene& scene, Grid& grid, const std::function<Vec3(Vec3 p, int part)>& color) {
  in_parallel(grid.height, [&](int y) {
    for (int x = 0; x < grid.width; ++x) {
      const Scene::Hit hit = scene.look(grid.point(x, y));
      if (hit.part < 0) continue;
      grid.at(x, y) = {hit.part, hit.depth, color(Vec3(grid.point(x, y), hit.depth), hit.part)};
    }
  });
}

// The boxes are rougher than the outline, so a trial run of 200 by 200 rays finds how much is
// really seen.
Picture::View fitted(const Scene& scene, const Picture& picture, float share) {
  constexpr int SIZE = 200;
  const Box& box = scene.box();
  const Vec3 size = box.high - box.low;
  Grid grid(SIZE, SIZE, Vec2(box.low + size * 0.5f), std::max(size.x, size.y));
  look(scene, grid, [](Vec3, int) { return Vec3(0.0f); });
  Box seen;
  for (int y = 0; y < SIZE; ++y) {
    for (int x = 0; x < SIZE; ++x) {
      if (grid.at(x, y).part >= 0) seen.add(Vec3(grid.point(x, y), 0));
    }
  }
  // The first and last ray that hit lie one cell less apart than the cells they stand for.
  const Vec3 wanted = seen.high - seen.low + grid.step;
  const float free = 1.0f - 2.0f * (picture.outline + picture.margin);
  const float aspect = static_cast<float>(picture.height) / static_cast<float>(picture.width);
  const float free_height = aspect - 2.0f * (picture.outline + picture.margin);
  // Outline and margin are shares of the width, in the height too. In a picture of 1200 by 760
  // with 0.015 for both together, 0.97 and 0.603 remain free; something 2 wide and 1 high needs
  // max(2.06, 1.66) = 2.06 units. A share below 1 widens the view and so makes the thing smaller.
  return {Vec2(seen.low + seen.high) * 0.5f, std::max(wanted.x / free, wanted.y / free_height) / share};
}

// Where a nearer part begins, what lies behind it gets a line.
void draw_lines(Grid& grid, const Scene& scene, float width, bool cut_out) {
  const Grid before = grid;
  const float radius = width / grid.step;
  in_parallel(grid.height, [&](int y) {
    for (int x = 0; x < grid.width; ++x) {
      const Seen& here = before.at(x, y);
      if (here.part < 0 || scene.material(here.part).glow > 0.5f) continue;
      float most = 0;
      for (int i = 0; i < 16; ++i) {
        for (const float reach : {0.5f, 1.0f}) {
          const auto angle = static_cast<float>(engine::TAU * i / 16);
          const int nx = x + static_cast<int>(std::lround(std::cos(angle) * radius * reach));
          const int ny = y + static_cast<int>(std::lround(std::sin(angle) * radius * reach));
          // Against empty space there is no line here, as finished() draws the outline there.
          if (!before.holds(nx, ny) || before.at(nx, ny).part < 0) continue;
          float nearer = before.at(nx, ny).depth - here.depth;
          // A surface that leans at the viewer comes nearer, too, but as much as it goes away on the other side.
          const int ox = 2 * x - nx, oy = 2 * y - ny;
          if (before.holds(ox, oy) && before.at(ox, oy).part == here.part) {
            // On an even slope that gains 0.1 on this side and loses 0.1 on the other, this comes
            // to 0 and no line appears. The minimum keeps a rise on both sides from counting
            // twice.
            nearer = std::min(nearer, nearer + before.at(ox, oy).depth - here.depth);
          }
          const bool same = before.at(nx, ny).part == here.part;
          // A fold within one part has to be several times deeper than a step between two parts to
          // get a line.
          most = std::max(most, same ? smoothstep(0.12f, 0.2f, nearer) : smoothstep(0.015f, 0.05f, nearer));
        }
      }
      Seen& seen = grid.at(x, y);
      if (cut_out) {
        // A silhouette has a single colour, so its inner lines can only show as gaps.
        seen.cover = 1.0f - most;
      } else {
        seen.color = mix(seen.color, mix(INK, seen.color * 0.35f, 0.35f), most);
      }
    }
  });
}

// For every ray how far the nearest hit lies, in rays: exact, one direction after the other.
std::vector<float> distances(const Grid& grid) {
  // Only the distance along the row is found here; finished() adds the rows above and below. With
  // one hit at x = 3 of 6, the pass from the left leaves large numbers before it and 0, 1, 2 from
  // it on, and the pass from the right makes that 3, 2, 1, 0, 1, 2.
  const int w = grid.width, h = grid.height;
  std::vector<float> rows(grid.seen.size());
  in_parallel(h, [&](int y) {
    float* row = &rows[static_cast<std::size_t>(y) * static_cast<std::size_t>(w)];
    float since = 1e4f;
    for (int x = 0; x < w; ++x) row[x] = since = grid.at(x, y).part >= 0 ? 0 : since + 1;
    since = 1e4f;
    for (int x = w - 1; x >= 0; --x) row[x] = std::min(row[x], since = grid.at(x, y).part >= 0 ? 0 : since + 1);
  });
  return rows;
}

Image finished(const Grid& grid, const Picture& picture) {
  const int fine = picture.fine;
  const float radius = picture.outline * static_cast<float>(grid.width);
  // Rows further off than this can't bring any ink, even with the half ray of soft edge.
  const int reach = static_cast<int>(std::ceil(radius)) + 1;
  const std::vector<float> rows = distances(grid);
  Image image(picture.width, picture.height);
  in_parallel(image.height, [&](int y) {
    for (int x = 0; x < image.width; ++x) {
      Vec3 sum(0.0f);
      float cover = 0;
      for (int fy = y * fine; fy < (y + 1) * fine; ++fy) {
        for (int fx = x * fine; fx < (x + 1) * fine; ++fx) {
          if (const Seen& seen = grid.at(fx, fy); seen.part >= 0) {
            sum += seen.color * seen.cover;
            cover += seen.cover;
            continue;
          }
          if (picture.flat) continue;
          float nearest = 1e9f;
          for (int ny = std::max(0, fy - reach); ny <= std::min(grid.height - 1, fy + reach); ++ny) {
            const float across = rows[static_cast<std::size_t>(ny) * static_cast<std::size_t>(grid.width) + fx];
            const auto down = static_cast<float>(ny - fy);
            nearest = std::min(nearest, across * across + down * down);
          }
          // The edge fades over one ray: with a radius of 5, a distance of 4.5 gives full ink, 5
          // gives half and 5.5 none.
          const float ink = glm::clamp(radius + 0.5f - std::sqrt(nearest), 0.0f, 1.0f);
          sum += INK * ink;
          cover += ink;
        }
      }
      std::uint8_t* pixel = image.at(x, y);
      // Divided by what is covered and not by the number of rays, so that half empty pixels at the
      // edge keep their full colour and only their alpha drops.
      const Vec3 color = cover > 0 ? sum / cover : picture.flat.value_or(INK);
      for (int i = 0; i < 3; ++i) {
        pixel[i] = static_cast<std::uint8_t>(std::lround(255.0f * glm::clamp(color[i], 0.0f, 1.0f)));
      }
      pixel[3] = static_cast<std::uint8_t>(std::lround(255.0f * cover / static_cast<float>(fine * fine)));
    }
  });
  return image;
}

}  // namespace

// The position turns along with the part, so a part that was moved first swings around the origin.
// In back, the new turn is undone before the older ones.
Placement Placement::turned(Vec3 axis, float degrees) const {
  const glm::mat3 turn(glm::rotate(glm::mat4(1.0f), static_cast<float>(engine::radians(degrees)), axis));
  return {back * glm::transpose(turn), turn * at, size};
}

// Back holds the way from outside to the part, so its transpose carries the part's position out
// into the whole.
Placement Placement::in(const Placement& whole) const {
  return {back * whole.back, whole.at + glm::transpose(whole.back) * at * whole.size, size * whole.size};
}

Image draw(const Model& model, const Picture& picture) {
  const Scene scene(model);
  const Picture::View view = picture.view ? *picture.view : fitted(scene, picture, model.share);
  Grid grid(picture.width * picture.fine, picture.height * picture.fine, view.middle, view.width);
  look(scene, grid, [&](Vec3 p, int part) { return picture.flat ? *picture.flat : shaded(scene, p, part); });
  // Both widths are shares of the picture's width. Times the view's width this gives units, which
  // draw_lines() divides by its step, so the zoom doesn't change how thick lines look.
  draw_lines(grid, scene, picture.outline * 0.45f * view.width, picture.flat.has_value());
  return finished(grid, picture);
}

}  // namespace art
