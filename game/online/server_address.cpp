#include "game/online/server_address.h"

#include <algorithm>

#include "engine/net/datagrams.h"
#include "engine/text.h"
#include "game/net/net_config.h"

namespace kav {
namespace {

constexpr std::size_t LONGEST = 253;  // a host's name

struct HostAndPort {
  std::string_view host, port;
};

HostAndPort cut(std::string_view text) {
  const std::size_t bracket = text.find(']');
  if (text.starts_with('[') && bracket != text.npos) {
    const std::string_view rest = text.substr(bracket + 1);
    return {text.substr(1, bracket - 1), rest.starts_with(':') ? rest.substr(1) : ""};
  }
  const std::size_t colon = text.find(':');
  if (colon == text.npos || text.find(':', colon + 1) != text.npos) return {text, ""};  // or an IPv6 address
  return {text.substr(0, colon), text.substr(colon + 1)};
}

}  // namespace

tl::expected<ServerAddress, std::string> parse_server(std::string_view text) {
  const auto [host, port] = cut(engine::trimmed(text));
  const auto is_odd = [](char c) { return static_cast<unsigned char>(c) <= ' ' || c == 127; };
  if (host.empty() || host.size() > LONGEST) return tl::unexpected<std::string>("That is no server's address.");
  if (std::ranges::any_of(text = engine::trimmed(text), is_odd)) {
    return tl::unexpected<std::string>("An address has no blanks in it.");
  }
  const auto number = engine::strict_whole(port);
  if (!number) return ServerAddress{std::string(host), {NET.port, NET.port_br}};
  if (*number < 1 || *number > 65535) return tl::unexpected<std::string>("Ports go from 1 to 65535.");
  return ServerAddress{std::string(host), {static_cast<std::uint16_t>(*number)}};
}

bool is_same_host(std::string_view a, std::string_view b) { return engine::lowered(a) == engine::lowered(b); }

bool is_same_server(const ServerAddress& a, const ServerAddress& b) {
  return is_same_host(a.host, b.host) && std::ranges::find_first_of(a.ports, b.ports) != a.ports.end();
}

bool is_nearby(std::string_view host) {
  const auto ip = engine::parse_ip(host);
  if (!ip) return is_same_host(host, "localhost") || engine::lowered(host).ends_with(".local");
  if (ip->is_loopback() || ip->is_link_local()) return true;
  if (!ip->is_v4()) return (ip->bytes[0] & 0xFE) == 0xFC;
  const int first = ip->bytes[12], second = ip->bytes[13];
  return first == 10 || (first == 192 && second == 168) || (first == 169 && second == 254) ||
         (first == 172 && second >= 16 && second < 32);
}

}  // namespace kav
