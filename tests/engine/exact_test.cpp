#include "engine/exact.h"

#include <gtest/gtest.h>

#include <bit>
#include <limits>

#include "engine/hash.h"
#include "engine/random.h"

namespace engine {
namespace {

constexpr double NOT_A_NUMBER = std::numeric_limits<double>::quiet_NaN();
constexpr double TINIEST = std::numeric_limits<double>::denorm_min();

std::uint32_t add_bits(std::uint32_t digest, double value) {
  const auto bytes = std::bit_cast<std::array<char, sizeof value>>(value);
  return fnv1a({bytes.data(), bytes.size()}, digest);
}

// What a function gives at many points: how far it is from the C library's, and a digest of the very bits.
class Comparison {
 public:
  void add(double value, double expected) {
    _error = std::max(_error, std::abs(value - expected) / std::abs(expected));
    _digest = add_bits(_digest, value);
  }
  void expect(const char* name, std::uint32_t digest) const {
    EXPECT_LT(_error, 1e-15) << name;
    EXPECT_EQ(_digest, digest) << name << fmt::format(": {:#010x}", _digest);
  }

 private:
  double _error = 0.0;
  std::uint32_t _digest = FNV_START;
};

constexpr int POINTS = 50000;

TEST(Exact, FunctionsOfOneNumberAreAccurateAndTheSameEverywhere) {
  struct Case {
    const char* name;
    double (*exact)(double);
    double (*library)(double);
    double from, to;
    std::uint32_t digest;
  };
  const Case cases[] = {
      {"sin", exact::sin, std::sin, -7.0, 7.0, 0x03518489},
      {"sin, many turns", exact::sin, std::sin, -2e5, 2e5, 0x9F9D8894},
      {"cos", exact::cos, std::cos, -7.0, 7.0, 0x33A62A43},
      {"exp", exact::exp, std::exp, -708.0, 709.0, 0xF6DA2BFD},
      {"log", exact::log, std::log, 0.0, 3.0, 0x12094050},
      {"log, large", exact::log, std::log, 0.0, 1e300, 0x1C639152},
  };
  for (const Case& c : cases) {
    Random random(1);
    Comparison comparison;
    for (int i = 0; i < POINTS; ++i) {
      const double x = random.real(c.from, c.to);
      comparison.add(c.exact(x), c.library(x));
    }
    comparison.expect(c.name, c.digest);
  }
}

TEST(Exact, FunctionsOfTwoNumbersAreAccurateAndTheSameEverywhere) {
  struct Case {
    const char* name;
    double (*exact)(double, double);
    double (*library)(double, double);
    double first_from, first_to, second_from, second_to;
    std::uint32_t digest;
  };
  const Case cases[] = {
      {"atan2", exact::atan2, std::atan2, -1.0, 1.0, -1.0, 1.0, 0x5FBB54DD},
      {"pow", exact::pow, std::pow, 0.0, 10.0, -30.0, 30.0, 0xC21A3C28},
      {"pow, near one", exact::pow, std::pow, 0.99, 1.01, -60000.0, 60000.0, 0x85676E69},
  };
  for (const Case& c : cases) {
    Random random(2);
    Comparison comparison;
    for (int i = 0; i < POINTS; ++i) {
      const double first = random.real(c.first_from, c.first_to);
      const double second = random.real(c.second_from, c.second_to);
      comparison.add(c.exact(first, second), c.library(first, second));
    }
    comparison.expect(c.name, c.digest);
  }
}

TEST(Exact, SpecialArgumentsGiveExactResults) {
  struct Case {
    const char* call;
    double value, expected;
  };
  const Case cases[] = {
      {"sin(0)", exact::sin(0.0), 0.0},
      {"sin(-0)", exact::sin(-0.0), -0.0},
      {"sin(inf)", exact::sin(INF), NOT_A_NUMBER},
      {"cos(0)", exact::cos(0.0), 1.0},
      {"cos(nan)", exact::cos(NOT_A_NUMBER), NOT_A_NUMBER},

      {"atan2(0, 0)", exact::atan2(0.0, 0.0), 0.0},
      {"atan2(-0, 0)", exact::atan2(-0.0, 0.0), -0.0},
      {"atan2(0, -0)", exact::atan2(0.0, -0.0), PI},
      {"atan2(-0, -1)", exact::atan2(-0.0, -1.0), -PI},
      {"atan2(1, 0)", exact::atan2(1.0, 0.0), PI / 2},
      {"atan2(-1, -0)", exact::atan2(-1.0, -0.0), -PI / 2},
      {"atan2(2, 2)", exact::atan2(2.0, 2.0), PI / 4},
      {"atan2(-2, -2)", exact::atan2(-2.0, -2.0), -3 * PI / 4},
      {"atan2(inf, -inf)", exact::atan2(INF, -INF), 3 * PI / 4},
      {"atan2(1, inf)", exact::atan2(1.0, INF), 0.0},
      {"atan2(1, nan)", exact::atan2(1.0, NOT_A_NUMBER), NOT_A_NUMBER},

      {"exp(0)", exact::exp(0.0), 1.0},
      {"exp(710)", exact::exp(710.0), INF},
      {"exp(-745)", exact::exp(-745.0), TINIEST},
      {"exp(-inf)", exact::exp(-INF), 0.0},
      {"exp(nan)", exact::exp(NOT_A_NUMBER), NOT_A_NUMBER},

      {"log(1)", exact::log(1.0), 0.0},
      {"log(0)", exact::log(0.0), -INF},
      {"log(-1)", exact::log(-1.0), NOT_A_NUMBER},
      {"log(inf)", exact::log(INF), INF},
      {"log(tiniest)", exact::log(TINIEST), -744.4400719213812},

      {"pow(nan, 0)", exact::pow(NOT_A_NUMBER, 0.0), 1.0},
      {"pow(0, 0)", exact::pow(0.0, 0.0), 1.0},
      {"pow(0, 1.5)", exact::pow(0.0, 1.5), 0.0},
      {"pow(-0, 1.5)", exact::pow(-0.0, 1.5), 0.0},
      {"pow(0, -1)", exact::pow(0.0, -1.0), INF},
      {"pow(3, 5)", exact::pow(3.0, 5.0), 243.0},
      {"pow(-3, 5)", exact::pow(-3.0, 5.0), -243.0},
      {"pow(-2, -2)", exact::pow(-2.0, -2.0), 0.25},
      {"pow(-2, 0.5)", exact::pow(-2.0, 0.5), NOT_A_NUMBER},
      {"pow(49, 0.5)", exact::pow(49.0, 0.5), 7.0},
      {"pow(2, 1e300)", exact::pow(2.0, 1e300), INF},
      {"pow(2, -inf)", exact::pow(2.0, -INF), 0.0},
      {"pow(-1, inf)", exact::pow(-1.0, INF), 1.0},
  };
  for (const auto& [call, value, expected] : cases) {
    if (std::isnan(expected)) {
      EXPECT_TRUE(std::isnan(value)) << call << " = " << value;
    } else {
      EXPECT_EQ(value, expected) << call;
      EXPECT_EQ(std::signbit(value), std::signbit(expected)) << call;
    }
  }
}

TEST(Exact, HugeAnglesStayOnTheCircle) {
  for (const double angle : {2.1e5, -1e9, 1e17, 1.7e308}) {
    const double sine = exact::sin(angle), cosine = exact::cos(angle);
    EXPECT_NEAR(sine * sine + cosine * cosine, 1.0, 1e-15) << angle;
  }
  EXPECT_NEAR(exact::sin(1e9), std::sin(1e9), 1e-7);
}

TEST(Exact, DirectionsAndYawsBelongTogether) {
  EXPECT_EQ(exact::yaw_of({0.0f, 1.0f}), 0.0);
  EXPECT_EQ(exact::yaw_of({1.0f, 0.0f}), PI / 2);
  EXPECT_NEAR(exact::yaw_of(exact::heading(-2.5)), -2.5, 1e-6);
  EXPECT_EQ(exact::signed_angle({1.0f, 0.0f}, {0.0f, 1.0f}), PI / 2);

  // The zero vector has no yaw, whatever the signs of its zeros.
  EXPECT_EQ(exact::yaw_of({-0.0f, -0.0f}), 0.0);
  EXPECT_EQ(exact::signed_angle({0.0f, 0.0f}, {-1.0f, -1.0f}), 0.0);
}

TEST(Noise, FillsItsRangeSmoothlyAndTheSameEverywhere) {
  const exact::Noise noise(1907, 0.035, 3);
  Random random(3);
  std::uint32_t digest = FNV_START;
  double lowest = 0.0, highest = 0.0, steepest = 0.0;
  for (int i = 0; i < POINTS; ++i) {
    const double x = random.real(-2000.0, 2000.0), y = random.real(-2000.0, 2000.0);
    const double value = noise.at(x, y);
    digest = add_bits(digest, value);
    lowest = std::min(lowest, value);
    highest = std::max(highest, value);
    steepest = std::max(steepest, std::abs(noise.at(x + 0.001, y) - value) / 0.001);
  }
  EXPECT_GE(lowest, -1.0);
  EXPECT_LT(lowest, -0.7);
  EXPECT_LE(highest, 1.0);
  EXPECT_GT(highest, 0.7);
  EXPECT_LT(steepest, 0.5);  // a jump between two cells would be hundreds of times steeper
  EXPECT_EQ(digest, 0x22B0D6C1u) << fmt::format("{:#010x}", digest);
}

TEST(Noise, SeedsGiveDifferentFields) { EXPECT_NE(exact::Noise(1).at(20.0, 30.0), exact::Noise(2).at(20.0, 30.0)); }

}  // namespace
}  // namespace engine
