// Reads the service's pages, as a player's browser does.
#pragma once

#include <array>
#include <functional>

#include "engine/net/loop_streams.h"
#include "engine/net/tls.h"
#include "game/account/endpoint.h"

namespace kav::service {

// With a form, that is sent. `pass` lets the service answer.
inline std::string browse(engine::LoopStreams& streams, std::uint16_t port, const AccountEndpoint& service,
                          const std::string& url, const std::string& form, const std::function<void()>& pass) {
  const std::string path = url.substr(url.find("/auth"));
  auto stream = engine::Tls::client(service.pins, service.name)->over(streams.connect({{}, port}));
  const std::string request =
      form.empty() ? fmt::format("GET {} HTTP/1.1\r\n\r\n", path)
                   : fmt::format("POST {} HTTP/1.1\r\nContent-Length: {}\r\n\r\n{}", path, form.size(), form);
  stream->write({reinterpret_cast<const std::uint8_t*>(request.data()), request.size()});
  std::string page;
  for (int i = 0; i < 20; ++i) {
    pass();
    std::array<std::uint8_t, 4096> piece;
    while (const std::size_t size = stream->read(piece)) page.append(piece.begin(), piece.begin() + size);
  }
  return page;
}

// That it shows in the end; "" before.
inline std::string digits_in(const std::string& page) {
  const std::size_t at = page.find("<b>");
  return at == page.npos ? "" : page.substr(at + 3, 6);
}

}  // namespace kav::service
