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
  void control(Control news, const engine::Value& value) override {
    heard.push_back(fmt::format("control {} {}", static_cast<int>(news), engine::to_json(value)));
    if (on_control) on_control();
  }

  std::vector<AuthReply> replies;
  std::vector<std::string> heard;  // a line for each
  std::function<void()> on_control;
};

}  // namespace kav
