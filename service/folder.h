// What the service keeps in its folder, and makes there when it first starts.
#pragma once

#include <cstdio>

#include "engine/net/tls.h"
#include "game/account/ticket.h"
#include "service/season.h"

namespace kav::service {

inline constexpr std::string_view CERTIFICATE = "service.pem";  // for players: by it their games know this service
inline constexpr std::string_view TICKET_KEY = "ticket.key";    // for game servers
inline constexpr std::string_view SEASON = "season.json";       // for the host to edit
inline constexpr std::string_view CAPTAINS = "captains.db";

// For as long as one is held, the folder is its service's and no other's.
using Claim = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;

struct Folder {
  std::string path;
  engine::Identity identity;
  TicketKeys keys;
  Season season;
  Claim claim{nullptr, std::fclose};

  std::string file(std::string_view name) const { return (std::filesystem::path(path) / name).string(); }
};
tl::expected<Folder, std::string> open_folder(const std::string& path, std::int64_t now);
Claim claim(const Folder& folder);  // null: another service has it. Where a disk has no locks, all get one

}  // namespace kav::service
