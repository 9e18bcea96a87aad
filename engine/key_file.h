// The player's small files: sections of keys with values, one to a line.
//
//   [settings]
//   master=0.9
//   quality_mode="auto"
//
// A value is text in quotes, a number, true or false. Keys that a reader doesn't know stay in the file.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <tl/expected.hpp>

#include "engine/user_file.h"
#include "engine/value.h"

namespace engine {

class KeyFile {
 public:
  // Empty when there is none, and without a path. The log tells when there is one that can't be read, or that isn't
  // such a file: this is set aside under another name first.
  static KeyFile load(const std::string& path);
  // Reads the file, changes it and writes it, and no other copy of the game can do so in between. False when that
  // didn't work, as with a file that can't be read: then it is as it was, and the log has the reason.
  static bool change(const std::string& path, const std::function<void(KeyFile&)>& how, Readers readers = Readers::ALL);
  static tl::expected<KeyFile, std::string> parse(std::string_view text);

  const Value& get(std::string_view section, std::string_view key) const { return _sections[section][key]; }
  const Value& section(std::string_view name) const { return _sections[name]; }  // a map, or none
  // What such a file can't hold, as a key with "=" in it, is left out, and the log tells.
  void set(std::string_view section, std::string_view key, Value value);
  void set(std::string_view section, const Value& keys);  // all of a map
  void remove(std::string_view section, std::string_view key);

  std::string text() const;

 private:
  void put(std::string_view section, std::string_view key, Value value);

  Value _sections;  // a map of maps
};

// Where a file of the player's lies: in the folder that his system keeps for this game, which is made if need be.
// Empty when he has no such folder.
std::string user_path(std::string_view file_name);

}  // namespace engine
