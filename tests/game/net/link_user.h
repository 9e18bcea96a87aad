// The user of a link, who notes what he hears.
#pragma once

#include "game/net/server_link.h"

namespace kav {

struct NotingUser : ServerLink::User {
  void connected(const AuthReply& reply) override {
    replies.push_back(reply);
    heard.emplace_back("connected");
  }
  void disconnected(std::string_view why, const AuthReply* reply) override {
    if (reply) replies.push_back(*reply);
    heard.emplace_back(why);
  }
  void snapshot(std::span<const std::uint8_t> packet) override {
    heard.push_back(fmt::format("snapshot {}", packet.size()));
  }
  void events(std::span<const std::uint8_t> packet) override {
    heard.push_back(fmt::format("events {}", packet.size()));
  }
  void news(News what, const engine::Value& value) override {
    heard.push_back(fmt::format("news {} {}", static_cast<int>(what), engine::to_json(value)));
    if (on_news) on_news();
  }

  std::vector<AuthReply> replies;
  std::vector<std::string> heard;  // a line for each
  std::function<void()> on_news;
};

}  // namespace kav
