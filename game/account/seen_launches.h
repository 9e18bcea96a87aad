// Which launches of his party a captain has already followed or turned his back on, so that no later news calls him to
// them again. It outlives the program for as long as a launch can be joined.
#pragma once

#include <set>

#include "engine/clock.h"
#include "game/account/account_file.h"

namespace kav {

class SeenLaunches {
 public:
  SeenLaunches(AccountFile& file, const engine::Clock& clock) : _file(file), _clock(clock) {}

  void follow(const std::string& code);  // he is on his way into it
  void see(const std::string& code) { _seen.insert(code); }
  void give_up_seat();  // that was kept for him in a match
  void back_at_title();

  // Whether he is to be called to a launch that is this old. From then on he has been.
  bool calls(const std::string& code, double age_s);

 private:
  struct Left {
    std::string code;
    double at = 0.0;  // unix seconds
  };
  friend constexpr void fields(auto& io, Either<Left> auto& left) {
    io("go", left.code);
    io("at", left.at);
  }

  void leave(const std::string& code);
  std::vector<Left> left() const;  // the last one last

  AccountFile& _file;
  const engine::Clock& _clock;
  std::set<std::string> _seen;  // in this run
  std::string _followed;
  double _followed_at = 0.0;
  double _seat_given_up_at = 0.0, _seat_left_at = 0.0;  // 0: not at all
};

}  // namespace kav
