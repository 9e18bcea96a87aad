#include "engine/show/mixer.h"

#include <algorithm>

namespace engine {
namespace {

constexpr double SOUND_MPS = 340.0;   // through the air
constexpr double RECOVERY = 0.99975;  // of the limiter, each frame: some 80 ms
constexpr double SILENT = 1e-4;       // −80 dB

// How much of a sound is left so many units away.
double kept(double units, Attenuation attenuation) {
  switch (attenuation) {
    case Attenuation::INVERSE:
      return 1.0 / units;
    case Attenuation::INVERSE_SQUARE:
      return 1.0 / (units * units);
    case Attenuation::LOG:
      return std::exp2(1.0 - units);
    case Attenuation::NONE:
      break;
  }
  return 1.0;
}

}  // namespace

double factor(double db) { return db <= -80.0 ? 0.0 : std::pow(10.0, db / 20.0); }

Mixer::Voice Mixer::start(const Start& start) {
  if (!start.sound || start.sound->frames() < 2) return 0;
  const std::lock_guard lock(_mutex);
  for (std::size_t i = 0; i < VOICES; ++i) {
    State& voice = _voices[i];
    if (voice.busy) continue;
    voice = {.start = start, .turn = (voice.turn + 1) & 0xffffff, .busy = true};
    const auto frames = static_cast<double>(start.sound->frames());
    voice.at = clamp(start.from_s * start.sound->rate, 0.0, frames - 2.0);
    if (start.pos) {
      const double way = glm::distance(*start.pos, _listener) - start.spread.late_from;
      voice.late = std::max(0.0, way) / SOUND_MPS * RATE;
    }
    return (voice.turn << 8) | static_cast<std::uint32_t>(i + 1);
  }
  return 0;
}

Mixer::State* Mixer::find(Voice voice) {
  const std::uint32_t index = (voice & 0xff) - 1;
  if (voice == 0 || index >= VOICES) return nullptr;
  State& state = _voices[index];
  return state.busy && !state.ending && state.turn == voice >> 8 ? &state : nullptr;
}

void Mixer::stop(Voice voice) {
  const std::lock_guard lock(_mutex);
  if (State* state = find(voice)) state->ending = true;
}

bool Mixer::playing(Voice voice) const {
  const std::lock_guard lock(_mutex);
  return find(voice) != nullptr;
}

double Mixer::position(Voice voice) const {
  const std::lock_guard lock(_mutex);
  const State* const state = find(voice);
  return state ? state->at / state->start.sound->rate : 0.0;
}

void Mixer::set_level(Voice voice, double db) {
  const std::lock_guard lock(_mutex);
  if (State* state = find(voice)) state->start.db = db;
}

void Mixer::set_pitch(Voice voice, double pitch) {
  const std::lock_guard lock(_mutex);
  if (State* state = find(voice)) state->start.pitch = pitch;
}

void Mixer::move(Voice voice, const Vec3& pos) {
  const std::lock_guard lock(_mutex);
  if (State* state = find(voice); state && state->start.pos) state->start.pos = pos;
}

void Mixer::set_listener(const Vec3& pos, const Vec3& right) {
  const std::lock_guard lock(_mutex);
  _listener = pos;
  _right = right;
}

void Mixer::set_bus(Bus bus, double db) {
  const std::lock_guard lock(_mutex);
  _buses[static_cast<std::size_t>(bus)] = factor(db);
}

void Mixer::set_master(double db) {
  const std::lock_guard lock(_mutex);
  _master = factor(db);
}

void Mixer::set_effects_ceiling(double db) {
  const std::lock_guard lock(_mutex);
  _effects_ceiling = factor(db);
}

// --- mixing ------------------------------------------------------------------------------------------------------

Mixer::Heard Mixer::heard(const State& voice) const {
  if (voice.ending) return {0.0, 0.0, voice.dull};
  const Start& start = voice.start;
  const double level = _master * _buses[static_cast<std::size_t>(start.bus)] * factor(start.db);
  if (!start.pos) return {level, level, 0.0};
  const Spread& spread = start.spread;
  const Vec3 way = *start.pos - _listener;
  const double away = glm::length(way), far = away / spread.max_distance;
  if (far >= 1.0) return {0.0, 0.0, voice.dull};
  const double fading = 1.0 - smoothstep(0.8, 1.0, far);
  const double share = kept(std::max(away, 1.0) / spread.unit_size, spread.attenuation);
  const double loud = level * std::min(share, factor(spread.max_db)) * fading;
  const double side = away > 1.0 ? spread.panning * glm::dot(way, _right) / away : 0.0;
  return {loud * std::sqrt(0.5 * (1.0 - side)) * std::sqrt(2.0), loud * std::sqrt(0.5 * (1.0 + side)) * std::sqrt(2.0),
          1.0 - factor(spread.filter_db * far)};
}

void Mixer::mix(std::span<float> stereo) {
  std::ranges::fill(stereo, 0.0f);
  const std::lock_guard lock(_mutex);
  for (State& voice : _voices) {
    if (voice.busy && voice.start.bus == Bus::SFX) add(voice, stereo);
  }
  limit(stereo, _effects_ceiling, _peak_of_effects);
  for (State& voice : _voices) {
    if (voice.busy && voice.start.bus != Bus::SFX) add(voice, stereo);
  }
  limit(stereo, CEILING, _peak);
}

// What has changed since the last call comes in over the length of this one, so that nothing clicks.
void Mixer::add(State& voice, std::span<float> stereo) {
  if (voice.late > 0.0 && !voice.ending) {
    voice.late -= static_cast<double>(stereo.size() / 2);
    return;
  }
  const Heard to = heard(voice);
  if (!std::exchange(voice.begun, true))
    std::tie(voice.left, voice.right, voice.dull) = std::tie(to.left, to.right, to.dull);
  const Sound& sound = *voice.start.sound;
  const auto frames = sound.frames();
  const auto count = static_cast<double>(stereo.size() / 2);
  const double step = std::max(0.01, voice.start.pitch) * sound.rate / RATE;
  const std::size_t second = sound.channels == 2 ? 1 : 0;
  const auto last = static_cast<double>(voice.start.loop ? frames : frames - 1);  // a loop leads back to its beginning
  const double smoothing = 1.0 - std::exp(-TAU * voice.start.spread.filter_hz * 0.25 / RATE);
  const bool silent = std::max({voice.left, voice.right, to.left, to.right}) < SILENT;

  for (std::size_t i = 0; i < stereo.size(); i += 2) {
    if (voice.at >= last) {
      if (!voice.start.loop) {
        voice.busy = false;
        break;
      }
      voice.at = std::fmod(voice.at, last);  // a step may be longer than a short loop
    }
    const auto at = static_cast<std::size_t>(voice.at), next = at + 1 < frames ? at + 1 : 0;
    if (!silent) {
      const double share = static_cast<double>(i / 2) / count, between = voice.at - static_cast<double>(at);
      const auto sample = [&](std::size_t channel) {
        const auto width = static_cast<std::size_t>(sound.channels);
        const double a = sound.samples[at * width + channel], b = sound.samples[next * width + channel];
        return lerp(a, b, between) / 32768.0;
      };
      std::array<double, 2> ears{sample(0), sample(second)};
      const double dull = lerp(voice.dull, to.dull, share);
      for (std::size_t ear = 0; ear < 2; ++ear) {
        voice.low[ear] += smoothing * (ears[ear] - voice.low[ear]);
        ears[ear] = lerp(ears[ear], voice.low[ear], dull);
      }
      stereo[i] += static_cast<float>(ears[0] * lerp(voice.left, to.left, share));
      stereo[i + 1] += static_cast<float>(ears[1] * lerp(voice.right, to.right, share));
    }
    voice.at += step;
  }
  std::tie(voice.left, voice.right, voice.dull) = std::tie(to.left, to.right, to.dull);
  if (voice.ending) voice.busy = false;
  if (!voice.busy) voice.start.sound.reset();
}

// A broadside of many guns would be more than a loudspeaker can do.
void Mixer::limit(std::span<float> stereo, double ceiling, double& peak) {
  for (std::size_t i = 0; i + 1 < stereo.size(); i += 2) {
    const double loud = std::max(std::abs(stereo[i]), std::abs(stereo[i + 1]));
    peak = std::max(loud, peak * RECOVERY);
    if (peak <= ceiling) continue;
    const auto less = static_cast<float>(ceiling / peak);
    stereo[i] *= less;
    stereo[i + 1] *= less;
  }
}

}  // namespace engine
