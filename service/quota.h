// So much from one network in a while, and no more: strangers can't try codes or passwords for long, or fill the
// database.
#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

#include "engine/clock.h"

namespace kav::service {

class Quota {
 public:
  Quota(const engine::Clock& clock, int most, std::int64_t seconds) : _clock(clock), _most(most), _ms(seconds * 1000) {}

  bool is_used_up(const std::string& network) {
    std::erase_if(_used, [&](const Use& use) { return _clock.millis() - use.ms >= _ms; });
    return std::ranges::count(_used, network, &Use::network) >= _most;
  }
  void use(const std::string& network) { _used.push_back({network, _clock.millis()}); }

 private:
  struct Use {
    std::string network;
    std::int64_t ms;
  };
  const engine::Clock& _clock;
  const int _most;
  const std::int64_t _ms;
  std::vector<Use> _used;
};

}  // namespace kav::service
