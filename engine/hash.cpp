/*
 * Computes SHA-1, SHA-256 and HMAC-SHA-256 with OpenSSL, which writes into a buffer with room for
 * its longest digest and reports the length used.
 */
#include "engine/hash.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>

#include <array>

namespace engine {
namespace {

using Room = std::array<unsigned char, EVP_MAX_MD_SIZE>;

// Keeps only the bytes written, 20 for SHA-1 and 32 for SHA-256; the rest of the buffer is
// uninitialised.
std::string text_of(const Room& digest, unsigned size) { return {digest.begin(), digest.begin() + size}; }

std::string digest(std::string_view bytes, const EVP_MD* kind) {
  Room room;
  unsigned size = 0;
  EVP_Digest(bytes.data(), bytes.size(), room.data(), &size, kind, nullptr);
  return text_of(room, size);
}

}  // namespace

std::string sha1(std::string_view bytes) { return digest(bytes, EVP_sha1()); }
std::string sha256(std::string_view bytes) { return digest(bytes, EVP_sha256()); }

std::string hmac_sha256(std::string_view key, std::string_view bytes) {
  Room room;
  unsigned size = 0;
  HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()), reinterpret_cast<const unsigned char*>(bytes.data()),
       bytes.size(), room.data(), &size);
  return text_of(room, size);
}

}  // namespace engine
