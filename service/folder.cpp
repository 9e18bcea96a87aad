#include "service/folder.h"

#include <sys/file.h>

#include "engine/secrets.h"
#include "engine/user_file.h"
#include "game/account/server_reports.h"

namespace kav::service {
namespace {

constexpr std::string_view PRIVATE_KEY = "service.key";

// A file as it is, or as it is made now. One that can't be read is never made anew.
tl::expected<std::string, std::string> read_or_make(const std::string& path, const std::function<std::string()>& make) {
  auto file = engine::read_user_file(path);
  if (!file) return tl::unexpected(fmt::format("{} can't be read: {}", path, file.error()));
  if (*file) return std::move(**file);
  std::string made = make();
  if (made.empty()) return tl::unexpected(path + " is gone. Take it back from a copy, or from any player: all have it");
  if (!engine::write_user_file(path, made, engine::Readers::OWNER)) return tl::unexpected(path + " can't be written");
  return made;
}

}  // namespace

tl::expected<Folder, std::string> open_folder(const std::string& path, std::int64_t now) {
  using std::filesystem::perms;
  Folder folder{.path = path};
  std::error_code failed;
  const bool is_new = !std::filesystem::exists(path, failed);
  std::filesystem::create_directories(report_folder(folder.file(TICKET_KEY)), failed);
  if (is_new && !failed) std::filesystem::permissions(path, perms::owner_all, failed);
  if (failed) return tl::unexpected(fmt::format("{}: {}", path, failed.message()));
  const perms rights = std::filesystem::status(path, failed).permissions();
  if ((rights & (perms::group_all | perms::others_all)) != perms::none) {
    return tl::unexpected(path + " is open to others. Name a new folder, or close this one with chmod 700");
  }

  // The key first: a certificate without its key would have to be handed out again.
  engine::Identity made;
  const auto key =
      read_or_make(folder.file(PRIVATE_KEY), [&] { return (made = engine::new_identity("kav-acct")).key; });
  const auto certificate = key.and_then(
      [&](const std::string&) { return read_or_make(folder.file(CERTIFICATE), [&] { return made.certificate; }); });
  if (!certificate) return tl::unexpected(certificate.error());
  folder.identity = {*certificate, *key};

  const auto master = read_or_make(folder.file(TICKET_KEY), [] { return engine::random_bytes(32); });
  if (!master) return tl::unexpected(master.error());
  auto keys = load_ticket_keys(folder.file(TICKET_KEY));
  if (!keys) return tl::unexpected(std::move(keys.error()));
  folder.keys = std::move(*keys);

  const auto json = read_or_make(folder.file(SEASON), [&] { return first_season(now); });
  if (!json) return tl::unexpected(json.error());
  auto season = parse_season(*json);
  if (!season) return tl::unexpected(fmt::format("{}: {}", folder.file(SEASON), season.error()));
  folder.season = std::move(*season);
  return folder;
}

Claim claim(const Folder& folder) {
  Claim key(std::fopen(folder.file(PRIVATE_KEY).c_str(), "re"), std::fclose);
  if (key && ::flock(::fileno(key.get()), LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) key.reset();
  return key;
}

}  // namespace kav::service
