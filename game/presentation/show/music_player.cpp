#include "game/presentation/show/music_player.h"

#include "game/rules/words.h"

namespace kav {
namespace {

constexpr double DUCK_DB_PER_S = 400.0, DUCK_RECOVERY_DB = 12.0;
constexpr double UNKNOWN_STING_S = 3.0;

bool is_of_match(MusicState state) { return state >= MusicState::CALM && state <= MusicState::STORM; }

}  // namespace

MusicPlayer::MusicPlayer(engine::Mixer& mixer, const engine::Files& files, const SoundBank& bank)
    : _mixer(mixer), _files(files), _bank(bank) {
  for (std::size_t i = 0; i < _tracks.size(); ++i) {
    const auto def = bank.music.find(MUSIC_WORDS[i]);
    if (def == bank.music.end()) continue;
    _tracks[i].def = &def->second;
    _tracks[i].absent = def->second.file.empty();
  }
}

void MusicPlayer::play(MusicState state) {
  if (state == _state) return _pending.reset();
  if (state != MusicState::NONE && !_tracks[index_of(state)].def) return;
  if (is_of_match(_state) && is_of_match(state) && _now - _since < _bank.settings.music_min_hold_s) {
    _pending = state;
  } else {
    apply(state);
  }
}

void MusicPlayer::apply(MusicState state) {
  _pending.reset();
  _state = _heard = state;
  _since = _now;
  _sting_ends = engine::INF;
  Track& track = _tracks[index_of(state)];
  if (track.def && !track.def->sting.empty()) start_sting(track);
}

// It is there at once, and from its beginning. It fades like any track when another state comes before its end.
void MusicPlayer::start_sting(Track& track) {
  const auto sting = _bank.sounds.find(track.def->sting);
  double length = UNKNOWN_STING_S;
  if (sting != _bank.sounds.end() && !sting->second.files.empty()) {
    const engine::SoundRef& sound = sting->second.files.front();
    length = sound->seconds();
    _mixer.stop(track.voice);
    track.db = sting->second.volume_db;
    track.gain = 1.0;
    track.voice = _mixer.start({.sound = sound, .bus = engine::Bus::MUSIC, .db = track.db});
  }
  _sting_ends = _now + length + track.def->after_delay_s;
}

void MusicPlayer::duck(double db, double hold_s) {
  _duck_to = std::min(db, _now < _duck_ends ? _duck_to : 0.0);
  _duck_ends = std::max(_duck_ends, _now + hold_s);
}

bool MusicPlayer::is_loading() const {
  const Track& track = _tracks[index_of(_heard)];
  return !track.sound && !track.absent;
}

void MusicPlayer::frame(double dt) {
  _now += dt;
  if (_pending && _now - _since >= _bank.settings.music_min_hold_s) apply(*_pending);
  if (_now >= _sting_ends) {
    _heard = kind_of<MusicState>(MUSIC_WORDS, _tracks[index_of(_state)].def->after).value_or(MusicState::NONE);
    _sting_ends = engine::INF;
  }
  for (std::size_t i = 0; i < _tracks.size(); ++i) run(_tracks[i], static_cast<MusicState>(i) == _heard, dt);
  run_duck(dt);
}

void MusicPlayer::run(Track& track, bool wanted, double dt) {
  if (track.voice == 0) {
    const bool resumes = _now - track.silent_since < _bank.settings.music_resume_s;
    if (!wanted && !resumes) track.sound.reset();
    if (!wanted || !load(track)) return;
    track.db = track.def->volume_db;
    track.voice = _mixer.start({.sound = track.sound,
                                .bus = engine::Bus::MUSIC,
                                .loop = true,
                                .db = -80.0,
                                .from_s = resumes ? track.at_s : 0.0});
  }
  track.gain = engine::move_toward(track.gain, wanted ? 1.0 : 0.0, dt / _bank.settings.music_xfade_s);
  _mixer.set_level(track.voice, 20.0 * std::log10(std::max(track.gain, 1e-5)) + track.db);
  if (wanted || track.gain > 0.0) return;
  track.at_s = _mixer.position(track.voice);
  track.silent_since = _now;
  _mixer.stop(std::exchange(track.voice, 0));
}

// Whether it is there. A track takes a moment to read, and no frame waits for it.
bool MusicPlayer::load(Track& track) {
  if (track.sound || track.absent) return track.sound != nullptr;
  if (!track.loading.valid()) {
    track.loading =
        std::async(std::launch::async, [this, &file = track.def->file] { return read_sound(_files, file, true); });
  }
  if (track.loading.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return false;
  track.sound = track.loading.get();
  track.absent = !track.sound;
  return !track.absent;
}

void MusicPlayer::run_duck(double dt) {
  const double to = _now < _duck_ends ? _duck_to : 0.0;
  const double speed = to < _duck_db ? DUCK_DB_PER_S : DUCK_RECOVERY_DB / _bank.settings.music_duck_release_s;
  _duck_db = engine::move_toward(_duck_db, to, speed * dt);
}

}  // namespace kav
