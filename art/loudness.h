// How loud people hear something, in LUFS, by the recommendation ITU-R BS.1770: what weighs little in the ear weighs
// little here, and silence between sounds doesn't count.
#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <span>
#include <utility>
#include <vector>

namespace art {

struct Filter {
  double b0, b1, b2, a1, a2;
  double s1 = 0.0, s2 = 0.0;
  double operator()(double in) {
    const double out = b0 * in + s1;
    s1 = b1 * in - a1 * out + s2;
    s2 = b2 * in - a2 * out;
    return out;
  }
};

inline constexpr Filter ABOVE_250_HZ{0.97712562726545, -1.95425125453091, 0.97712562726545, -1.95372794914078,
                                     0.95477455992104};

// What the loudspeaker of a laptop or a phone leaves of it, which knows nothing of lows.
class SmallSpeaker {
 public:
  void play(std::span<float> stereo) {
    for (std::size_t i = 0; i < stereo.size(); ++i) stereo[i] = static_cast<float>(_ears[i % 2](stereo[i]));
  }

 private:
  std::array<Filter, 2> _ears{ABOVE_250_HZ, ABOVE_250_HZ};
};

class Loudness {
 public:
  static constexpr int RATE = 48000;  // all filters' figures hold for this one

  void hear(std::span<const float> stereo) {
    for (std::size_t i = 0; i + 1 < stereo.size(); i += 2) {
      for (std::size_t ear = 0; ear < 2; ++ear) {
        _sum += std::pow(_rumble[ear](_head[ear](static_cast<double>(stereo[i + ear]))), 2);
        _peak = std::max(_peak, std::abs(static_cast<double>(stereo[i + ear])));
      }
      if (++_count % TENTH == 0) _tenths.push_back(std::exchange(_sum, 0.0) / TENTH);
    }
  }

  double peak_db() const { return 20.0 * std::log10(_peak); }

  // Of all that was heard, or of the seconds from one moment to another.
  double lufs(double from_s = 0.0, double to_s = ALWAYS) const {
    const std::vector<double> blocks = blocks_of(from_s, to_s);
    return lufs_of(mean_above(blocks, std::max(SILENCE, 0.1 * mean_above(blocks, SILENCE))));
  }
  // Of the loudest moment in it.
  double loudest_lufs(double from_s = 0.0, double to_s = ALWAYS) const {
    const std::vector<double> blocks = blocks_of(from_s, to_s);
    return lufs_of(blocks.empty() ? 0.0 : *std::ranges::max_element(blocks));
  }

 private:
  static constexpr std::size_t TENTH = RATE / 10;
  static constexpr double SILENCE = 1.1724e-7;  // −70 LUFS
  static constexpr double ALWAYS = std::numeric_limits<double>::infinity();

  std::vector<double> blocks_of(double from_s, double to_s) const {  // of 0.4 s, each 0.1 s after the one before
    std::vector<double> blocks;
    const auto last = static_cast<std::size_t>(std::min(static_cast<double>(_tenths.size()), 10.0 * to_s));
    for (auto i = static_cast<std::size_t>(10.0 * from_s); i + 4 <= last; ++i)
      blocks.push_back((_tenths[i] + _tenths[i + 1] + _tenths[i + 2] + _tenths[i + 3]) / 4.0);
    return blocks;
  }

  static double lufs_of(double power) { return power <= SILENCE ? -70.0 : -0.691 + 10.0 * std::log10(power); }
  static double mean_above(const std::vector<double>& blocks, double least) {
    double sum = 0.0, count = 0.0;
    for (const double power : blocks) {
      if (power > least) sum += power, ++count;
    }
    return count > 0.0 ? sum / count : 0.0;
  }

  static constexpr Filter HEAD{1.53512485958697, -2.69169618940638, 1.19839281085285, -1.69065929318241,
                               0.73248077421585};
  static constexpr Filter RUMBLE{1.0, -2.0, 1.0, -1.99004745483398, 0.99007225036621};
  std::array<Filter, 2> _head{HEAD, HEAD}, _rumble{RUMBLE, RUMBLE};
  std::vector<double> _tenths;  // the mean power of each tenth of a second
  double _sum = 0.0, _peak = 0.0;
  std::size_t _count = 0;
};

}  // namespace art
