#include "engine/secrets.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <bit>
#include <cstdlib>
#include <cstring>

#include "engine/text.h"

namespace engine {

std::string random_bytes(std::size_t size) {
  std::string bytes(size, '\0');
  if (RAND_bytes(reinterpret_cast<unsigned char*>(bytes.data()), static_cast<int>(size)) != 1) std::abort();
  return bytes;  // nothing is safe without them
}

std::string random_letters(std::string_view of, std::size_t size) {
  std::string letters;
  for (const char byte : random_bytes(size)) letters += of[static_cast<std::uint8_t>(byte) % of.size()];
  return letters;
}

std::string new_token() { return to_hex(random_bytes(16)); }

Secret new_secret() {
  Secret secret;
  std::memcpy(secret.data(), random_bytes(sizeof(secret)).data(), sizeof(secret));
  return secret;
}

std::uint64_t keyed_hash(const Secret& secret, std::uint64_t number) {
  std::uint64_t a = secret[0] ^ 0x736F6D6570736575, b = secret[1] ^ 0x646F72616E646F6D;
  std::uint64_t c = secret[0] ^ 0x6C7967656E657261, d = secret[1] ^ 0x7465646279746573;
  const auto mix = [&](int rounds) {
    for (; rounds > 0; --rounds) {
      a += b, c += d;
      b = std::rotl(b, 13) ^ a, d = std::rotl(d, 16) ^ c;
      a = std::rotl(a, 32);
      c += b, a += d;
      b = std::rotl(b, 17) ^ c, d = std::rotl(d, 21) ^ a;
      c = std::rotl(c, 32);
    }
  };
  constexpr std::uint64_t END = std::uint64_t{sizeof(number)} << 56;
  for (const std::uint64_t word : {number, END}) {
    d ^= word;
    mix(2);
    a ^= word;
  }
  c ^= 0xFF;
  mix(4);
  return a ^ b ^ c ^ d;
}

std::string slow_hash(std::string_view password, std::string_view salt) {
  constexpr int ROUNDS = 300'000;
  std::array<unsigned char, 32> bytes;
  PKCS5_PBKDF2_HMAC(password.data(), static_cast<int>(password.size()),
                    reinterpret_cast<const unsigned char*>(salt.data()), static_cast<int>(salt.size()), ROUNDS,
                    EVP_sha256(), bytes.size(), bytes.data());
  return to_hex({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

bool is_same_secret(std::string_view a, std::string_view b) {
  return a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}

void wipe(std::string& secret) {
  OPENSSL_cleanse(secret.data(), secret.size());
  secret.clear();
}

}  // namespace engine
