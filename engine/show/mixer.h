// Mixes what the game sounds like into two channels.
//
// Whoever plays the sound calls mix() from a thread of his own; everything else may be called at any time and costs no
// more than a moment's wait. Mixing allocates nothing. Levels are dB: 0 is as recorded.
#pragma once

#include <mutex>

#include "engine/maths.h"

namespace engine {

class Files;

struct Sound {
  int channels = 1, rate = 48000;
  std::vector<std::int16_t> samples;  // of all channels in turn

  std::size_t frames() const { return samples.size() / static_cast<std::size_t>(channels); }
  double seconds() const { return static_cast<double>(frames()) / rate; }
};
using SoundRef = std::shared_ptr<const Sound>;

std::optional<Sound> decode_sound(std::string_view bytes);  // Ogg Vorbis or WAV, one channel or two
// None, and a line in the log: there is no such sound. A loop's end meets its beginning, which packing has torn apart.
SoundRef read_sound(const Files& files, std::string_view path, bool loop);

enum class Bus { MUSIC, SFX, AMBIENCE };

// How a sound gets quieter with distance: by its inverse, by that squared, by 6 dB with each unit, or not at all.
enum class Attenuation { INVERSE, INVERSE_SQUARE, LOG, NONE };

// How a sound spreads in the world.
struct Spread {
  double unit_size = 30.0;      // m, at which it is as loud as in both ears
  double max_distance = 800.0;  // m, beyond which it isn't heard
  double max_db = 3.0;          // nearer than a unit it gets louder, up to this
  Attenuation attenuation = Attenuation::INVERSE;
  double filter_hz = 7000.0, filter_db = -18.0;  // what the air takes of high notes, the more the farther
  double panning = 0.8;                          // 0: the same in both ears
  double late_from = INF;                        // m, from which on it takes its time to come through the air
};

class Mixer {
 public:
  static constexpr int RATE = 48000;
  using Voice = std::uint32_t;  // 0: none. One that has ended, or was taken for another sound, ignores everything

  struct Start {
    SoundRef sound;
    Bus bus = Bus::SFX;
    bool loop = false;
    double db = 0.0, pitch = 1.0;
    double from_s = 0.0;
    std::optional<Vec3> pos;  // none: in both ears
    Spread spread;
  };
  Voice start(const Start& start);  // 0 when all voices are busy
  void stop(Voice voice);           // without a click
  bool playing(Voice voice) const;
  double position(Voice voice) const;  // s
  void set_level(Voice voice, double db);
  void set_pitch(Voice voice, double pitch);
  void move(Voice voice, const Vec3& pos);

  void set_listener(const Vec3& pos, const Vec3& right);
  void set_bus(Bus bus, double db);
  void set_master(double db);
  void set_effects_ceiling(double db);  // all of them together never get louder

  void mix(std::span<float> stereo);  // left and right in turn

 private:
  static constexpr std::size_t VOICES = 80;
  static constexpr double CEILING = 0.89;  // −1 dB
  struct State {
    Start start;
    std::uint32_t turn = 0;  // tells an old Voice from a new one
    bool busy = false, ending = false, begun = false;
    double at = 0.0;    // frame
    double late = 0.0;  // frames until it arrives
    double left = 0.0, right = 0.0, dull = 0.0;
    std::array<double, 2> low{};  // of the filter
  };
  struct Heard {
    double left, right, dull;
  };

  State* find(Voice voice);
  const State* find(Voice voice) const { return const_cast<Mixer*>(this)->find(voice); }
  Heard heard(const State& voice) const;
  void add(State& voice, std::span<float> stereo);
  static void limit(std::span<float> stereo, double ceiling, double& peak);

  mutable std::mutex _mutex;
  std::array<State, VOICES> _voices;
  Vec3 _listener{0.0f}, _right{1.0f, 0.0f, 0.0f};
  std::array<double, 3> _buses{1.0, 1.0, 1.0};  // by Bus, as factors
  double _master = 1.0, _effects_ceiling = CEILING;
  double _peak_of_effects = 0.0, _peak = 0.0;  // of late
};

double factor(double db);

}  // namespace engine
