// A match against bots on the player's own machine, up to its results.
#pragma once

#include "engine/sequence.h"
#include "game/stage/show/play.h"

namespace kav {

class LocalPlay final : public Play {
 public:
  using Begin = std::function<void(LocalPlay&)>;

  // Loads a match, and does with it what `on_built` says. The options may ask for another seed and number of ships.
  LocalPlay(const Stage& stage, Mode mode, std::uint64_t seed, Begin on_built);

  PlayedMatch* match() override { return _match.get(); }
  MatchShow* show() override { return _show.get(); }
  void run(double dt) override;
  void show_match(double dt) override;

  Mode mode() const override { return _mode; }
  Progress progress() const override { return _progress; }
  void begin() override;
  MatchResults results() override;
  void count_down();
  void show_results(bool victory);

 private:
  void build(const MatchSetup& setup);
  void see_end();

  const Stage _stage;
  const Mode _mode;
  engine::Sequence _loading;
  Progress _progress;
  std::unique_ptr<PlayedMatch> _match;
  std::unique_ptr<MatchShow> _show;
  std::unique_ptr<MatchSounds> _sounds;
  struct {
    double in = engine::INF;  // seconds
    bool victory = false;
  } _ending;
};

}  // namespace kav
