// Which launches of his party a captain has followed or turned his back on, so that he isn't called there again. It
// outlives the program.
#pragma once

#include "game/account/account_file.h"

namespace kav {

class SeenLaunches {
 public:
  explicit SeenLaunches(AccountFile& file) : _file(file) {}

  void follow(const std::string& code) { _followed = code; }  // he is on his way there
  void leave(const std::string& code);
  void back_at_title() { leave(std::exchange(_followed, "")); }
  bool knows(const std::string& code) const;

 private:
  AccountFile& _file;
  std::string _followed;  // "": none. After a crash he is called there again
};

}  // namespace kav
