#include <sndfile.h>

#include <cstring>

#include "engine/files.h"
#include "engine/log.h"
#include "engine/show/mixer.h"

namespace engine {
namespace {

constexpr sf_count_t MOST_FRAMES = 48000 * 600;

// libsndfile reads through these as from a file.
struct Bytes {
  std::string_view all;
  sf_count_t at = 0;
};
sf_count_t length(void* data) { return static_cast<sf_count_t>(static_cast<Bytes*>(data)->all.size()); }
sf_count_t seek(sf_count_t offset, int whence, void* data) {
  Bytes& bytes = *static_cast<Bytes*>(data);
  const sf_count_t from = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? bytes.at : length(data);
  return bytes.at = clamp<sf_count_t>(from + offset, 0, length(data));
}
sf_count_t read(void* to, sf_count_t count, void* data) {
  Bytes& bytes = *static_cast<Bytes*>(data);
  count = clamp<sf_count_t>(count, 0, length(data) - bytes.at);
  std::memcpy(to, bytes.all.data() + bytes.at, static_cast<std::size_t>(count));
  bytes.at += count;
  return count;
}
sf_count_t write(const void*, sf_count_t, void*) { return 0; }
sf_count_t tell(void* data) { return static_cast<Bytes*>(data)->at; }

// Its last hundredth of a second fades into the first, and is gone.
void close(Sound& sound) {
  const auto overlap = static_cast<std::size_t>(sound.rate / 100 * sound.channels);
  if (sound.samples.size() <= 2 * overlap) return;
  const std::size_t length = sound.samples.size() - overlap;
  for (std::size_t i = 0; i < overlap; ++i) {
    const double share = static_cast<double>(i) / static_cast<double>(overlap);
    sound.samples[i] = static_cast<std::int16_t>(lerp(sound.samples[length + i], sound.samples[i], share));
  }
  sound.samples.resize(length);
}

}  // namespace

std::optional<Sound> decode_sound(std::string_view bytes) {
  SF_VIRTUAL_IO io{length, seek, read, write, tell};
  Bytes source{bytes};
  SF_INFO info{};
  const std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> file(sf_open_virtual(&io, SFM_READ, &info, &source), sf_close);
  if (!file || info.channels < 1 || info.channels > 2 || info.samplerate < 8000 || info.frames > MOST_FRAMES) return {};
  Sound sound{.channels = info.channels, .rate = info.samplerate};
  sound.samples.resize(static_cast<std::size_t>(info.frames * info.channels));
  const sf_count_t frames = sf_readf_short(file.get(), sound.samples.data(), info.frames);
  sound.samples.resize(static_cast<std::size_t>(std::max<sf_count_t>(frames, 0) * info.channels));
  return sound;
}

SoundRef read_sound(const Files& files, std::string_view path, bool loop) {
  const auto bytes = files.read(path);
  auto sound = bytes ? decode_sound(*bytes) : std::nullopt;
  if (sound && loop) close(*sound);
  if (sound) return std::make_shared<Sound>(std::move(*sound));
  log_error("There is no sound {}", path);
  return nullptr;
}

}  // namespace engine
