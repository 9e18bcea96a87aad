// Where a server is to be found, as players type it.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <tl/expected.hpp>
#include <vector>

namespace kav {

struct ServerAddress {
  std::string host;
  std::vector<std::uint16_t> ports;  // on one of these is what is wanted
};

// "host", "host:port" or "[::1]:port". Without a port, those that a server opens by itself. The error is a sentence for
// whoever has typed it.
tl::expected<ServerAddress, std::string> parse_server(std::string_view text);

bool is_same_host(std::string_view a, std::string_view b);
bool is_same_server(const ServerAddress& a, const ServerAddress& b);  // the same host, and a port in common
bool is_nearby(std::string_view host);                                // in the same house, as far as its name tells

}  // namespace kav
