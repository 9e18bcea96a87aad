#include "service/page_request.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>

#include "engine/text.h"

namespace kav::service {
namespace {

constexpr std::string_view END_OF_HEAD = "\r\n\r\n";
constexpr std::size_t LONGEST_VALUE = 100;

// "2+3%21" is "2 3!".
std::string unescaped(std::string_view text) {
  std::string plain;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const std::string_view digits = text.substr(i + 1, 2);
    int byte = 0;
    const bool is_code = text[i] == '%' && digits.size() == 2 &&
                         std::from_chars(digits.data(), digits.data() + 2, byte, 16).ptr == digits.data() + 2;
    plain += is_code ? static_cast<char>(byte) : text[i] == '+' ? ' ' : text[i];
    if (is_code) i += 2;
  }
  return plain;
}

// "a=1&b=2", as addresses and forms have it.
void read_values(std::string_view text, std::map<std::string, std::string>& to) {
  for (const std::string_view pair : engine::split(text, '&')) {
    const std::string_view key = pair.substr(0, pair.find('='));
    to.emplace(key, unescaped(pair.substr(std::min(key.size() + 1, pair.size()))).substr(0, LONGEST_VALUE));
  }
}

}  // namespace

bool is_whole(std::string_view request) {
  const std::size_t head = request.find(END_OF_HEAD);
  if (head == request.npos) return false;
  constexpr std::string_view LENGTH = "\r\ncontent-length:";
  const std::string heads = engine::lowered(request.substr(0, head));
  const std::size_t length = heads.find(LENGTH);
  if (length == heads.npos) return true;
  return static_cast<std::int64_t>(request.size() - head - END_OF_HEAD.size()) >=
         engine::forgiving_whole(std::string_view(heads).substr(length + LENGTH.size()));
}

PageRequest read_page_request(std::string_view request) {
  const std::vector<std::string_view> words = engine::split(request.substr(0, request.find("\r\n")), ' ');
  const std::string_view target = words.size() > 1 ? words[1] : "";
  PageRequest read{.is_post = words[0] == "POST", .path = std::string(target.substr(0, target.find('?')))};
  read_values(target.substr(std::min(read.path.size() + 1, target.size())), read.values);
  const std::size_t head = request.find(END_OF_HEAD);
  if (read.is_post && head != request.npos) read_values(request.substr(head + END_OF_HEAD.size()), read.values);
  return read;
}

std::string escaped(std::string_view text) {
  std::string html;
  for (const char c : text) {
    const bool is_plain = std::string_view("<>&\"'").find(c) == std::string_view::npos;
    html += is_plain ? std::string(1, c) : fmt::format("&#{};", int{c});
  }
  return html;
}

std::string write_page(std::string_view status, std::string_view body) {
  const std::string html = fmt::format(
      "<!doctype html><html lang=en><meta charset=utf-8><meta name=viewport content='width=device-width'>"
      "<title>Kavenmoor</title><style>body{{font:18px sans-serif;max-width:24em;margin:3em auto;padding:0 1em;"
      "background:#12202b;color:#eee}}input,button{{font:inherit;display:block;width:100%;box-sizing:border-box;"
      "margin:.4em 0 1em;padding:.5em}}b{{font-size:2.4em;letter-spacing:.2em}}</style>{}",
      body);
  return fmt::format(
      "HTTP/1.1 {}\r\nContent-Type: text/html; charset=utf-8\r\nContent-Length: {}\r\nConnection: close\r\n"
      "Cache-Control: no-store\r\nReferrer-Policy: no-referrer\r\nX-Frame-Options: DENY\r\n"
      "Content-Security-Policy: default-src 'none'; style-src 'unsafe-inline'; form-action 'self'\r\n\r\n{}",
      status, html.size(), html);
}

}  // namespace kav::service
