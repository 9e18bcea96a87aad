// Paints the clouds of the sky and of the storm's wall, by following light through them.
//
//   cmake --build build/release --target clouds && build/release/clouds [SAMPLES]
//
// writes kav/sky/clouds.png and kav/sky/storm_wall.png, which takes some minutes. 16 samples a pixel give a quick,
// grainy try.
//
// The sun's height never changes, but where it stands around the viewer does: clouds drift, and the wall runs in a
// circle. So every cloud is lit from four sides, and the picture keeps what a program needs to light it from any:
//   red    light, as a mean of the four sides
//   green  0.5 + half of what a sun behind the cloud gives more than one in front of it
//   blue   0.5 + half of what a sun to the right gives more than one to the left
//   alpha  opacity
#include "art/parallel.h"
#include "engine/log.h"
#include "engine/random.h"
#include "engine/show/image.h"

namespace {

using art::in_parallel;
using engine::Random;
using engine::TAU;
using engine::Vec3;
using engine::Vec4;
using glm::ivec3;

constexpr double SUN_HEIGHT_DEG = 48.0;  // as the match's sun

// Light scatters far more ahead than aside in a cloud. Past its first turn that is as good as a thinner cloud that
// scatters to all sides alike, which takes far fewer steps to follow.
constexpr float SEEN_PER_M = 0.035f, FOLLOWED_PER_M = 0.012f;

// --- bulges: how near the next of many scattered points is, in three sizes. Repeats at 1 in each direction.

class Bulges {
 public:
  Bulges() : _values(std::size_t{SIZE} * SIZE * SIZE) {
    for (const int cells : {8, 16, 32}) {
      Random rng(static_cast<std::uint64_t>(cells));
      std::vector<Vec3> points(static_cast<std::size_t>(cells * cells * cells));
      for (Vec3& point : points) point = {rng.unit(), rng.unit(), rng.unit()};
      in_parallel(SIZE, [&](int z) {
        for (int y = 0; y < SIZE; ++y) {
          for (int x = 0; x < SIZE; ++x) {
            const Vec3 place = Vec3(x, y, z) * (static_cast<float>(cells) / SIZE);
            _values[index(x, y, z)] += 8.0f / static_cast<float>(cells) * nearness(place, cells, points);
          }
        }
      });
    }
  }

  // About −1 to 1, and highest in the middle of a bulge.
  float at(const Vec3& place) const {
    const Vec3 p = (place - glm::floor(place)) * static_cast<float>(SIZE);
    const ivec3 low(p);
    const Vec3 t = p - Vec3(low);
    const auto along_x = [&](int y, int z) {
      return glm::mix(_values[index(low.x, y, z)], _values[index(low.x + 1, y, z)], t.x);
    };
    const auto in_layer = [&](int z) { return glm::mix(along_x(low.y, z), along_x(low.y + 1, z), t.y); };
    return glm::mix(in_layer(low.z), in_layer(low.z + 1), t.z);
  }

 private:
  static constexpr int SIZE = 128;

  static std::size_t index(int x, int y, int z) {
    return static_cast<std::size_t>(((z % SIZE) * SIZE + y % SIZE) * SIZE + x % SIZE);
  }
  static float nearness(const Vec3& place, int cells, const std::vector<Vec3>& points) {
    const ivec3 cell(place);
    float nearest = 4.0f;  // squared
    for (int i = 0; i < 27; ++i) {
      const ivec3 at = cell + ivec3(i % 3, i / 3 % 3, i / 9) - 1, known = (at + cells) % cells;
      const Vec3 point = points[static_cast<std::size_t>((known.z * cells + known.y) * cells + known.x)];
      const Vec3 way = Vec3(at) + point - place;
      nearest = std::min(nearest, glm::dot(way, way));
    }
    return 1.0f - 2.0f * std::sqrt(nearest);
  }

