// TLS over any stream. A client trusts the certificates that it was given, and nobody else's.
#pragma once

#include "engine/net/streams.h"

struct ssl_ctx_st;

namespace engine {

// A server's certificate and its private key, as PEM.
struct Identity {
  std::string certificate, key;
};
Identity new_identity(const std::string& name);  // signed by itself, and good for as long as anybody wants it

// The certificates in a text, each as PEM and without what stands between them.
std::vector<std::string> certificates_in(std::string_view text);

class Tls {
 public:
  // Null when these are no certificates, or this is no key to the certificate.
  static std::unique_ptr<Tls> client(const std::vector<std::string>& trusted, std::string name);
  static std::unique_ptr<Tls> server(const Identity& identity);

  // The stream that comes out is OPEN once both ends have agreed, and for a client once the other end has shown a
  // certificate that is trusted and bears the name.
  std::unique_ptr<Stream> over(std::unique_ptr<Stream> stream) const;
  // Whether such a stream, as a client's, has ended because the other end's certificate is another.
  static bool met_stranger(const Stream& stream);

 private:
  Tls(std::shared_ptr<ssl_ctx_st> context, std::string name) : _context(std::move(context)), _name(std::move(name)) {}

  const std::shared_ptr<ssl_ctx_st> _context;
  const std::string _name;  // that the other end must have; "": this is the server
};

}  // namespace engine
