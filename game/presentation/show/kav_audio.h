// What the game sounds like: sounds by name, as kav/audio/bank.json describes them.
//
// Asking costs little and never fails: a sound that is too far away, comes too often, finds no free voice or isn't
// there is simply not heard. Loops last as long as somebody keeps asking for them.
#pragma once

#include <map>

#include "engine/files.h"
#include "engine/random.h"
#include "engine/show/mixer.h"
#include "engine/show/scene.h"

namespace kav {

struct SoundDef {
  std::vector<engine::SoundRef> files;  // variants of the same
  bool loop = false, force_2d = false;
  double volume_db = 0.0, least_pitch = 1.0, most_pitch = 1.0;
  engine::Bus bus = engine::Bus::SFX;
  int priority = 3, max_instances = 8;
  double min_interval = 0.0;  // s
  engine::Spread spread;
  std::string far;  // sounds in its place from so far away
  double far_distance = engine::INF;
};

class Audio {
 public:
  using Place = std::optional<engine::Vec3>;  // none, or one that isn't finite: in both ears

  Audio(engine::Mixer& mixer, const engine::Files& files, engine::Random rng);

  void play(std::string_view name, const Place& pos = {}, double db = 0.0);
  void play_delayed(std::string_view name, const Place& pos, double delay_s, double db = 0.0);
  // Keeps a loop going for a moment more. Of several that ask for one key in a frame, the nearest is heard.
  void keep(std::string_view key, std::string_view name, const Place& pos = {}, double db = 0.0, double pitch = 1.0);

  // `storm` 0 to 1, as it is where the listener stands. Without, the sea falls silent.
  void set_ambience(std::optional<double> storm) { _storm = storm; }
  void set_volumes(double master, double music, double effects);  // 0 to 1

  void frame(double dt, const engine::CameraView* ears);  // real seconds

 private:
  struct Known {
    SoundDef def;
    double last_start = -engine::INF, next_slot = -engine::INF;
    int last_file = -1;
  };
  struct Playing {
    engine::Mixer::Voice voice;
    const Known* sound;
    double since;
  };
  struct Queued {
    double at;
    std::string name;
    Place pos;
    double db;
  };
  struct Loop {
    std::string key;
    Known* sound;
    engine::Mixer::Voice voice = 0;
    double touched = 0.0, distance = 0.0, db = 0.0, now_db = -80.0;
  };
  struct Ambience {
    Known* sound;
    double curve, calm_db, storm_db;
    engine::Mixer::Voice voice = 0;
    double now_db = -80.0;
  };

  Known* find(std::string_view name);
  double distance(const Place& pos) const { return pos ? glm::distance(*pos, _ears) : 0.0; }
  void request(std::string_view name, const Place& pos, double db, bool throttled);
  void start(Known& sound, const Place& pos, double db);
  bool make_room(const Known& sound);
  void run_loops(double dt);
  void run_ambience(double dt);

  engine::Mixer& _mixer;
  engine::Random _rng;
  std::map<std::string, Known, std::less<>> _sounds;
  std::vector<Playing> _playing;
  std::vector<Queued> _queue;
  std::vector<Loop> _loops;
  std::vector<Ambience> _ambience;
  engine::Vec3 _ears{0.0f};
  double _now = 0.0;
  std::optional<double> _storm;
  double _until_thunder = 6.0;
};

}  // namespace kav
