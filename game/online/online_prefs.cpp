#include "game/online/online_prefs.h"

#include <algorithm>

#include "engine/key_file.h"
#include "engine/value_fields.h"
#include "game/net/net_config.h"

namespace kav {
namespace {

constexpr std::string_view SECTION = "online";
constexpr std::size_t MOST_RECENT = 5;

}  // namespace

void fields(auto& io, engine::Either<RememberedOnline> auto& remembered) {
  io("name", remembered.name);
  io("mode", remembered.mode, MODE_WORDS);
  io("recent", remembered.recent);
  io("server_override", remembered.server);
}

OnlinePrefs::OnlinePrefs(std::string path, GivenServers given)
    : _path(std::move(path)),
      _given(std::move(given)),
      _remembered(engine::from_value<RememberedOnline>(engine::KeyFile::load(_path).section(SECTION))) {}

ServerChoice OnlinePrefs::server() const {
  using From = ServerChoice::From;
  for (const auto& [from, text] : {std::pair<From, std::string_view>(From::OPTION, _given.option),
                                   {From::ENVIRONMENT, _given.environment},
                                   {From::PLAYER, _remembered.server},
                                   {From::BUILD, _given.build},
                                   {From::DEFAULT, NET.default_server}}) {
    if (engine::trimmed(text).empty()) continue;
    ServerChoice choice{from, std::string(engine::trimmed(text)), parse_server(text)};
    if (from == From::OPTION && _given.port_br && choice.address) choice.address->ports.push_back(*_given.port_br);
    return choice;
  }
  return {};
}

tl::expected<void, std::string> OnlinePrefs::choose_server(std::string_view address) {
  address = engine::trimmed(address);
  if (const auto server = parse_server(address); !address.empty() && !server) return tl::unexpected(server.error());
  _remembered.server = address;
  save();
  return {};
}

void OnlinePrefs::joined(const std::string& name, Mode mode) {
  _remembered.name = name;
  _remembered.mode = mode;
  const ServerChoice now = server();
  if (now.from == ServerChoice::From::PLAYER) {
    std::vector<std::string>& recent = _remembered.recent;
    std::erase(recent, now.text);
    recent.insert(recent.begin(), now.text);
    recent.resize(std::min(recent.size(), MOST_RECENT));
  }
  save();
}

void OnlinePrefs::save() const {
  if (_path.empty()) return;
  engine::KeyFile::change(_path, [this](engine::KeyFile& file) {
    for (const auto& [key, value] : engine::to_value(_remembered).map()) file.set(SECTION, key, value);
  });
}

}  // namespace kav
