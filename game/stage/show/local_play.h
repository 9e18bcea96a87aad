// A match against bots on the player's own machine, up to its results.
#pragma once

#include "engine/sequence.h"
#include "game/match/local_match.h"
#include "game/stage/show/play.h"

namespace kav {

class LocalPlay : public Play {
 public:
  using Begin = std::function<void(LocalPlay&)>;

  // Loads a match, and does with it what `on_built` says. The options may ask for another seed and number of ships.
  // Without a seed, each match is another one.
  LocalPlay(const Stage& stage, Mode mode, Begin on_built, std::optional<std::uint64_t> seed = {});

  ShownMatch* shown() override { return _shown.get(); }
  LocalMatch& match() { return *_match; }  // once it is built

  Mode mode() const override { return _mode; }
  Progress progress() const override { return _progress; }
  void begin() override;
  MatchResults results() override;
  void play_again() override;
  bool is_done() override { return _match && _match->is_done(_stage.options.ff); }
  void run(double dt) override;

  void count_down();
  void show_results(bool victory);

 protected:
  const Stage& stage() const { return _stage; }
  virtual void on_built() {}    // a match, with its pictures
  virtual void on_cleared() {}  // before both go
  virtual void see_end();

 private:
  void load(std::uint64_t seed);
  void build(const MatchSetup& setup);
  std::uint64_t any_seed() const;

  const Stage _stage;
  const Mode _mode;
  const Begin _on_built;
  engine::Sequence _loading;
  Progress _progress;
  std::unique_ptr<LocalMatch> _match;
  std::unique_ptr<ShownMatch> _shown;
  struct {
    double in = engine::INF;  // seconds
    bool victory = false;
  } _ending;
};

}  // namespace kav