  std::vector<float> _values;
};

// --- a cloud's body, as densities from 0 to 1 in cubes of equal size

class Body {
 public:
  struct Options {
    float dense = 1.0f;    // a cloud so many times as thick looks as many times as large
    bool repeats = false;  // goes on along x without an end
  };
  Body(const Vec3& from, const Vec3& to, float cube, const Options& options)
      : _from(from), _cube(cube), _size(glm::ceil((to - from) / cube)), _options(options) {
    _densities.resize(static_cast<std::size_t>(_size.x) * _size.y * _size.z);
  }

  const Vec3& from() const { return _from; }
  Vec3 to() const { return _from + Vec3(_size) * _cube; }
  float cube() const { return _cube; }
  const ivec3& size() const { return _size; }
  bool repeats() const { return _options.repeats; }
  float seen_per_m() const { return SEEN_PER_M * _options.dense; }
  float followed_per_m() const { return FOLLOWED_PER_M * _options.dense; }

  bool contains(const Vec3& place) const {
    const Vec3 a = place - _from, b = to() - place;
    return std::min({a.y, a.z, b.y, b.z}) >= 0.0f && (repeats() || std::min(a.x, b.x) >= 0.0f);
  }
  Vec3 middle(const ivec3& cube) const { return _from + (Vec3(cube) + 0.5f) * _cube; }
  ivec3 cube_at(const Vec3& place) const { return ivec3(glm::floor((place - _from) / _cube)); }

  // Null outside.
  float* find(ivec3 at) {
    if (repeats()) at.x = ((at.x % _size.x) + _size.x) % _size.x;
    if (glm::any(glm::lessThan(at, ivec3(0))) || glm::any(glm::greaterThanEqual(at, _size))) return nullptr;
    return &_densities[(static_cast<std::size_t>(at.z) * _size.y + at.y) * _size.x + at.x];
  }
  float density(const ivec3& at) const {
    const float* const found = const_cast<Body*>(this)->find(at);
    return found ? *found : 0.0f;
  }
  float smooth_density(const Vec3& place) const {
    const Vec3 p = (place - _from) / _cube - 0.5f, low = glm::floor(p), t = p - low;
    const auto along_x = [&](int y, int z) {
      return glm::mix(density(ivec3(low) + ivec3(0, y, z)), density(ivec3(low) + ivec3(1, y, z)), t.x);
    };
    return glm::mix(glm::mix(along_x(0, 0), along_x(1, 0), t.y), glm::mix(along_x(0, 1), along_x(1, 1), t.y), t.z);
  }

