#include "engine/secrets.h"

#include <fmt/format.h>
#include <openssl/rand.h>

#include <array>
#include <cstdlib>

namespace engine {

std::string new_token() {
  std::array<unsigned char, 16> bytes;
  if (RAND_bytes(bytes.data(), bytes.size()) != 1) std::abort();  // nothing is safe without it
  return fmt::format("{:02x}", fmt::join(bytes, ""));
}

}  // namespace engine
