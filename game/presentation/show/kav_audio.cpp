#include "game/presentation/show/kav_audio.h"

namespace kav {
namespace {

using engine::Bus;
using engine::clamp;

constexpr double SILENT_DB = -80.0;
constexpr double THUNDER_RANGE_DB = 8.0;  // from no storm to the worst

}  // namespace

Audio::Audio(engine::Mixer& mixer, const engine::Files& files, engine::Random rng)
    : _mixer(mixer), _rng(rng), _bank(files), _music(mixer, files, _bank) {
  for (const auto& [name, def] : _bank.sounds) _sounds.emplace(name, Known{def});
  for (const AmbienceDef& def : _bank.ambience) {
    const Known* const sound = find(def.sound);
    if (sound && !sound->def.files.empty()) _ambience.push_back({def, sound->def});
  }
  _playing.reserve(static_cast<std::size_t>(_bank.settings.pool_3d + _bank.settings.pool_2d));
  _mixer.set_effects_ceiling(_bank.settings.sfx_limiter_ceiling_db);
  set_volumes(1.0, 1.0, 1.0);
}

Audio::Known* Audio::find(std::string_view name) {
  const auto found = _sounds.find(name);
  return found == _sounds.end() ? nullptr : &found->second;
}

void Audio::set_volumes(double master, double music, double effects) {
  const auto db = [](double base, double factor) {
    return factor <= 0.001 ? SILENT_DB : base + 20.0 * std::log10(std::min(factor, 2.0));
  };
  const SoundSettings::Buses& base = settings().bus_db;
  _mixer.set_master(db(base.master, master));
  _music_db = db(base.music, music);
  _mixer.set_bus(Bus::MUSIC, _music_db + _music.duck_db());
  _mixer.set_bus(Bus::SFX, db(base.sfx, effects));
  _mixer.set_bus(Bus::AMBIENCE, db(base.ambience, effects));
}

void Audio::frame(double dt, const engine::CameraView* ears) {
  dt = std::min(dt, 0.25);
  _now += dt;
  if (ears) {
    _ears = ears->pos;
    _mixer.set_listener(ears->pos, engine::normalized(glm::cross(ears->forward, ears->up)));
  }
  play_due();
  run_loops(dt);
  _music.frame(dt);
  _mixer.set_bus(Bus::MUSIC, _music_db + _music.duck_db());
  run_ambience(dt);
}

// --- single sounds ---------------------------------------------------------------------------------------

void Audio::play(std::string_view name, const Place& pos, double db) { request(name, pos, db, true); }

void Audio::play_at_once(std::string_view name, const Place& pos, double db) { request(name, pos, db, false); }

void Audio::play_delayed(std::string_view name, const Place& pos, double delay_s, double db) {
  if (delay_s <= 0.0) return play(name, pos, db);
  if (find(name)) _queue.push_back({_now + delay_s, std::string(name), pos, db});
}

void Audio::call_off(std::string_view name) {
  std::erase_if(_queue, [&](const Queued& queued) { return queued.name == name; });
}

void Audio::play_due() {
  for (std::size_t i = _queue.size(); i-- > 0;) {
    if (_queue[i].at > _now) continue;
    const Queued due = std::move(_queue[i]);
    _queue.erase(_queue.begin() + static_cast<std::ptrdiff_t>(i));
    request(due.name, due.pos, due.db, false);
  }
}

Audio::Place Audio::place(const SoundDef& def, const Place& pos) {
  return pos && engine::is_finite(*pos) && !def.force_2d ? pos : std::nullopt;
}

void Audio::request(std::string_view name, const Place& pos, double db, bool throttled) {
  Known* sound = find(name);
  if (!sound) return;
  if (sound->def.loop) return keep(name, name, pos, db);
  const Place at = place(sound->def, pos);
  const double away = distance(at);
  if (away > sound->def.far_distance) {
    if (Known* const far = find(sound->def.far)) sound = far;
  }
  if (away > sound->def.spread.max_distance) {
    ++_counts.culled;
    return;
  }
  const double slot = std::max(sound->last_start + sound->def.min_interval, sound->next_slot);
  if (throttled && _now < slot) {
    // What comes a long way isn't put off: nobody would know any more where it belongs.
    if (away > sound->def.spread.late_from) return void(++_counts.throttled);
    return wait(*sound, {slot, std::string(name), pos, db}, slot);
  }
  start(*sound, at, db);
}

// What comes too often waits for its turn, if not too much waits already.
void Audio::wait(Known& sound, Queued request, double slot) {
  const auto same = std::ranges::count(_queue, request.name, &Queued::name);
  if (std::ssize(_queue) >= settings().queue_max || same >= sound.def.max_instances) {
    ++_counts.throttled;
    return;
  }
  request.at = slot + _rng.real(settings().stagger_s.low, settings().stagger_s.high);
  sound.next_slot = request.at + sound.def.min_interval;
  _queue.push_back(std::move(request));
  ++_counts.queued;
}

void Audio::start(Known& sound, const Place& pos, double db) {
  const SoundDef& def = sound.def;
  if (def.files.empty()) return;
  const int file = choose_file(sound);
  const double pitch = _rng.real(def.pitch.low, def.pitch.high);
  const auto voice = !make_room(sound, pos.has_value())
                         ? 0
                         : _mixer.start({.sound = def.files[static_cast<std::size_t>(file)],
                                         .bus = def.bus,
                                         .db = def.volume_db + db,
                                         .pitch = pitch,
                                         .pos = pos,
                                         .spread = def.spread});
  if (voice == 0) {
    ++_counts.dropped;
    return;
  }
  _playing.push_back({voice, &sound, pos.has_value()});
  sound.last_file = file;
  sound.last_start = _now;
  ++_counts.played;
  if (def.duck_music_db < 0.0) _music.duck(def.duck_music_db, def.duck_s);
}

// Never the same twice running.
int Audio::choose_file(const Known& sound) {
  const int count = static_cast<int>(sound.def.files.size());
  if (count == 1) return 0;
  if (sound.last_file < 0) return _rng.whole(0, count - 1);
  const int file = _rng.whole(0, count - 2);
  return file + (file >= sound.last_file);
}

// Too many of one kind: the oldest of them goes. Too many at all: the least important, if it is no more so than this.
// Sounds in the world never take the place of those in both ears, which tell the player about himself.
bool Audio::make_room(const Known& sound, bool in_world) {
  if (sound.def.max_instances <= 0) return false;
  std::erase_if(_playing, [this](const Playing& playing) { return !_mixer.playing(playing.voice); });
  const auto drop = [this](std::vector<Playing>::iterator playing) {
    _mixer.stop(playing->voice);
    _playing.erase(playing);
    ++_counts.stolen;
  };
  const auto same = [&](const Playing& playing) { return playing.sound == &sound && playing.in_world == in_world; };
  if (std::ranges::count_if(_playing, same) >= sound.def.max_instances) drop(std::ranges::find_if(_playing, same));
  if (std::ranges::count(_playing, in_world, &Playing::in_world) < (in_world ? settings().pool_3d : settings().pool_2d))
    return true;
  const auto rank = [&](const Playing& playing) {
    return playing.in_world == in_world ? playing.sound->def.priority : std::numeric_limits<int>::max();
  };
  const auto least = std::ranges::min_element(_playing, {}, rank);
  if (least == _playing.end() || rank(*least) > sound.def.priority) return false;
  drop(least);
  return true;
}

// --- what lasts ------------------------------------------------------------------------------------------

engine::Mixer::Voice Audio::start_loop(const SoundDef& def, const Place& pos) {
  const engine::SoundRef& file = def.files.front();
  return _mixer.start({.sound = file,
                       .bus = def.bus,
                       .loop = true,
                       .db = SILENT_DB,
                       .from_s = _rng.real(0.0, std::max(0.0, file->seconds() - 0.1)),
                       .pos = pos,
                       .spread = def.spread});
}

void Audio::keep(std::string_view key, std::string_view name, const Place& pos, double db, double pitch,
                 std::optional<double> fade_s) {
  auto loop = std::ranges::find(_loops, key, &Loop::key);
  if (loop == _loops.end()) {
    const Known* const sound = find(name);
    if (!sound || sound->def.files.empty()) return;
    const Place at = place(sound->def, pos);
    if (distance(at) > sound->def.spread.max_distance) {
      ++_counts.culled;
      return;
    }
    const auto voice = start_loop(sound->def, at);
    if (voice == 0) return;
    _loops.push_back({.key = std::string(key),
                      .def = &sound->def,
                      .voice = voice,
                      .fade_s = fade_s.value_or(settings().loop_fade_s),
                      .distance = engine::INF});
    loop = _loops.end() - 1;
  }
  const Place at = place(*loop->def, pos);
  const double away = distance(at);
  if (loop->touched == _now && away >= loop->distance) return;
  loop->touched = _now;
  loop->distance = away;
  loop->db = db;
  if (at) _mixer.move(loop->voice, *at);
  _mixer.set_pitch(loop->voice, pitch);
}

void Audio::run_loops(double dt) {
  std::erase_if(_loops, [&](Loop& loop) {
    const bool kept = _now - loop.touched <= settings().loop_keepalive_s;
    const double to = kept ? loop.def->volume_db + loop.db : SILENT_DB;
    loop.now_db = engine::move_toward(loop.now_db, to, 60.0 * dt / loop.fade_s);
    _mixer.set_level(loop.voice, loop.now_db);
    if (kept || loop.now_db > SILENT_DB + 0.5) return false;
    _mixer.stop(loop.voice);
    return true;
  });
}

void Audio::run_ambience(double dt) {
  for (Ambience& ambience : _ambience) {
    if (ambience.voice == 0 && !_storm) continue;
    if (ambience.voice == 0) ambience.voice = start_loop(ambience.sound, {});
    const Scale level{ambience.def.calm_db, ambience.def.storm_db};
    const double to = _storm
                          ? level.at(std::pow(clamp(*_storm, 0.0, 1.0), ambience.def.curve)) + ambience.sound.volume_db
                          : SILENT_DB;
    ambience.now_db = engine::lerp(ambience.now_db, to, std::min(1.0, dt / settings().ambience_smooth_s));
    _mixer.set_level(ambience.voice, ambience.now_db);
  }
  const SoundSettings& s = settings();
  if (!s.auto_thunder || _ambience.empty() || !_storm || *_storm < s.thunder_min_storm) return;
  if ((_until_thunder -= dt) > 0.0) return;
  _until_thunder = _rng.real(s.thunder_interval_s.low, s.thunder_interval_s.high);
  play("thunder", {}, s.thunder_volume_db + THUNDER_RANGE_DB * (std::min(*_storm, 1.0) - 1.0));
}

}  // namespace kav