 private:
  Vec3 _from;
  float _cube;  // m
  ivec3 _size;
  Options _options;
  std::vector<float> _densities;
};

struct Ball {
  Vec3 center;
  float radius;
};

// Balls on balls on balls, as a rising cloud swells.
void swell(std::vector<Ball>& balls, const Ball& ball, int generations, Random& rng) {
  balls.push_back(ball);
  if (generations == 0) return;
  for (int i = rng.whole(6, 9); i > 0; --i) {
    const double around = rng.real(0.0, TAU), up = rng.real(-0.35, 1.0), flat = std::sqrt(1.0 - up * up);
    const Vec3 way(flat * std::cos(around), up, flat * std::sin(around));
    const auto radius = static_cast<float>(ball.radius * rng.real(0.32, 0.55));
    swell(balls, {ball.center + way * (ball.radius * 0.95f), radius}, generations - 1, rng);
  }
}

// Gives each cube the density that `density` makes of its place and of how many metres it lies inside the balls.
void fill(Body& body, const std::vector<Ball>& balls, const std::function<double(const Vec3&, float)>& density) {
  constexpr float FAR_OUTSIDE_M = -1e9f;
  const ivec3 size = body.size();
  in_parallel(size.z, [&](int z) {
    for (int y = 0; y < size.y; ++y) {
      for (int x = 0; x < size.x; ++x) *body.find({x, y, z}) = FAR_OUTSIDE_M;
    }
    for (const Ball& ball : balls) {
      const float reach = 1.3f * ball.radius;
      const ivec3 first = body.cube_at(ball.center - reach), last = body.cube_at(ball.center + reach);
      if (z < first.z || z > last.z) continue;
      for (int y = std::max(first.y, 0); y <= std::min(last.y, size.y - 1); ++y) {
        for (int x = first.x; x <= last.x; ++x) {
          float* const inside = body.find({x, y, z});
          if (inside) *inside = std::max(*inside, ball.radius - glm::distance(ball.center, body.middle({x, y, z})));
        }
      }
    }
    for (int y = 0; y < size.y; ++y) {
      for (int x = 0; x < size.x; ++x) {
        float& cube = *body.find({x, y, z});
        cube = static_cast<float>(density(body.middle({x, y, z}), cube));
      }
    }
  });
}

struct Cumulus {
  double width, height;  // m
  int towers;
};

Body grow(const Cumulus& cloud, double finest_cube, const Bulges& bulges, Random& rng) {
  std::vector<Ball> balls;
  for (int i = 0; i < cloud.towers; ++i) {
    const double aside = (i + rng.unit()) / cloud.towers * 2.0 - 1.0;  // the middle towers are the highest
    const double height = cloud.height * (1.0 - 0.75 * aside * aside) * rng.real(0.7, 1.0);
    double radius = std::min(cloud.width * rng.real(0.16, 0.26), 0.55 * height);
    Vec3 at(aside * (0.5 * cloud.width - radius), 0.35 * radius, cloud.width * rng.real(-0.2, 0.2));
    const double lean = rng.real(-0.15, 0.15);
    swell(balls, {at, static_cast<float>(radius)}, 2, rng);
    while (at.y + radius < height) {
      const double rise = radius * rng.real(0.6, 0.9);
      at += Vec3(rise * (lean + rng.real(-0.3, 0.3)), rise, rise * rng.real(-0.3, 0.3));
      radius *= rng.real(0.8, 0.97);
      swell(balls, {at, static_cast<float>(radius)}, 2, rng);
    }
  }
  Vec3 low(1e9f), high(-1e9f);
  for (const Ball& ball : balls) {
    low = glm::min(low, ball.center - 1.3f * ball.radius);
    high = glm::max(high, ball.center + 1.3f * ball.radius);
  }
  const double cube = std::max(finest_cube, cloud.width / 400.0);
  low.y = static_cast<float>(-2.0 * cube);

  Body body(low, high, static_cast<float>(cube), {});
  const auto width = static_cast<float>(cloud.width);
  const float relief = 0.035f * width;
  const double edge = std::max(2.5 * cube, std::min(0.045 * width, 60.0));
  const Vec3 shift(rng.unit(), rng.unit(), rng.unit());
  fill(body, balls, [&](const Vec3& place, float inside) {
    if (inside < -2.0f * relief) return 0.0;
    const Vec3 at = place / (0.9f * width);
    inside += relief * (bulges.at(at + shift) + 0.45f * bulges.at(3.1f * at + shift));
    const float base = std::max(0.0f, relief * (0.35f + 0.9f * bulges.at(0.7f * at)));  // nearly flat, and frayed
    return engine::smoothstep(-0.2 * cube, edge, std::min(inside, 0.6f * (place.y - base)));
  });
  return body;
}

// --- light

using Light = Vec4;  // from suns that stand behind the cloud, to its right, before it, to its left

std::array<Vec3, 4> suns() {
  const double up = std::sin(engine::radians(SUN_HEIGHT_DEG)), flat = std::cos(engine::radians(SUN_HEIGHT_DEG));
  return {Vec3(0, up, flat), Vec3(flat, up, 0), Vec3(0, up, -flat), Vec3(-flat, up, 0)};
}

class Lighting {
 public:
  explicit Lighting(const Body& body) : _body(body), _size((body.size() + 1) / 2) {
    _sunlight.resize(static_cast<std::size_t>(_size.x) * _size.y * _size.z);
    in_parallel(_size.z, [&](int z) {
      for (int y = 0; y < _size.y; ++y) {
        for (int x = 0; x < _size.x; ++x) {
          const Vec3 place = _body.from() + (Vec3(x, y, z) + 0.5f) * (2.0f * _body.cube());
          for (int i = 0; i < 4; ++i) _sunlight[index({x, y, z})][i] = share_that_reaches(place, _suns[i]);
        }
      }
    });
  }

