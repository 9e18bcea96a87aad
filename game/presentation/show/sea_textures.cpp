#include "game/presentation/show/sea_textures.h"

#include <complex>
#include <numeric>

#include "engine/random.h"
#include "engine/show/noise_texture.h"

namespace kav {
namespace {

using Complex = std::complex<float>;

constexpr int SIZE = 512;
constexpr int LONGEST = 3, SHORTEST = 120;  // waves to a side of the picture
constexpr double STEEPNESS = -0.7;          // power of a wave's number by which short ones are less steep

// A square of values that turns from the strengths of waves into their sum. The waves at (m, n) are m to a row and n to
// a column; those at SIZE − m are −m.
class Waves {
 public:
  Complex& at(int m, int n) { return _values[index(m, n)]; }
  const Complex& at(int m, int n) const { return _values[index(m, n)]; }

  void sum_up() {
    for (int i = 0; i < SIZE; ++i) sum_up(&_values[index(0, i)], 1);
    for (int i = 0; i < SIZE; ++i) sum_up(&_values[index(i, 0)], SIZE);
  }

 private:
  static std::size_t index(int m, int n) {
    return static_cast<std::size_t>((n + SIZE) % SIZE) * SIZE + static_cast<std::size_t>((m + SIZE) % SIZE);
  }
  static void sum_up(Complex* line, std::size_t stride);

  std::vector<Complex> _values = std::vector<Complex>(std::size_t{SIZE} * SIZE);
};

// The fast Fourier transform of one row or column.
void Waves::sum_up(Complex* line, std::size_t stride) {
  std::array<Complex, SIZE> sums;
  for (std::size_t i = 0, reversed = 0; i < SIZE; ++i) {
    sums[reversed] = line[i * stride];
    std::size_t bit = SIZE / 2;
    for (; reversed & bit; bit /= 2) reversed ^= bit;
    reversed |= bit;
  }
  for (std::size_t half = 1; half < SIZE; half *= 2) {
    for (std::size_t k = 0; k < half; ++k) {
      const Complex turn = std::polar(1.0f, static_cast<float>(engine::PI * k / half));
      for (std::size_t i = k; i < SIZE; i += 2 * half) {
        const Complex odd = turn * sums[i + half];
        sums[i + half] = sums[i] - odd;
        sums[i] += odd;
      }
    }
  }
  for (std::size_t i = 0; i < SIZE; ++i) line[i * stride] = sums[i];
}

// Slopes toward x and, as the imaginary part, down the picture. All waves run more or less toward x.
Waves wind_waves(std::uint64_t seed) {
  engine::Random random(seed);
  Waves slopes;
  for (int n = -SHORTEST; n <= SHORTEST; ++n) {
    for (int m = 1; m <= SHORTEST; ++m) {
      const double number = std::sqrt(m * m + n * n);
      if (number < LONGEST || number > SHORTEST) continue;
      const double with_wind = m / number, across = n / number;
      const double steep = with_wind * std::pow(number, STEEPNESS) * std::sqrt(-std::log(1.0 - random.unit()));
      const Complex wave = std::polar(static_cast<float>(steep), static_cast<float>(random.real(0.0, engine::TAU)));
      const Complex direction(static_cast<float>(with_wind), static_cast<float>(across));
      slopes.at(m, n) = wave * direction;  // the two together make real slopes in both directions
      slopes.at(-m, -n) = std::conj(wave) * direction;
    }
  }
  slopes.sum_up();
  return slopes;
}

std::uint8_t byte(double part) { return static_cast<std::uint8_t>(engine::clamp(part, 0.0, 1.0) * 255.0 + 0.5); }

engine::TextureRef ripples(std::uint32_t seed) {
  const Waves slopes = wind_waves(seed);
  double steepness = 0.0;
  for (int y = 0; y < SIZE; ++y) {
    for (int x = 0; x < SIZE; ++x) steepness += std::norm(slopes.at(x, y));
  }
  const float usual = static_cast<float>(std::sqrt(steepness)) / SIZE;

  engine::Image image = engine::noise_image(SIZE, {.seed = seed, .frequency = 0.008, .octaves = 3});
  for (int y = 0; y < SIZE; ++y) {
    for (int x = 0; x < SIZE; ++x) {
      const Complex slope = slopes.at(x, y) / usual;
      std::uint8_t* const texel = image.at(x, y);
      texel[3] = texel[0];
      texel[0] = byte(0.5f + slope.real() / 8.0f);
      texel[1] = byte(0.5f + slope.imag() / 8.0f);
      texel[2] = byte(std::norm(slope) / 8.0f);
    }
  }
  return std::make_shared<engine::Texture>(std::move(image));
}

// What foam looks like on any water. Between its threads it is thicker in some patches than in others.
engine::TextureRef lace() {
  constexpr int THREADS = 3, PATCHES = 1;  // weights
  const engine::Image patches = engine::noise_image(SIZE, {.seed = 41, .frequency = 0.01, .octaves = 3});
  engine::Image image = engine::noise_image(SIZE, {.kind = engine::NoiseRecipe::Kind::BORDERS,
                                                   .seed = 7,
                                                   .frequency = 0.02,
                                                   .octaves = 4,
                                                   .gain = 0.7,
                                                   .warp = 16.0,
                                                   .warp_frequency = 0.012,
                                                   .inverted = true});
  const auto thickness = [&](std::size_t texel) {
    return static_cast<std::size_t>(THREADS * image.rgba[texel] + PATCHES * patches.rgba[texel]);
  };
  std::array<double, (THREADS + PATCHES) * 255 + 1> ranks{};  // of each thickness
  for (std::size_t i = 0; i < image.rgba.size(); i += 4) ranks[thickness(i)] += 4.0 / image.rgba.size();
  std::partial_sum(ranks.begin(), ranks.end(), ranks.begin());
  for (std::size_t i = 0; i < image.rgba.size(); i += 4) {
    const double rank = ranks[thickness(i)];
    image.rgba[i] = byte(rank);
    image.rgba[i + 1] = patches.rgba[i];
    image.rgba[i + 2] = byte(rank * rank);
  }
  return std::make_shared<engine::Texture>(std::move(image));
}

}  // namespace

SeaTextures::SeaTextures() : normal_a(ripples(11)), normal_b(ripples(23)), foam(lace()) {}

}  // namespace kav
