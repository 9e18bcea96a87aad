#include "engine/show/noise_texture.h"

#include <thread>

#include "engine/random.h"

namespace engine {
namespace {

using Kind = NoiseRecipe::Kind;

// One octave: a grid of cells with a point somewhere in each, which repeats at the picture's sides. A point shapes the
// texels in its reach, so a row of the picture is made by going through the points near it.
class Octave {
 public:
  Octave(Kind kind, std::uint32_t seed, double frequency, int size);

  void add_row(int y, float weight, std::span<float> row) const;

 private:
  struct Point {
    Vec2 pos;    // texels
    Vec2 slope;  // of smooth noise there
  };
  static constexpr int BORDER = 2;  // cells outside the picture whose points may reach into it

  template <class Shape>
  void shape_row(int y, const Shape& shape) const;
  void add_smooth(int y, float weight, std::span<float> row) const;
  void add_cells(int y, float weight, std::span<float> row) const;

  Kind _kind;
  int _size;
  int _cells;                  // a side
  float _reach;                // texels
  std::vector<Point> _points;  // row by row, with the border
};

// Cells that a point reaches. The second-nearest point is hardly ever farther; where it is, this counts instead.
constexpr float REACH = 1.3f;

// Smooth noise needs closer points for as many hills as there would be cells.
constexpr double POINTS_PER_HILL = 1.6;

Octave::Octave(Kind kind, std::uint32_t seed, double frequency, int size) : _kind(kind), _size(size) {
  const double cells = frequency * size * (kind == Kind::SMOOTH ? POINTS_PER_HILL : 1.0);
  _cells = std::max(1, static_cast<int>(std::round(cells)));
  const float cell_size = static_cast<float>(size) / _cells;
  _reach = REACH * cell_size;
  const Random random(seed);
  const auto wrap = [&](int cell) { return (cell + BORDER * _cells) % _cells; };
  for (int row = -BORDER; row < _cells + BORDER; ++row) {
    for (int column = -BORDER; column < _cells + BORDER; ++column) {
      Random own = random.fork(wrap(row) * _cells + wrap(column));
      const Vec2 pos = Vec2{column + own.unit(), row + own.unit()} * cell_size;
      const double angle = own.real(0.0, TAU);
      _points.push_back({pos, Vec2(std::cos(angle), std::sin(angle))});
    }
  }
}

// Calls shape(point, down, from, to) for the texels in a point's reach, with their way from it counted in reaches.
template <class Shape>
void Octave::shape_row(int y, const Shape& shape) const {
  const auto first_after = [last = _size - 1.0f](float x) { return static_cast<int>(clamp(x, -1.0f, last) + 1.0f); };
  const int width = _cells + 2 * BORDER, cell = y * _cells / _size;
  for (int i = cell * width; i < (cell + 2 * BORDER + 1) * width; ++i) {
    const Point& point = _points[i];
    const float down = (y - point.pos.y) / _reach, rest = 1.0f - down * down;
    if (rest <= 0.0f) continue;
    const float half = std::sqrt(rest) * _reach;
    shape(point, down, first_after(point.pos.x - half), first_after(point.pos.x + half));
  }
}

void Octave::add_smooth(int y, float weight, std::span<float> row) const {
  // All by value: the compiler then sees that writing to the row changes none of it, and takes several texels at once.
  shape_row(y, [=, per_texel = 1.0f / _reach](Point point, float down, int from, int to) {
    for (int x = from; x < to; ++x) {
      const float right = (x - point.pos.x) * per_texel;
      const float nearness = 1.0f - right * right - down * down, fade = nearness * nearness;
      row[x] += weight * fade * fade * (point.slope.x * right + point.slope.y * down);
    }
  });
}

void Octave::add_cells(int y, float weight, std::span<float> row) const {
  std::vector<float> nearest(row.size(), 1.0f), second(row.size(), 1.0f);  // distances squared
  shape_row(y, [&, per_texel = 1.0f / _reach](Point point, float down, int from, int to) {
    for (int x = from; x < to; ++x) {
      const float right = (x - point.pos.x) * per_texel, distance = right * right + down * down;
      second[x] = std::min(second[x], std::max(nearest[x], distance));
      nearest[x] = std::min(nearest[x], distance);
    }
  });
  for (std::size_t x = 0; x < row.size(); ++x) {
    const float distance = std::sqrt(nearest[x]);
    row[x] += weight * (_kind == Kind::NEAREST ? distance : std::sqrt(second[x]) - distance);
  }
}

void Octave::add_row(int y, float weight, std::span<float> row) const {
  if (_kind == Kind::SMOOTH) {
    add_smooth(y, weight, row);
  } else {
    add_cells(y, weight, row);
  }
}

// A square of heights that repeats in both directions.
class Heights {
 public:
  explicit Heights(int size) : _size(size), _values(static_cast<std::size_t>(size) * size) {}

