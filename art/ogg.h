// Writes sound as Ogg Vorbis, for the programs that make it.
#pragma once

#include <sndfile.h>

#include <algorithm>
#include <filesystem>
#include <span>

namespace art {

// `quality` from 0 to 1.
inline bool write_ogg(const std::filesystem::path& path, std::span<const float> samples, int channels, double quality) {
  SF_INFO info{};
  info.samplerate = 48000;
  info.channels = channels;
  info.format = SF_FORMAT_OGG | SF_FORMAT_VORBIS;
  SNDFILE* file = sf_open(path.c_str(), SFM_WRITE, &info);
  if (!file) return false;
  sf_command(file, SFC_SET_VBR_ENCODING_QUALITY, &quality, sizeof quality);
  constexpr std::size_t PIECE = 4096;  // the encoder's stack doesn't bear more at once
  for (std::size_t at = 0; at < samples.size(); at += PIECE) {
    sf_write_float(file, &samples[at], static_cast<sf_count_t>(std::min(PIECE, samples.size() - at)));
  }
  return sf_close(file) == 0;
}

}  // namespace art
