// Records a battle as its player hears it, and prints how loud it is, ten seconds a line: all of it, and what music and
// everything else would be alone. The player's ship is a bot's; the same battle sounds the same each time. Before it
// stands how loud single sounds are, as they come and as a small loudspeaker plays them.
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
#include "game/world/show/storm_show.h"

namespace {

using namespace kav;

// STEPS_PER_S has to agree with STEP, the seconds each frame is given, or the samples mixed and
// the game's time drift apart. A line is 10 * 30 = 300 steps.
constexpr int LINE_S = 10, STEPS_PER_S = 30;
constexpr std::uint64_t USUAL_SEED = 52;  // its player is the last but one to go down
// Both count from the moment the player has won or sunk: 5 s more of the battle, then 14 s of the
// results.
constexpr double ENDING_S = 5.0, RESULTS_S = 14.0;
// What both channels need for one step, so one mix() fills exactly one step's worth of sound.
constexpr std::size_t SAMPLES = 2 * engine::Mixer::RATE / STEPS_PER_S;

// As it comes, and as a small loudspeaker plays it.
struct Ears {
  // Takes a copy, because the loudspeaker works on the piece in place. The order matters: `all`
  // must hear it before the speaker does, `small` after.
  void hear(std::vector<float> piece) {
    all.hear(piece);
    speaker.play(piece);
    small.hear(piece);
  }
  art::SmallSpeaker speaker;
  art::Loudness all, small;
};

struct Recording {
  std::vector<float> stereo;
  Ears ears;
  // As it was at the line's first step; a change within the ten seconds shows on the next line.
  std::vector<MusicState> music;  // of each line
  Audio::Counts counts;
};

// Where the chase camera is, more or less.
engine::CameraView behind(const Ship& ship) {
  // 45 m behind the ship and 18 m above it, looking level along its heading rather than down at
  // it.
  const engine::Vec3 ahead = engine::on_sea(ship.heading());
  return {.pos = ship.position() - 45.0f * ahead + engine::Vec3(0.0f, 18.0f, 0.0f), .forward = ahead};
}

struct Playback {
  // Factors on the usual volumes: 1 leaves a part as players get it by default, 0 silences it.
  explicit Playback(double music = 1.0, double effects = 1.0) {
    const MenuSettings usual;
    audio.set_volumes(usual.master, music * usual.music, effects * usual.sfx);
  }
  // Moves the sound on by one step and mixes it. The result is the one buffer that the next call
  // overwrites, so whoever wants to keep it must copy it.
  const std::vector<float>& hear(const engine::CameraView& view) {
    audio.frame(STEP, &view);
    while (audio.music_player().is_loading()) {  // here it would be late: this runs much faster than time does
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
      // No time passes in these frames and nothing is mixed, so the wait leaves no gap in the
      // recording.
      audio.frame(0.0, &view);
    }
    mixer.mix(piece);
    return piece;
  }

