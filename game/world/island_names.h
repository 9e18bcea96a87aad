// Names for the islands of one map, none given twice.
#pragma once

#include <set>
#include <string>

#include "engine/random.h"

namespace kav {

class IslandNames {
 public:
  std::string next(bool large, engine::Random& rng);

 private:
  std::set<std::string> _used;
};

}  // namespace kav
