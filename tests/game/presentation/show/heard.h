// Audio with a bank of the test's own, whose sounds are nothing but a level: what comes out tells what plays, and how
// loud.
#pragma once

#include <filesystem>
#include <fstream>
#include <random>
#include <thread>

#include "game/presentation/show/kav_audio.h"

namespace kav {

class SoundFolder {
 public:
  explicit SoundFolder(std::string_view bank) {
    std::filesystem::create_directories(_root + "/kav/audio");
    std::ofstream(_root + "/kav/audio/bank.json") << bank;
  }
  ~SoundFolder() { std::filesystem::remove_all(_root); }
  SoundFolder(const SoundFolder&) = delete;

  // A WAV whose level goes evenly from one value to another, 1 being as loud as it gets.
  void add(std::string_view name, double seconds, double from, double to) {
    constexpr int RATE = 8000;
    const auto frames = static_cast<std::size_t>(seconds * RATE);
    std::string bytes = "RIFF" + whole(36 + 2 * frames, 4) + "WAVEfmt " + whole(16, 4) + whole(1, 2) + whole(1, 2) +
                        whole(RATE, 4) + whole(2 * RATE, 4) + whole(2, 2) + whole(16, 2) + "data" +
                        whole(2 * frames, 4);
    for (std::size_t i = 0; i < frames; ++i) {
      const double level = engine::lerp(from, to, static_cast<double>(i) / static_cast<double>(frames));
      bytes += whole(static_cast<std::size_t>(32768.0 * level), 2);
    }
    std::ofstream(fmt::format("{}/kav/audio/{}", _root, name), std::ios::binary) << bytes;
  }
  engine::Files files() const { return engine::Files(_root); }

 private:
  static std::string whole(std::size_t value, int bytes) {
    std::string out;
    for (int i = 0; i < bytes; ++i) out += static_cast<char>(value >> (8 * i));
    return out;
  }
  const std::string _root = std::filesystem::temp_directory_path() / fmt::format("heard_{}", std::random_device()());
};

struct Heard {
  explicit Heard(const SoundFolder& folder) : files(folder.files()) {}

  // Lets time pass in frames of a hundredth, and tells the level at its end.
  double after(double seconds) {
    std::vector<float> stereo(2 * engine::Mixer::RATE / 100);
    for (int i = 0; i < std::lround(100.0 * seconds); ++i) {
      audio.frame(0.01, nullptr);
      while (audio.music_player().is_loading()) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        audio.frame(0.0, nullptr);
      }
      mixer.mix(stereo);
    }
    return stereo.back();
  }

  const engine::Files files;
  engine::Mixer mixer;
  Audio audio{mixer, files, engine::Random(1)};
};

}  // namespace kav
