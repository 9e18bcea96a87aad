#include "engine/platform.h"

#include <algorithm>

namespace engine {

bool Platform::open_page(const std::string& address) {
  // The system may hand it on to a shell script.
  const auto plain = [](char c) { return c > ' ' && c < '\x7F' && c != '"' && c != '\'' && c != '`' && c != '\\'; };
  return address.starts_with("https://") && std::ranges::all_of(address, plain) && open_browser(address);
}

}  // namespace engine
