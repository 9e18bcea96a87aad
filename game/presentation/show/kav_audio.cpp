#include "game/presentation/show/kav_audio.h"

#include "engine/log.h"

namespace kav {
namespace {

using engine::clamp;
using engine::lerp;

constexpr std::size_t MOST_QUEUED = 24, MOST_PLAYING = 40;  // the mixer's other voices are for loops
constexpr double LEAST_STAGGER_S = 0.03, MOST_STAGGER_S = 0.15;
constexpr double KEEP_S = 0.3, LOOP_DB_PER_S = 240.0, SILENT_DB = -80.0;
constexpr double AMBIENCE_S = 1.2;
constexpr double THUNDER_FROM = 0.55, THUNDER_DB = -4.0;

engine::Bus bus_of(std::string_view word) {
  return word == "Music" ? engine::Bus::MUSIC : word == "Ambience" ? engine::Bus::AMBIENCE : engine::Bus::SFX;
}

engine::Spread spread_of(const engine::Value& value, const engine::Spread& usual) {
  return {.unit_size = std::max(0.1, value["unit_size"].real(usual.unit_size)),
          .max_distance = std::max(1.0, value["max_distance"].real(usual.max_distance)),
          .max_db = value["max_db"].real(usual.max_db),
          .filter_hz = value["filter_hz"].real(usual.filter_hz),
          .filter_db = value["filter_db"].real(usual.filter_db),
          .panning = clamp(value["panning"].real(usual.panning), 0.0, 1.0)};
}

SoundDef read(const engine::Files& files, const engine::Value& value, const engine::Spread& usual) {
  SoundDef def{.loop = value["loop"].boolean(),
               .force_2d = value["force_2d"].boolean(),
               .volume_db = value["volume_db"].real(),
               .bus = bus_of(value["bus"].text()),
               .priority = static_cast<int>(value["priority"].integer(3)),
               .max_instances = static_cast<int>(value["max_instances"].integer(8)),
               .min_interval = value["min_interval"].real(),
               .spread = spread_of(value, usual),
               .far = value["far"]["name"].text(),
               .far_distance = value["far"]["distance"].real(engine::INF)};
  if (const auto& pitch = value["pitch"].list(); pitch.size() == 2) {
    def.least_pitch = pitch[0].real(1.0);
    def.most_pitch = pitch[1].real(1.0);
  }
  for (const engine::Value& file : value["files"].list()) {
    const auto bytes = files.read(fmt::format("kav/audio/{}", file.text()));
    auto sound = bytes ? engine::decode_sound(*bytes) : std::nullopt;
    if (sound) {
      def.files.push_back(std::make_shared<engine::Sound>(std::move(*sound)));
    } else {
      engine::log_error("kav_audio: there is no sound {}", file.text());
    }
  }
  return def;
}

}  // namespace

Audio::Audio(engine::Mixer& mixer, const engine::Files& files, engine::Random rng) : _mixer(mixer), _rng(rng) {
  const auto bank = files.read_json("kav/audio/bank.json");
  if (!bank) {
    engine::log_error("kav_audio: bank.json unreadable — audio disabled");
    return;
  }
  const engine::Spread usual = spread_of((*bank)["settings"]["default_3d"], {});
  for (const auto& [name, value] : (*bank)["sounds"].map()) _sounds[name].def = read(files, value, usual);
  for (const auto& [name, value] : (*bank)["ambience"].map()) {
    Known* const sound = find(value["sound"].text(name));
    if (!sound || sound->def.files.empty()) continue;
    _ambience.push_back({.sound = sound,
                         .curve = value["curve"].real(1.0),
                         .calm_db = value["calm_db"].real(-20.0),
                         .storm_db = value["storm_db"].real()});
  }
  _playing.reserve(MOST_PLAYING);
}

Audio::Known* Audio::find(std::string_view name) {
  const auto found = _sounds.find(name);
  return found == _sounds.end() ? nullptr : &found->second;
}

void Audio::set_volumes(double master, double music, double effects) {
  const auto db = [](double share) { return share <= 0.001 ? SILENT_DB : 20.0 * std::log10(share); };
  _mixer.set_master(db(master));
  _mixer.set_bus(engine::Bus::MUSIC, db(music));
  _mixer.set_bus(engine::Bus::SFX, db(effects));
  _mixer.set_bus(engine::Bus::AMBIENCE, db(effects));
}

// --- single sounds --------------------------------------------------------------------------------------------------

void Audio::play(std::string_view name, const Place& pos, double db) { request(name, pos, db, true); }

void Audio::play_delayed(std::string_view name, const Place& pos, double delay_s, double db) {
  if (find(name)) _queue.push_back({_now + delay_s, std::string(name), pos, db});
}

void Audio::request(std::string_view name, const Place& pos, double db, bool throttled) {
  Known* sound = find(name);
  if (!sound) return;
  const Place place = pos && engine::is_finite(*pos) && !sound->def.force_2d ? pos : std::nullopt;
  const double away = distance(place);
  if (away > sound->def.far_distance) {
    if (Known* const far = find(sound->def.far)) sound = far;
  }
  if (place && away > sound->def.spread.max_distance) return;

  const double slot = std::max(sound->last_start + sound->def.min_interval, sound->next_slot);
  if (throttled && _now < slot) {
    if (_queue.size() >= MOST_QUEUED) return;
    const double at = slot + _rng.real(LEAST_STAGGER_S, MOST_STAGGER_S);
    sound->next_slot = at + sound->def.min_interval;
    _queue.push_back({at, std::string(name), pos, db});
    return;
  }
  start(*sound, place, db);
}

void Audio::start(Known& sound, const Place& pos, double db) {
  const SoundDef& def = sound.def;
  if (def.files.empty() || !make_room(sound)) return;
  const int count = static_cast<int>(def.files.size());
  int file = count == 1 ? 0 : _rng.whole(0, count - 1 - (sound.last_file >= 0));
  if (count > 1 && sound.last_file >= 0 && file >= sound.last_file) ++file;  // never the same twice running
  const auto voice = _mixer.start({.sound = def.files[static_cast<std::size_t>(file)],
                                   .bus = def.bus,
                                   .db = def.volume_db + db,
                                   .pitch = _rng.real(def.least_pitch, def.most_pitch),
                                   .pos = pos,
                                   .spread = def.spread});
  if (voice == 0) return;
  _playing.push_back({voice, &sound, _now});
  sound.last_file = file;
  sound.last_start = _now;
}

// Too many of one kind: the oldest of them goes. Too many at all: the least important, if it is no more so than this.
bool Audio::make_room(const Known& sound) {
  std::erase_if(_playing, [this](const Playing& playing) { return !_mixer.playing(playing.voice); });
  const auto drop = [this](std::vector<Playing>::iterator playing) {
    _mixer.stop(playing->voice);
    _playing.erase(playing);
  };
  const auto same = [&](const Playing& playing) { return playing.sound == &sound; };
  if (std::ranges::count_if(_playing, same) >= sound.def.max_instances) drop(std::ranges::find_if(_playing, same));
  if (_playing.size() < MOST_PLAYING) return true;
  const auto least =
      std::ranges::min_element(_playing, {}, [](const Playing& playing) { return playing.sound->def.priority; });
  if (least->sound->def.priority > sound.def.priority) return false;
  drop(least);
  return true;
}

// --- what lasts
// ---------------------------------------------------------------------------------------------------------

void Audio::keep(std::string_view key, std::string_view name, const Place& pos, double db, double pitch) {
  const double away = distance(pos);
  auto loop = std::ranges::find(_loops, key, &Loop::key);
  if (loop == _loops.end()) {
    Known* const sound = find(name);
    if (!sound || sound->def.files.empty() || (pos && away > sound->def.spread.max_distance)) return;
    const engine::SoundRef& file = sound->def.files.front();
    const auto voice = _mixer.start({.sound = file,
                                     .bus = sound->def.bus,
                                     .loop = true,
                                     .db = SILENT_DB,
                                     .from_s = _rng.real(0.0, std::max(0.0, file->seconds() - 0.1)),
                                     .pos = pos,
                                     .spread = sound->def.spread});
    if (voice == 0) return;
    _loops.push_back({.key = std::string(key), .sound = sound, .voice = voice, .distance = engine::INF});
    loop = _loops.end() - 1;
  }
  if (loop->touched == _now && away >= loop->distance) return;
  loop->touched = _now;
  loop->distance = away;
  loop->db = db;
  if (pos) _mixer.move(loop->voice, *pos);
  _mixer.set_pitch(loop->voice, pitch);
}

void Audio::run_loops(double dt) {
  std::erase_if(_loops, [&](Loop& loop) {
    const bool kept = _now - loop.touched <= KEEP_S;
    const double to = kept ? loop.sound->def.volume_db + loop.db : SILENT_DB;
    loop.now_db = engine::move_toward(loop.now_db, to, LOOP_DB_PER_S * dt);
    _mixer.set_level(loop.voice, loop.now_db);
    if (kept || loop.now_db > SILENT_DB + 0.5) return false;
    _mixer.stop(loop.voice);
    return true;
  });
}

void Audio::run_ambience(double dt) {
  for (Ambience& ambience : _ambience) {
    const SoundDef& def = ambience.sound->def;
    if (ambience.voice == 0 && !_storm) continue;
    if (ambience.voice == 0) {
      ambience.voice = _mixer.start({.sound = def.files.front(), .bus = def.bus, .loop = true, .db = SILENT_DB});
    }
    const double to =
        _storm ? lerp(ambience.calm_db, ambience.storm_db, std::pow(clamp(*_storm, 0.0, 1.0), ambience.curve)) +
                     def.volume_db
               : SILENT_DB;
    ambience.now_db = lerp(ambience.now_db, to, std::min(1.0, dt / AMBIENCE_S));
    _mixer.set_level(ambience.voice, ambience.now_db);
  }
  if (!_storm || *_storm < THUNDER_FROM || (_until_thunder -= dt) > 0.0) return;
  _until_thunder = _rng.real(9.0, 22.0);
  play("thunder", {}, THUNDER_DB + 8.0 * (*_storm - 1.0));
}

void Audio::frame(double dt, const engine::CameraView* ears) {
  dt = std::min(dt, 0.25);
  _now += dt;
  if (ears) {
    _ears = ears->pos;
    _mixer.set_listener(ears->pos, engine::normalized(glm::cross(ears->forward, ears->up)));
  }
  for (std::size_t i = _queue.size(); i-- > 0;) {
    if (_queue[i].at > _now) continue;
    const Queued due = std::move(_queue[i]);
    _queue.erase(_queue.begin() + static_cast<std::ptrdiff_t>(i));
    request(due.name, due.pos, due.db, false);
  }
  run_loops(dt);
  run_ambience(dt);
}

}  // namespace kav
