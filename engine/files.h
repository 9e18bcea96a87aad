// The game's packaged data, read-only, by paths below its root such as "kav/models/models.json".
//
// The root is KAV_DATA when set, else the folder above which the program finds "kav/": beside itself or a
// few folders up. A path that would leave the root is absent.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <tl/expected.hpp>
#include <vector>

#include "engine/value.h"

namespace engine {

class Files {
 public:
  Files();  // finds the root
  explicit Files(std::string root);

  bool exists(std::string_view path) const;
  std::optional<std::string> read(std::string_view path) const;
  std::vector<std::string> list(std::string_view folder) const;  // names, sorted
  tl::expected<Value, std::string> read_json(std::string_view path) const;

 private:
  std::optional<std::string> resolve(std::string_view path) const;

  std::string _root;
};

}  // namespace engine