  // Straight from the sun to a place, and from there to the eye that looks along `way`.
  Light direct(const Vec3& place, const Vec3& way, Random& rng) const {
    constexpr float AHEAD = 0.6f;  // lines clouds before the sun with silver
    Light light = 0.25f * sunlight(place, rng);
    for (int i = 0; i < 4; ++i) {
      const float turn = 1.0f + AHEAD * AHEAD - 2.0f * AHEAD * glm::dot(way, _suns[i]);
      light[i] *= 0.5f + 0.5f * (1.0f - AHEAD * AHEAD) / std::pow(turn, 1.5f);
    }
    return light;
  }

  // What came there by way of other places.
  Light scattered(Vec3 place, Random& rng) const {
    constexpr int MOST_TURNS = 80;
    Light light(0.0f);
    for (int turn = 0; turn < MOST_TURNS; ++turn) {
      const double up = rng.real(-1.0, 1.0), flat = std::sqrt(1.0 - up * up), around = rng.real(0.0, TAU);
      if (!fly(place, Vec3(flat * std::cos(around), up, flat * std::sin(around)), rng)) break;
      light += 0.25f * sunlight(place, rng);
    }
    return light;
  }

 private:
  float share_that_reaches(Vec3 place, const Vec3& toward_sun) const {
    float thickness = 0.0f, step = _body.cube();
    while (_body.contains(place) && thickness < 8.0f) {
      place += toward_sun * step;
      thickness += _body.density(_body.cube_at(place)) * _body.followed_per_m() * step;
      step = std::min(1.08f * step, 4.0f * _body.cube());
    }
    return std::exp(-thickness);
  }
  // On to where the light turns next; false when it leaves the cloud.
  bool fly(Vec3& place, const Vec3& way, Random& rng) const {
    do {
      place += way * static_cast<float>(-std::log(1.0 - rng.unit()) / _body.followed_per_m());
      if (!_body.contains(place)) return false;
    } while (rng.unit() >= _body.density(_body.cube_at(place)));
    return true;
  }
  // From a cube near by, chosen so that the mean runs smoothly from one to the next.
  const Light& sunlight(const Vec3& place, Random& rng) const {
    const Vec3 aside(rng.real(-0.5, 0.5), rng.real(-0.5, 0.5), rng.real(-0.5, 0.5));
    ivec3 at(glm::floor((place - _body.from()) / (2.0f * _body.cube()) + aside));
    if (_body.repeats()) at.x = ((at.x % _size.x) + _size.x) % _size.x;
    return _sunlight[index(glm::clamp(at, ivec3(0), _size - 1))];
  }
  std::size_t index(const ivec3& at) const {
    return (static_cast<std::size_t>(at.z) * _size.y + at.y) * _size.x + at.x;
  }

  const Body& _body;
  const std::array<Vec3, 4> _suns = suns();
  ivec3 _size;
  std::vector<Light> _sunlight;  // in cubes twice as large as the body's
};

// --- pictures

struct Pixel {
  Light direct{0.0f}, scattered{0.0f};  // times opacity
  float opacity = 0.0f;
};

// Row 0 is the lowest.
struct Canvas {
  int width, height;
  std::vector<Pixel> pixels;

