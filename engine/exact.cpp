// The tables are computed while compiling, in whole numbers of 128 bits. The series are plain Taylor series,
// so that every coefficient explains itself: tables keep their arguments small enough for a few terms.
// Long sums are written in pairs that don't wait for each other, which the processor then adds side by side.
#include "engine/exact.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdint>
#include <limits>

namespace engine::exact {
namespace {

using Wide = __int128;

constexpr double NOT_A_NUMBER = std::numeric_limits<double>::quiet_NaN();

// Added to a number below 2^51, this rounds it to a whole one, which then stands in the lowest bits of the sum.
constexpr double ROUNDER = 0x1.8p52;

// The number with 26 of its 53 bits: a product of two such numbers is exact.
double trimmed(double x) { return std::bit_cast<double>(std::bit_cast<std::uint64_t>(x) & ~0x7FFFFFFull); }

// A number as a sum, for more bits than one double holds.
struct Split {
  double high;
  double low;
};

// −log(part / 2048) in units of 2^-100, from 2·atanh((2048 − part) / (2048 + part)).
constexpr Wide minus_log_units(int part) {
  const Wide above = 2048 - part, below = 2048 + part;
  Wide sum = 0;
  Wide power = (above << 101) / below;
  for (int n = 1; power != 0; n += 2) {
    sum += power / n;
    power = power * (above * above) / (below * below);
  }
  return sum;
}

// The high half is a multiple of 2^-36, so that it stays exact when multiplied by 17 bits and when added up.
constexpr Split minus_log(int part) {
  const Wide units = minus_log_units(part);
  return {static_cast<double>(units >> 64) * 0x1p-36,
          static_cast<double>(static_cast<std::uint64_t>(units)) * 0x1p-100};
}

constexpr Split LN2 = minus_log(1024);

// ---- Sine and cosine

// π/2 in three parts; the first two have 36 bits, so that their products with 17 bits are exact.
constexpr double QUARTER_TURN[] = {0x1.921fb54440000p+0, 0x1.68c234c4c0000p-39, 0x1.98a2e03707345p-77};
constexpr double FARTHEST_TURN = 2e5;  // 17 bits of quarter turns

constexpr double inverse_factorial(int n) {
  double product = 1.0;
  for (int i = 2; i <= n; ++i) product *= i;
  return 1.0 / product;
}

// sin r = r·(1 − r²/3! + r⁴/5! − …) and cos r = 1 − r²/2! + r⁴/4! − …: the factors of r², r⁴, …
constexpr std::array<double, 8> wave_factors(int first) {
  std::array<double, 8> factors{};
  for (int i = 0; i < 8; ++i) factors[i] = (i % 2 == 0 ? -1 : 1) * inverse_factorial(first + 2 * i);
  return factors;
}
constexpr std::array<double, 8> WAVES[] = {wave_factors(3), wave_factors(2)};

// sin(x + quarters·π/2). One formula for all quarters: at random angles, branches would cost more than the sum.
double wave(double x, std::uint64_t quarters) {
  if (!(std::abs(x) <= FARTHEST_TURN)) x = std::fmod(x, TAU);  // never rounds, so it is the same everywhere
  const double shifted = x * (2.0 / PI) + ROUNDER;
  const double turns = shifted - ROUNDER;
  const double r = x - turns * QUARTER_TURN[0] - turns * QUARTER_TURN[1] - turns * QUARTER_TURN[2];
  quarters += std::bit_cast<std::uint64_t>(shifted);

  const auto& f = WAVES[quarters & 1];
  const double r2 = r * r, r4 = r2 * r2, r8 = r4 * r4;
  const double sum =
      ((f[0] + r2 * f[1]) + r4 * (f[2] + r2 * f[3])) + r8 * ((f[4] + r2 * f[5]) + r4 * (f[6] + r2 * f[7]));
  const double value = (quarters & 1 ? 1.0 : r) * (1.0 + r2 * sum);
  return quarters & 2 ? -value : value;
}

// ---- Arc tangent

// atan(i / 16), from Euler's series Σ (2·4·…·2n)/(3·5·…·(2n+1)) · t^(2n+1)/(1+t²)^(n+1).
constexpr std::array<double, 17> ARC_TANGENTS = [] {
  std::array<double, 17> table{};
  for (int i = 0; i <= 16; ++i) {
    const Wide above = i * i, below = i * i + 256;
    Wide sum = 0;
    Wide term = (Wide{16 * i} << 100) / below;
    for (int n = 2; term != 0; n += 2) {
      sum += term;
      term = term * n * above / ((n + 1) * below);
    }
    table[i] = static_cast<double>(sum) * 0x1p-100;
  }
  return table;
}();

// For t from 0 to 1. The nearest sixteenth is taken off first: atan t = atan c + atan((t − c) / (1 + t·c)).
double arc_tangent(double t) {
  const int sixteenths = static_cast<int>(t * 16.0 + 0.5);
  const double c = sixteenths / 16.0;
  const double r = (t - c) / (1.0 + t * c);
  const double r2 = r * r, r4 = r2 * r2;
  const double sum = (-1.0 / 3 + r2 * (1.0 / 5)) + r4 * ((-1.0 / 7 + r2 * (1.0 / 9)) + r4 * (-1.0 / 11));
  return ARC_TANGENTS[sixteenths] + (r + r * r2 * sum);
}

// ---- Exponentials

// 2^(i / 64), from the series of e^(i/64 · ln 2) in units of 2^-62.
constexpr std::array<Split, 64> ROOTS_OF_TWO = [] {
  std::array<Split, 64> table{};
  for (int i = 0; i < 64; ++i) {
    const Wide x = (minus_log_units(1024) >> 38) * i / 64;
    Wide sum = 0;
    Wide term = Wide{1} << 62;
    for (int n = 1; term != 0; ++n) {
      sum += term;
      term = (term * x >> 62) / n;
    }
    const auto rounded = static_cast<double>(sum);
    table[i] = {rounded * 0x1p-62, static_cast<double>(sum - static_cast<Wide>(rounded)) * 0x1p-62};
  }
  return table;
}();

// For normal results only.
double power_of_two(std::int64_t exponent) { return std::bit_cast<double>((exponent + 1023) << 52); }

// e^(high + low), for a high up to ±1000 and a much smaller low.
double exp_of(double high, double low) {
  const double shifted = high * (64.0 / (LN2.high + LN2.low)) + ROUNDER;
  const double steps = shifted - ROUNDER;
  const double r = (high - steps * (LN2.high / 64)) + (low - steps * (LN2.low / 64));
  const double r2 = r * r;
  const double growth = r + r2 * ((1.0 / 2 + r * (1.0 / 6)) + r2 * (1.0 / 24 + r * (1.0 / 120) + r2 * (1.0 / 720)));

  const auto step = static_cast<std::int32_t>(std::bit_cast<std::uint64_t>(shifted));
  const Split& root = ROOTS_OF_TWO[step & 63];
  const int exponent = step >> 6;
  // In two factors, since the result may be subnormal or too large.
  return (root.high + (root.low + root.high * growth)) * power_of_two(exponent / 2) *
         power_of_two(exponent - exponent / 2);
}

// ---- Logarithms

// Factors of 11 bits that bring a number near i/256 close to 1, each with the logarithm to add in return.
struct LogRow {
  double factor;
  Split log;
};
constexpr int FIRST_LOG_ROW = 181;  // 256·√½
constexpr std::array<LogRow, 182> LOG_ROWS = [] {
  std::array<LogRow, 182> table{};
  for (int i = 0; i < 182; ++i) {
    const int part = static_cast<int>(2048.0 * 256 / (i + FIRST_LOG_ROW) + 0.5);
    table[i] = {part / 2048.0, minus_log(part)};
  }
  return table;
}();

// The logarithm with some ten bits more than a double, which pow() needs.
Split split_log(double x) {
  int exponent = 0;
  if (!(x >= std::numeric_limits<double>::min() && x < INF)) {
    if (!(x > 0.0 && x < INF)) return {x == 0.0 ? -INF : x > 0.0 ? INF : NOT_A_NUMBER, 0.0};
    x *= 0x1p54;
    exponent = -54;
  }
  // x = m · 2^exponent, with m from √½ to √2.
  const auto bits = std::bit_cast<std::int64_t>(x);
  const std::int64_t doublings = (bits - std::bit_cast<std::int64_t>(0.70711)) >> 52;
  const double m = std::bit_cast<double>(bits - (doublings << 52));
  exponent += static_cast<int>(doublings);

  // m · factor = 1 + r + rest, without any rounding.
  const LogRow& row = LOG_ROWS[static_cast<int>(m * 256.0 + 0.5) - FIRST_LOG_ROW];
  const double r_high = trimmed(m) * row.factor - 1.0;
  const double r_low = (m - trimmed(m)) * row.factor;
  const double r = r_high + r_low;
  const double rest = r_low - (r - r_high);

  const double r2 = r * r;
  const double curve =
      r2 * ((-1.0 / 2 + r * (1.0 / 3)) + r2 * ((-1.0 / 4 + r * (1.0 / 5)) + r2 * (-1.0 / 6 + r * (1.0 / 7))));

  const double start = exponent * LN2.high + row.log.high;
  const double high = start + r;
  return {high, (r - (high - start)) + (exponent * LN2.low + row.log.low + rest + curve)};
}

double positive_pow(double base, double exponent) {
  if (base == 1.0 || exponent == 0.0) return 1.0;
  const Split log = split_log(base);
  const double estimate = exponent * log.high;
  if (!(std::abs(estimate) < 1000.0)) return exp(estimate);  // also what isn't finite

  const double log_high = trimmed(log.high + log.low);
  const double log_low = (log.high - log_high) + log.low;
  const double exponent_high = trimmed(exponent);
  return exp_of(exponent_high * log_high, (exponent - exponent_high) * log_high + exponent * log_low);
}

// ---- Noise

// Sixteen directions around the circle; A to D are the cosines of 11.25°, 33.75°, 56.25° and 78.75°.
constexpr double A = 0.98078528040323044, B = 0.83146961230254524, C = 0.55557023301960222, D = 0.19509032201612827;
constexpr double DIRECTIONS[16][2] = {{A, D},   {B, C},   {C, B},   {D, A},   {-D, A}, {-C, B}, {-B, C}, {-A, D},
                                      {-A, -D}, {-B, -C}, {-C, -B}, {-D, -A}, {D, -A}, {C, -B}, {B, -C}, {A, -D}};

// A lattice of equal triangles, each half of a skewed square (i, j).
constexpr double SQRT3 = 1.7320508075688772;
constexpr double TO_LATTICE = (SQRT3 - 1) / 2;
constexpr double FROM_LATTICE = (3 - SQRT3) / 6;
constexpr double REACH_SQUARED = 2.0 / 3;  // a triangle's side
constexpr double NOISE_SCALE = 18.24;      // one over the highest sum that corners can reach together

// What the corner (i, j) adds at a point that lies (u, v) from it on the lattice: a slope in the corner's own
// direction, which fades out on the way to the next corners.
double corner(std::uint32_t seed, std::uint32_t i, std::uint32_t j, double u, double v) {
  const double back = (u + v) * FROM_LATTICE;
  const double x = u - back, y = v - back;
  const double nearness = std::max(0.0, REACH_SQUARED - x * x - y * y);

  std::uint32_t hash = seed ^ i * 0x9E3779B1u ^ j * 0x85EBCA77u;
  hash = (hash ^ (hash >> 15)) * 0xC2B2AE3Du;
  hash = (hash ^ (hash >> 13)) * 0x27D4EB2Fu;
  const auto& direction = DIRECTIONS[hash >> 28];
  const double fade = nearness * nearness;
  return fade * fade * (direction[0] * x + direction[1] * y);
}

double simplex(std::uint32_t seed, double x, double y) {
  const double skew = (x + y) * TO_LATTICE;
  const double column = std::floor(x + skew), row = std::floor(y + skew);
  const double u = x + skew - column, v = y + skew - row;
  const auto i = static_cast<std::uint32_t>(to_whole(column)), j = static_cast<std::uint32_t>(to_whole(row));
  const auto from = [&](int right, int up) { return corner(seed, i + right, j + up, u - right, v - up); };

  // The square's corners, and the one beyond it that may reach in, across the nearest side.
  const int below = u > v, above = 1 - below;
  const double beyond = u + v < 1.0 ? from(-above, -below) : from(1 + below, 1 + above);
  return (from(0, 0) + from(1, 0) + from(0, 1) + from(1, 1) + beyond) * NOISE_SCALE;
}

}  // namespace

double sin(double x) { return wave(x, 0); }

double cos(double x) { return wave(x, 1); }

double atan2(double y, double x) {
  const double across = std::abs(y), along = std::abs(x);
  const bool steep = across > along;
  double slope = steep ? along / across : across / along;
  if (std::isnan(slope)) {
    if (across != along) return slope;
    slope = across == 0.0 ? 0.0 : 1.0;  // 0/0 and ∞/∞
  }
  double angle = arc_tangent(slope);
  if (steep) angle = PI / 2 - angle;
  if (std::signbit(x)) angle = PI - angle;
  return std::copysign(angle, y);
}

double exp(double x) { return exp_of(clamp(x, -1000.0, 1000.0), 0.0); }

double log(double x) {
  const Split log = split_log(x);
  return log.high + log.low;
}

double pow(double base, double exponent) {
  if (!(base < 0.0)) return positive_pow(base, exponent);
  if (std::floor(exponent) != exponent) return NOT_A_NUMBER;
  const double size = positive_pow(-base, exponent);
  const bool odd = std::floor(exponent / 2) != exponent / 2;
  return odd ? -size : size;
}

Noise::Noise(std::uint32_t seed, double frequency, int octaves)
    : _seed(seed), _frequency(frequency), _octaves(octaves) {}

double Noise::at(double x, double y) const {
  double sum = 0.0, weights = 0.0, weight = 1.0, frequency = _frequency;
  for (int octave = 0; octave < _octaves; ++octave) {
    sum += weight * simplex(_seed + octave, x * frequency, y * frequency);
    weights += weight;
    weight *= 0.5;
    frequency *= 2.0;
  }
  return sum / weights;
}

}  // namespace engine::exact
