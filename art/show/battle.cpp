// Records a battle as its player hears it, and prints how loud it is, ten seconds a line: all of it, and what music and
// everything else would be alone. The player's ship is a bot's; the same battle sounds the same each time.
//
//   battle FOLDER [SEED]

#include <thread>

#include "art/loudness.h"
#include "art/ogg.h"
#include "art/parallel.h"
#include "engine/log.h"
#include "engine/text.h"
#include "game/menus/show/menu_settings.h"
#include "game/stage/show/match_sounds.h"

namespace {

using namespace kav;

constexpr int LINE_S = 10, STEPS_PER_S = 30;
constexpr double ENDING_S = 5.0, RESULTS_S = 14.0;
constexpr std::size_t SAMPLES = 2 * engine::Mixer::RATE / STEPS_PER_S;

struct Recording {
  std::vector<float> stereo;
  art::Loudness loudness;
  std::vector<MusicState> music;  // of each line
  Audio::Counts counts;
};

// Where the chase camera is, more or less.
engine::CameraView behind(const Ship& ship) {
  const engine::Vec3 ahead = engine::on_sea(ship.heading());
  return {.pos = ship.position() - 45.0f * ahead + engine::Vec3(0.0f, 18.0f, 0.0f), .forward = ahead};
}

Recording record(const Models& models, std::uint64_t seed, double music, double effects) {
  const engine::Files files;
  engine::Mixer mixer;
  Audio audio(mixer, files, engine::Random(1));
  const MenuSettings usual;
  audio.set_volumes(usual.master, music * usual.music, effects * usual.sfx);
  Match match({.mode = Mode::QUICK, .seed = seed, .ships = 30}, models);
  MatchSounds sounds(audio, match);
  match.storm.start();
  match.sim.seats.set_controller(*match.sim.player(), Controller::BOT);

  Recording out;
  std::vector<float> piece(SAMPLES);
  double over_s = 0.0;  // since the player's battle was
  for (int step = 0; over_s < ENDING_S + RESULTS_S; ++step) {
    match.step();
    sounds.frame(4);
    const engine::CameraView ears = behind(*match.sim.view.focus_ship());
    const double storm = match.storm.storm_factor_at(engine::flat(ears.pos));
    const bool won = match.sim.referee.winner() == match.sim.player();
    if (won || !match.sim.player()->afloat()) over_s += STEP;
    audio.ambience(storm);
    audio.music(over_s < ENDING_S ? music_of(match, storm) : won ? MusicState::VICTORY : MusicState::DEFEAT);
    audio.frame(STEP, &ears);
    while (audio.music_player().is_loading()) {  // here it would be late: this runs much faster than time does
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
      audio.frame(0.0, &ears);
    }
    mixer.mix(piece);
    out.stereo.insert(out.stereo.end(), piece.begin(), piece.end());
    out.loudness.hear(piece);
    if (step % (LINE_S * STEPS_PER_S) == 0) out.music.push_back(audio.music_player().state());
  }
  out.counts = audio.counts();
  return out;
}

}  // namespace

int main(int argc, char** argv) {
  if (argc < 2) return engine::log_error("battle FOLDER [SEED]"), 1;
  const Models models = Models::load(engine::Files()).value();
  const auto seed = static_cast<std::uint64_t>(argc > 2 ? engine::forgiving_whole(argv[2]) : 7);
  std::array<Recording, 3> heard;  // all, music, effects
  art::in_parallel(3, [&](int i) {
    heard[static_cast<std::size_t>(i)] = record(models, seed, i == 2 ? 0.0 : 1.0, i == 1 ? 0.0 : 1.0);
  });
  const auto& [all, music, effects] = heard;

  fmt::print("{:>6} {:<8} {:>6} {:>6} {:>8}   LUFS\n", "s", "state", "all", "music", "effects");
  for (std::size_t i = 0; i < all.music.size(); ++i) {
    const double from = static_cast<double>(LINE_S) * static_cast<double>(i), to = from + LINE_S;
    fmt::print("{:6.0f} {:<8} {:6.1f} {:6.1f} {:8.1f}\n", from, word(all.music[i]), all.loudness.lufs(from, to),
               music.loudness.lufs(from, to), effects.loudness.lufs(from, to));
  }
  fmt::print("{:>15} {:6.1f} {:6.1f} {:8.1f}\n", "whole", all.loudness.lufs(), music.loudness.lufs(),
             effects.loudness.lufs());
  fmt::print("{:>15} {:6.1f} {:6.1f} {:8.1f}   dB\n", "peak", all.loudness.peak_db(), music.loudness.peak_db(),
             effects.loudness.peak_db());
  const Audio::Counts& counts = all.counts;
  fmt::print("{} sounds played, {} too far away, {} waited, {} too many, {} cut short, {} without a voice\n",
             counts.played, counts.culled, counts.queued, counts.throttled, counts.stolen, counts.dropped);
  std::filesystem::create_directories(argv[1]);
  const auto path = std::filesystem::path(argv[1]) / "battle.ogg";
  if (!art::write_ogg(path, all.stereo, 2, 0.4)) return engine::log_error("{} can't be written", path.string()), 1;
}
