// Plays the scores of art/scores/ with FluidSynth's instruments and writes them as Ogg Vorbis, all equally loud. How
// loud each is in the game stands in kav/audio/bank.json.
//
//   music SCORES SOUND_FONT FOLDER [NAME...]

#include <cstdlib>
#include <fstream>
#include <sstream>

#include "art/loudness.h"
#include "art/ogg.h"
#include "art/parallel.h"
#include "art/show/music/player.h"
#include "engine/log.h"
#include "engine/maths.h"

namespace {

namespace fs = std::filesystem;

constexpr std::size_t RATE = art::Loudness::RATE;
constexpr double LOUD_LUFS = -18.0, MOST_PEAK_DB = -2.0;  // what is encoded peaks a little higher
constexpr double SEAM_S = 0.05, FADE_S = 0.5;

using Stereo = std::vector<float>;

std::string read(const fs::path& path) {
  std::ostringstream text;
  text << std::ifstream(path, std::ios::binary).rdbuf();
  return text.str();
}

std::size_t samples(double seconds) { return 2 * static_cast<std::size_t>(seconds * RATE); }

// Twice over, so that the second time begins with what still sounds of the first.
std::optional<Stereo> perform(const art::Score& score, const fs::path& font, const fs::path& folder) {
  const fs::path notes = folder / (score.name + ".mid"), sound = folder / (score.name + ".raw");
  const std::string midi = art::play(score, score.loops ? 2 : 1, score.loops ? 2.0 * SEAM_S : 0.0);
  std::ofstream(notes, std::ios::binary) << midi;
  // Its threads that load a sound font wait for each other without ever resting, which takes minutes on a busy machine.
  const std::string command = fmt::format(
      "OMP_NUM_THREADS=1 fluidsynth -q -n -i -r {} -T raw -O float -g 0.35 -o synth.polyphony=512 "
      "-o synth.dynamic-sample-loading=1 -o synth.chorus.active=0 "
      "-o synth.reverb.room-size=0.78 -o synth.reverb.damp=0.35 -o synth.reverb.width=0.9 -o synth.reverb.level=0.7 "
      "-F '{}' '{}' '{}' </dev/null >'{}.log' 2>&1",
      RATE, sound.string(), font.string(), notes.string(), notes.string());
  if (std::system(command.c_str()) != 0) return {};
  const std::string played = read(sound);
  Stereo all(played.size() / sizeof(float));
  std::memcpy(all.data(), played.data(), all.size() * sizeof(float));
  fs::remove(sound);
  const std::size_t length = samples(score.seconds()), seam = samples(SEAM_S);
  all.resize(score.loops ? 2 * length + seam : length);
  if (!score.loops) return all;
  Stereo loop(all.begin() + static_cast<std::ptrdiff_t>(length), all.begin() + static_cast<std::ptrdiff_t>(2 * length));
  for (std::size_t i = 0; i < seam; ++i) {  // the third time runs over into the second
    loop[i] = std::lerp(all[2 * length + i], loop[i], static_cast<float>(i) / static_cast<float>(seam));
  }
  return loop;
}

void level(Stereo& sound, bool loops) {
  art::Loudness loudness;
  loudness.hear(sound);
  const double gain_db = std::min(LOUD_LUFS - loudness.lufs(), MOST_PEAK_DB - loudness.peak_db());
  const auto gain = static_cast<float>(std::pow(10.0, gain_db / 20.0));
  for (float& sample : sound) sample *= gain;
  const std::size_t fade = samples(FADE_S);
  for (std::size_t i = 0; !loops && i < fade; ++i)
    sound[sound.size() - 1 - i] *= static_cast<float>(i) / static_cast<float>(fade);
}

}  // namespace

int main(int argc, char** argv) {
  if (argc < 4) return engine::log_error("music SCORES SOUND_FONT FOLDER [NAME...]"), 1;
  const fs::path scores = argv[1], folder = argv[3], notes = fs::temp_directory_path() / "kavenmoor_music";
  const art::Orchestra orchestra = art::read_orchestra(read(scores / "orchestra"));
  std::vector<std::string> names(argv + 4, argv + argc);
  for (const auto& file : fs::directory_iterator(scores)) {
    if (argc == 4 && file.path().extension() == ".score") names.push_back(file.path().stem());
  }
  fs::create_directories(notes);
  std::atomic<bool> failed = false;
  art::in_parallel(static_cast<int>(names.size()), [&](int i) {
    const std::string& name = names[static_cast<std::size_t>(i)];
    const art::Score score = art::read_score(name, read(scores / (name + ".score")), orchestra);
    art::check_melodies(score);
    auto sound = perform(score, argv[2], notes);
    if (sound) level(*sound, score.loops);
    if (!sound || !art::write_ogg(folder / fmt::format("music_{}.ogg", name), *sound, 2, 0.2)) {
      failed = true;
      return engine::log_error("{} can't be played", name);
    }
    engine::log("{}: {} bars, {:.1f} s", name, score.bars(), score.seconds());
  });
  return failed ? 1 : 0;
}
