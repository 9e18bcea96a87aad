// A match on file: all that reaches it from outside, so that it can be run again, step for step.
//
// The file has a line of JSON for each thing, in the order in which it came. "step" counts the match's own steps, and
// what a line tells comes before that one. The digests tell whether the second run is still like the first.
//
// With the match's secret, which the file needs, anybody could work out what is to come. So its owner alone can read
// it; once the match is over it may be given away.
#pragma once

#include <filesystem>
#include <fstream>

#include "engine/clock.h"
#include "game/net/build.h"
#include "game/net/input_packet.h"
#include "game/server/room.h"

namespace kav {

class InputLog {
 public:
  // A new file in the folder, named after the match's mode and seed. Says so when it can't be written.
  InputLog(const std::filesystem::path& folder, const Room& room, const Build& build, const engine::Clock& clock);
  ~InputLog();

  void before_step();  // before any captain's orders
  void after_step();
  void ship(const Ship& ship);  // when somebody else sails it now, or its captain's helm has changed
  void action(const Ship& ship, const wire::Action& action, bool done);  // false: it was refused

 private:
  struct Helm {
    Controller controller = Controller::BOT;
    bool caretaker = false, human = false;
    int throttle = 0;  // as the rudder and the cutting, only of a captain's ship
    double rudder = 0.0;
    bool cutting = false;

    bool operator==(const Helm&) const = default;
  };

  void write(std::string_view what, engine::Value::Map line);
  void write_digest();

  const Match& _match;
  const engine::Clock& _clock;
  std::vector<Helm> _helms;  // by ship, as last written
  bool _storm = false;
  const std::filesystem::path _path;
  std::ofstream _file;
  std::int64_t _flushed_ms = 0;
};

}  // namespace kav