  Canvas(int w, int h) : width(w), height(h), pixels(static_cast<std::size_t>(w) * h) {}
  Pixel& at(int x, int y) { return pixels[static_cast<std::size_t>(y) * width + ((x % width) + width) % width]; }
};

struct Ray {
  Vec3 from, way;
};

Pixel look(const Body& body, const Lighting& lighting, const Ray& ray, Random& rng) {
  const Vec3 a = (body.from() - ray.from) / ray.way, b = (body.to() - ray.from) / ray.way;
  const Vec3 enters = glm::min(a, b), leaves = glm::max(a, b);
  float from = std::max({enters.y, enters.z, 0.0f}), to = std::min(leaves.y, leaves.z);
  if (!body.repeats()) from = std::max(from, enters.x), to = std::min(to, leaves.x);

  // The light seen comes from one place, chosen so that each counts by how much of it the cloud before it lets through.
  const float step = 0.7f * body.cube();
  double clear = 1.0, chosen = 0.0, weight = 0.0;
  for (float at = from + step * static_cast<float>(rng.unit()); at < to && clear > 0.003; at += step) {
    const float density = body.smooth_density(ray.from + ray.way * at);
    if (density <= 0.0f) continue;
    const double kept = clear * std::exp(-density * body.seen_per_m() * step), here = clear - kept;
    weight += here;
    if (rng.unit() * weight < here) chosen = at;
    clear = kept;
  }
  if (weight <= 0.0) return {};
  const Vec3 place = ray.from + ray.way * static_cast<float>(chosen);
  const auto opacity = static_cast<float>(1.0 - clear);
  return {lighting.direct(place, ray.way, rng) * opacity, lighting.scattered(place, rng) * opacity, opacity};
}

// Scattered light is soft but grainy: each pixel takes the mean around it.
void smooth(Canvas& canvas) {
  constexpr int REACH = 3;
  for (const bool down : {false, true}) {
    const Canvas before = canvas;
    in_parallel(canvas.height, [&](int y) {
      for (int x = 0; x < canvas.width; ++x) {
        Light light(0.0f);
        float sum = 0.0f;
        for (int i = -REACH; i <= REACH; ++i) {
          const int at_x = down ? x : x + i, at_y = down ? y + i : y;
          if (at_x < 0 || at_y < 0 || at_x >= canvas.width || at_y >= canvas.height) continue;
          const Pixel& pixel = before.pixels[static_cast<std::size_t>(at_y) * canvas.width + at_x];
          const float weight = std::exp(-0.25f * static_cast<float>(i * i));
          light += weight * pixel.scattered;
          sum += weight * pixel.opacity;
        }
        Pixel& pixel = canvas.at(x, y);
        pixel.scattered = sum > 0.0f ? light * (pixel.opacity / sum) : Light(0.0f);
      }
    });
  }
}

// Lays a cloud over the canvas, from column `left` on. `ray` gives what a place on the canvas looks along.
void paint(Canvas& canvas, const Body& body, int left, int width, int height, int samples,
           const std::function<Ray(double, double)>& ray) {
  const Lighting lighting(body);
  Canvas layer(width, std::min(height, canvas.height));
  in_parallel(layer.height, [&](int y) {
    Random rng(static_cast<std::uint64_t>(left * 10007 + y));
    for (int x = 0; x < width; ++x) {
      Pixel& sum = layer.at(x, y);
      for (int i = 0; i < samples && (i < 8 || sum.opacity > 0.0f); ++i) {
        const Pixel seen = look(body, lighting, ray(left + x + rng.unit(), y + rng.unit()), rng);
        const float part = 1.0f / static_cast<float>(samples);
        sum.direct += part * seen.direct;
        sum.scattered += part * seen.scattered;
        sum.opacity += part * seen.opacity;
      }
    }
  });
  smooth(layer);
  for (int y = 0; y < layer.height; ++y) {
    for (int x = 0; x < width; ++x) {
      Pixel& below = canvas.at(left + x, y);
      const Pixel& above = layer.at(x, y);
      const float left_over = 1.0f - above.opacity;
      below.direct = below.direct * left_over + above.direct + above.scattered;
      below.opacity = below.opacity * left_over + above.opacity;
    }
  }
}

// Where nothing is seen the light goes on as beside it, so that no dark seam shows when the picture is enlarged: each
// place takes what it lacks from a picture of half the size. The last number tells how much is known.
void spread(std::vector<Vec4>& values, int width, int height) {
  if (width < 2 || height < 2) return;
  const int half_width = width / 2, half_height = height / 2;
  const auto half_index = [&](int x, int y) {
    return static_cast<std::size_t>(std::min(y / 2, half_height - 1)) * half_width + std::min(x / 2, half_width - 1);
  };
  std::vector<Vec4> half(static_cast<std::size_t>(half_width) * half_height, Vec4(0.0f));
  for (int i = 0; i < width * height; ++i) half[half_index(i % width, i / width)] += values[i];
  for (Vec4& value : half) value /= std::max(1.0f, value.w);
  spread(half, half_width, half_height);
  for (int i = 0; i < width * height; ++i) {
    values[i] += half[half_index(i % width, i / width)] * std::max(0.0f, 1.0f - values[i].w);
  }
}

bool write(const Canvas& canvas, const std::string& path) {
  std::vector<Vec4> values;
  for (const Pixel& pixel : canvas.pixels) {
    const Light& light = pixel.direct;
    const float mean = 0.25f * (light[0] + light[1] + light[2] + light[3]);
    values.emplace_back(mean, 0.5f * (light[0] - light[2]), 0.5f * (light[1] - light[3]), pixel.opacity);
  }
  spread(values, canvas.width, canvas.height);
  engine::Image image(canvas.width, canvas.height);
  for (int i = 0; i < canvas.width * canvas.height; ++i) {
    const Vec4 parts(values[i].x, 0.5f + values[i].y, 0.5f + values[i].z, canvas.pixels[i].opacity);
    std::uint8_t* const texel = image.at(i % canvas.width, canvas.height - 1 - i / canvas.width);
    for (int part = 0; part < 4; ++part) {
      texel[part] = static_cast<std::uint8_t>(std::lround(255.0f * glm::clamp(parts[part], 0.0f, 1.0f)));
    }
  }
  return engine::write_png(image, path);
}

// --- the sky: all around from left to right, and from the horizon up to the zenith, in equal steps

struct Placed {
  Cumulus cloud;
  double around, away;  // radians, m
};

// Rows of clouds, the farthest first.
std::vector<Placed> summer_sky(Random& rng) {
  struct Row {
    int count;
    double nearest, farthest, narrowest, widest, flattest, steepest;  // m; height as a share of the width
    int fewest_towers, most_towers;
  };
  constexpr std::array<Row, 7> ROWS{{
      {46, 42000, 60000, 3000, 8000, 0.25, 0.7, 3, 6},
      {4, 30000, 40000, 9000, 14000, 0.7, 0.9, 5, 7},
      {30, 24000, 36000, 2000, 5000, 0.25, 0.8, 3, 5},
      {11, 15000, 22000, 2500, 6000, 0.5, 1.2, 3, 6},
      {13, 7000, 12000, 1200, 3200, 0.25, 0.6, 3, 6},
      {7, 3600, 6000, 1200, 3000, 0.16, 0.34, 4, 8},
      {3, 2000, 2700, 1300, 2200, 0.14, 0.24, 5, 8},
  }};
  std::vector<Placed> clouds;
  for (const Row& row : ROWS) {
    for (int i = 0; i < row.count; ++i) {
      const double width = rng.real(row.narrowest, row.widest), height = width * rng.real(row.flattest, row.steepest);
      const int towers = rng.whole(row.fewest_towers, row.most_towers);
      const double around = (i + rng.real(0.0, 0.9)) / row.count * TAU, away = rng.real(row.nearest, row.farthest);
      clouds.push_back({{width, height, towers}, around, away});
    }
  }
  std::ranges::stable_sort(clouds, std::greater(), &Placed::away);
  return clouds;
}

Canvas paint_sky(const Bulges& bulges, int samples) {
  constexpr float BASE_M = 650.0f;  // of the clouds, above the sea
  Canvas canvas(4096, 1024);
  const double per_radian = canvas.width / TAU;
  Random rng(6);
  for (const Placed& placed : summer_sky(rng)) {
    const Body body = grow(placed.cloud, placed.away / per_radian, bulges, rng);
    const Vec3 eye(0.0f, -BASE_M, static_cast<float>(-placed.away));
    const double nearest = placed.away + body.from().z;
    const double half_width = std::atan2(std::max(-body.from().x, body.to().x), nearest) * per_radian;
    const double top = std::atan2(BASE_M + body.to().y, nearest) * per_radian;
    const double middle = placed.around * per_radian;
    paint(canvas, body, static_cast<int>(middle - half_width), static_cast<int>(2.0 * half_width) + 1,
          static_cast<int>(top) + 1, samples, [&](double x, double y) {
            const double aside = (x - middle) / per_radian, up = y / per_radian, flat = std::cos(up);
            return Ray{eye, Vec3(flat * std::sin(aside), std::sin(up), flat * std::cos(aside))};
          });
  }
  return canvas;
}

// --- the storm's wall: a stretch of it, 4096 m long and 1024 m high, whose ends fit together

constexpr double WALL_M = 4096.0;

double skyline(double x) {
  const double t = x / WALL_M * TAU;
  return 760.0 + 70.0 * std::sin(t + 1.0) + 60.0 * std::sin(3.0 * t) + 45.0 * std::sin(7.0 * t + 2.0);
}

Body grow_wall(const Bulges& bulges, Random& rng) {
  std::vector<Ball> balls;
  for (double x = 0.0; x < WALL_M; x += rng.real(60.0, 150.0)) {
    const double top = skyline(x) * rng.real(0.8, 1.05);
    for (double y = 300.0, radius; y < top; y += radius * rng.real(0.7, 1.2)) {
      radius = rng.real(60.0, 135.0);
      const Vec3 at(x + rng.real(-60.0, 60.0), std::min(y, 960.0 - radius), 330.0 + 0.18 * y + rng.real(-50.0, 50.0));
      swell(balls, {at, static_cast<float>(radius)}, 2, rng);
    }
  }
  // A roll of cloud runs along its front.
  for (double x = 0.0; x < WALL_M; x += 34.0) {
    const double t = x / WALL_M * TAU;
    const Vec3 at(x, 265.0 + 25.0 * std::sin(2.0 * t) + 14.0 * std::sin(9.0 * t), 190.0 + 35.0 * std::sin(3.0 * t));
    swell(balls, {at, static_cast<float>(rng.real(48.0, 70.0))}, 1, rng);
    balls.push_back({at + Vec3(0.0f, 20.0f, 90.0f), 95.0f});
  }

  Body body(Vec3(0.0f), Vec3(WALL_M, 1024.0, 620.0), 4.0f, {.dense = 5.0f, .repeats = true});
  fill(body, balls, [&](const Vec3& place, float inside) {
    // All is cloud behind the bulges, and below them.
    inside = std::max(inside, std::min(place.z - 400.0f, static_cast<float>(skyline(place.x)) - 110.0f - place.y));
    inside = std::max(inside, std::min(place.z - 300.0f, 300.0f - place.y));
    const Vec3 at = place / static_cast<float>(WALL_M);
    return engine::smoothstep(-2.0, 14.0, inside + 16.0f * (bulges.at(5.0f * at) + 0.5f * bulges.at(13.0f * at)));
  });
  return body;
}

Canvas paint_wall(const Bulges& bulges, int samples) {
  Canvas canvas(2048, 512);
  const double m_per_pixel = WALL_M / canvas.width;
  const Vec3 way = glm::normalize(Vec3(0.0f, 0.2f, 1.0f));  // as from the sea
  Random rng(9);
  paint(canvas, grow_wall(bulges, rng), 0, canvas.width, canvas.height, samples, [&](double x, double y) {
    const Vec3 seen(x * m_per_pixel, y * m_per_pixel, 250.0);
    return Ray{seen - way * (250.0f / way.z), way};
  });
  return canvas;
}

}  // namespace

int main(int argc, char** argv) {
  const int samples = argc > 1 ? std::atoi(argv[1]) : 128;
  const Bulges bulges;
  const bool written = write(paint_sky(bulges, samples), "kav/sky/clouds.png") &&
                       write(paint_wall(bulges, samples), "kav/sky/storm_wall.png");
  if (!written) engine::log_error("kav/sky/ can't be written: start this from the project's folder");
  return written ? 0 : 1;
}