  // The order of these members matters: `audio` is built from `mixer` and `files`, which must
  // exist before it.
  const engine::Files files;
  engine::Mixer mixer;
  Audio audio{mixer, files, engine::Random(1)};
  std::vector<float> piece = std::vector<float>(SAMPLES);
};

// What sounds once is as loud as its loudest moment, on average over its variants; what lasts, as it is all the time.
void print_single(std::string_view what, bool lasts, const std::function<void(Audio&)>& ask) {
  // Six windows of 13 s, 78 s in all. A single sound starts at steps 0, 390, 780 and so on, thus
  // one in each window.
  constexpr int TIMES = 6, APART_S = 13;
  Playback playback;
  Ears ears;
  for (int step = 0; step < TIMES * APART_S * STEPS_PER_S; ++step) {
    // A lasting sound is asked for anew at every step, as the game's own loop does with ambience
    // and music.
    if (lasts || step % (APART_S * STEPS_PER_S) == 0) ask(playback.audio);
    ears.hear(playback.hear({}));
  }
  const auto loudest = [&](const art::Loudness& loudness) {
    // Measures from 13 s on, so that the beginning doesn't count.
    if (lasts) return loudness.lufs(APART_S);
    // The mean is taken of the six LUFS figures themselves, not of their energies.
    double sum = 0.0;
    for (int time = 0; time < TIMES; ++time) sum += loudness.loudest_lufs(time * APART_S, (time + 1) * APART_S);
    return sum / TIMES;
  };
  fmt::print("{:<24} {:6.1f} {:6.1f}\n", what, loudest(ears.all), loudest(ears.small));
}

void print_singles(const Models& models) {
  fmt::print("{:<24} {:>6} {:>6}   LUFS\n", "", "all", "small");
  const auto once = [](std::string_view name, float away) {
    print_single(fmt::format("{} {:.0f} m", name, away), false,
                 [&](Audio& audio) { audio.play(name, engine::Vec3(0.0f, 0.0f, -away)); });
  };
  for (const float away : {20.0f, 45.0f, 100.0f, 200.0f, 310.0f, 330.0f, 450.0f}) once("cannon_fire", away);
  // Only lends its player as the target: it takes one step and then stands still while hits are
  // emitted by hand.
  Match match({.mode = Mode::QUICK, .seed = 1, .ships = 2}, models);
  match.step();
  print_single("being hit, 45 m", false, [&](Audio& audio) {
    const FlowState flow;
    // Made anew for each hit, since the Audio it plays through belongs to print_single and doesn't
    // exist before.
    const MatchSounds sounds(audio, match, flow);
    match.events.ship_hit.emit({.target = *match.sim.player(), .pos = {0.0f, 0.0f, -45.0f}, .damage = 20, .hull = 20});
  });
  once("hull_hit", 150.0f);
  for (const float away : {100.0f, 600.0f}) once("thunder", away);
  once("pickup_rare", 45.0f);
  print_single("line reeled in, 45 m", true,
               [](Audio& audio) { audio.keep("reel", "rope_reel", engine::Vec3(0.0f, 0.0f, -45.0f)); });
  // The number is the storm factor, which record() takes from the camera's place: 0 here, 1 for
  // the next line.
  print_single("sea", true, [](Audio& audio) { audio.ambience(0.0); });
  print_single("sea and wind in storms", true, [](Audio& audio) { audio.ambience(1.0); });
  for (const MusicState state : {MusicState::TITLE, MusicState::CALM, MusicState::COMBAT, MusicState::STORM})
    print_single(fmt::format("music: {}", word(state)), true, [=](Audio& audio) { audio.music(state); });
  fmt::print("\n");
}

// Plays one whole battle without a picture. Match, scene and sound are all local and seeded alike,
// so calls can run side by side, and with the same seed their lines can be compared.
Recording record(const Models& models, std::uint64_t seed, double music, double effects) {
  Playback playback(music, effects);
  Audio& audio = playback.audio;
  Match match({.mode = Mode::QUICK, .seed = seed, .ships = 30}, models);
  FlowState flow;
  flow.set(Flow::PLAYING);
  MatchSounds sounds(audio, match, flow);
  match.storm.start();
  match.sim.seats.set_controller(*match.sim.player(), Controller::BOT);
  engine::Scene scene;
  Env env(scene, AirTextures());
  StormShow storm_show(scene, match.storm, AirTextures(), env, engine::Random(1));
  // Lightning comes from the show, not from the match, so its thunder would be missing without
  // this.
  storm_show.lightning.connect<&MatchSounds::on_lightning>(sounds);

  Recording out;
  double over_s = 0.0;  // since the player's battle was
  // Ends only through over_s, which stands at 0 until the player has won or sunk, so a battle may
  // take as long as it likes.
  for (int step = 0; over_s < ENDING_S + RESULTS_S; ++step) {
    match.step();
    sounds.frame(4);
    // The camera is set before the storm and the sound are worked out, as both go by where it is
    // in this step.
    scene.camera = behind(*match.sim.view.focus_ship());
    storm_show.frame(STEP);
    const double storm = match.storm.storm_factor_at(engine::flat(scene.camera.pos));
    env.frame(STEP, storm, std::nullopt);
    const bool won = match.sim.referee.winner() == match.sim.player();
    if (won || !match.sim.player()->afloat()) over_s += STEP;
    // Happens once: after the change the flow is no longer in a match.
    if (over_s >= ENDING_S && flow.in_match()) flow.set(Flow::RESULTS);
    audio.ambience(storm);
    audio.music(music_of(flow.now(), &match, storm));
    const std::vector<float>& piece = playback.hear(scene.camera);
    out.stereo.insert(out.stereo.end(), piece.begin(), piece.end());
    out.ears.hear(piece);
    // Steps 0, 300, 600 and so on: a battle of 725 steps gets three lines, the last of them short.
    if (step % (LINE_S * STEPS_PER_S) == 0) out.music.push_back(audio.music_player().state());
  }
  out.counts = audio.counts();
  return out;
}

}  // namespace

int main(int argc, char** argv) {
  if (argc < 2) return engine::log_error("battle FOLDER [SEED]"), 1;
  const Models models = Models::load(engine::Files()).value();
  const auto seed = argc > 2 ? static_cast<std::uint64_t>(engine::forgiving_whole(argv[2])) : USUAL_SEED;
  print_singles(models);
  std::array<Recording, 3> heard;  // all, music, effects
  art::in_parallel(3, [&](int i) {
    // 0 is everything, 1 has its effects silenced and so is music alone, 2 has its music silenced.
    // Each run writes only its own element, so no lock is needed.
    heard[static_cast<std::size_t>(i)] = record(models, seed, i == 2 ? 0.0 : 1.0, i == 1 ? 0.0 : 1.0);
  });
  const auto& [all, music, effects] = heard;

  fmt::print("{:>6} {:<8} {:>6} {:>6} {:>8}   on a small loudspeaker   LUFS\n", "s", "state", "all", "music",
             "effects");
  // `of` picks the figure to print, which is taken from all three recordings, first as they come
  // and then through the loudspeaker.
  const auto print_line = [&](const auto& of) {
    for (const Recording& one : heard) fmt::print(" {:7.1f}", of(one.ears.all));
    fmt::print("  ");
    for (const Recording& one : heard) fmt::print(" {:7.1f}", of(one.ears.small));
    fmt::print("\n");
  };
  for (std::size_t i = 0; i < all.music.size(); ++i) {
    const double from = static_cast<double>(LINE_S) * static_cast<double>(i), to = from + LINE_S;
    fmt::print("{:6.0f} {:<8}", from, word(all.music[i]));
    print_line([=](const art::Loudness& loudness) { return loudness.lufs(from, to); });
  }
  fmt::print("{:>15}", "whole");
  print_line([](const art::Loudness& loudness) { return loudness.lufs(); });
  fmt::print("{:>15}", "peak");
  print_line([](const art::Loudness& loudness) { return loudness.peak_db(); });
  const Audio::Counts& counts = all.counts;
  fmt::print("{} sounds played, {} too far away, {} waited, {} too many, {} cut short, {} without a voice\n",
             counts.played, counts.culled, counts.queued, counts.throttled, counts.stolen, counts.dropped);
  std::filesystem::create_directories(argv[1]);
  const auto path = std::filesystem::path(argv[1]) / "battle.ogg";
  if (!art::write_ogg(path, all.stereo, 2, 0.4)) return engine::log_error("{} can't be written", path.string()), 1;
}