  int size() const { return _size; }
  std::vector<float>& values() { return _values; }
  std::span<float> row(int y) {
    return {&_values[static_cast<std::size_t>(y) * _size], static_cast<std::size_t>(_size)};
  }
  // Up to a side's length outside, too.
  float at(int x, int y) const { return _values[static_cast<std::size_t>(wrap(y)) * _size + wrap(x)]; }
  float between(float x, float y) const;

 private:
  int wrap(int i) const { return i < 0 ? i + _size : i < _size ? i : i - _size; }

  int _size;
  std::vector<float> _values;
};

float Heights::between(float x, float y) const {
  const int left = static_cast<int>(std::floor(x)), top = static_cast<int>(std::floor(y));
  const auto across = [&](int row) { return lerp(at(left, row), at(left + 1, row), x - left); };
  return static_cast<float>(lerp(across(top), across(top + 1), y - top));
}

template <class Work>
void for_each_row(int rows, const Work& work) {
  const int threads = static_cast<int>(std::max(1u, std::thread::hardware_concurrency()));
  std::vector<std::jthread> helpers;
  for (int first = 0; first < threads; ++first) {
    helpers.emplace_back([=, &work] {
      for (int row = first; row < rows; row += threads) work(row);
    });
  }
}

Heights add_octaves(int size, const NoiseRecipe& recipe) {
  std::vector<Octave> octaves;
  for (int i = 0; i < recipe.octaves; ++i) {
    octaves.emplace_back(recipe.kind, recipe.seed + static_cast<std::uint32_t>(i), recipe.frequency * (1 << i), size);
  }
  Heights heights(size);
  for_each_row(size, [&](int y) {
    double weight = 1.0;
    for (const Octave& octave : octaves) {
      octave.add_row(y, static_cast<float>(weight), heights.row(y));
      weight *= recipe.gain;
    }
  });
  return heights;
}

Heights make_heights(int size, const NoiseRecipe& recipe);

Heights warp(const Heights& heights, const NoiseRecipe& recipe) {
  const int size = heights.size();
  const auto shifts = [&](std::uint32_t seed) {
    return make_heights(size, {.seed = recipe.seed + seed, .frequency = recipe.warp_frequency});
  };
  const Heights right = shifts(101), down = shifts(102);
  const float texels = 2.0f * static_cast<float>(recipe.warp);
  Heights result(size);
  for_each_row(size, [&](int y) {
    for (int x = 0; x < size; ++x) {
      result.row(y)[x] = heights.between(x + (right.at(x, y) - 0.5f) * texels, y + (down.at(x, y) - 0.5f) * texels);
    }
  });
  return result;
}

// From 0 to 1.
Heights make_heights(int size, const NoiseRecipe& recipe) {
  Heights heights = add_octaves(size, recipe);
  if (recipe.warp != 0.0) heights = warp(heights, recipe);
  std::vector<float>& values = heights.values();
  const auto [lowest, highest] = std::minmax_element(values.begin(), values.end());
  const float black = recipe.inverted ? *highest : *lowest, white = recipe.inverted ? *lowest : *highest;
  for (float& value : values) value = static_cast<float>(inverse_lerp(black, white, value));
  return heights;
}

template <class Color>
Image paint(int size, const Color& color) {
  Image image(size, size);
  for_each_row(size, [&](int y) {
    for (int x = 0; x < size; ++x) {
      const Vec3 bytes = color(x, y) * 255.0f + 0.5f;
      std::uint8_t* const texel = image.at(x, y);
      for (int i = 0; i < 3; ++i) texel[i] = static_cast<std::uint8_t>(bytes[i]);
      texel[3] = 255;
    }
  });
  return image;
}

}  // namespace

Image noise_image(int size, const NoiseRecipe& recipe) {
  const Heights heights = make_heights(size, recipe);
  return paint(size, [&](int x, int y) { return Vec3(heights.at(x, y)); });
}

Image noise_normals(int size, const NoiseRecipe& recipe, double height) {
  const Heights heights = make_heights(size, recipe);
  const float half = static_cast<float>(height) / 2.0f;
  return paint(size, [&](int x, int y) {
    const float right = heights.at(x + 1, y) - heights.at(x - 1, y), down = heights.at(x, y + 1) - heights.at(x, y - 1);
    return normalized(Vec3(-half * right, -half * down, 1.0f)) * 0.5f + 0.5f;
  });
}

}  // namespace engine
