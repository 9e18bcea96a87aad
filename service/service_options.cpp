#include "service/service_options.h"

#include "engine/key_file.h"
#include "engine/text.h"
#include "engine/user_file.h"
#include "game/account/endpoint.h"
#include "service/schema.h"

namespace kav::service {
namespace {

constexpr std::uint16_t GAME_PORT = 24600;  // which a game server for friends has

struct Option {
  std::string_view key, value, help;
  bool (*read)(ServiceOptions& to, std::string_view value);
};

constexpr std::array<Option, 6> OPTIONS{{
    {"help", "", "show this", [](auto& to, auto) { return to.help = true; }},
    {"host", "NAME", "let friends in, who reach this machine by that name or address",
     [](auto& to, auto value) {
       to.setup.host = value;
       to.setup.at.ip = {};
       return !value.empty() && (value.find(':') == value.npos || engine::parse_ip(value));  // the port is --port
     }},
    {"port", "24602", "TCP, also for the web page on which players sign in",
     [](auto& to, auto value) {
       const auto port = engine::strict_whole(value).value_or(0);
       to.setup.at.port = static_cast<std::uint16_t>(port);
       return port > 0 && port < 65536;
     }},
    {"folder", "FOLDER", "where captains and keys are kept",
     [](auto& to, auto value) {
       to.setup.folder = value;
       return !value.empty();
     }},
    {"give-back", "NAME", "make a code for a friend who has lost his captain of that name",
     [](auto& to, auto value) {
       to.lost_captain = value;
       return !value.empty();
     }},
    {"play", "TROUBLES", "for trials: slow=SECONDS, refuse=REQUEST, lose=REQUEST, cut=BYTES",
     [](auto& to, auto value) {
       const auto troubles = parse_troubles(value);
       to.troubles = troubles.value_or(Troubles());
       return troubles.has_value();
     }},
}};

// As a terminal of 80 columns shows it, and everybody can copy it.
std::string command(std::initializer_list<std::string> words) {
  constexpr std::size_t COLUMNS = 78;
  std::string text;
  std::size_t line = 0;  // where it begins
  for (const std::string& word : words) {
    if (word.empty()) continue;
    const bool fits = text.size() - line + 1 + word.size() <= COLUMNS;
    if (!text.empty()) text += fits ? " " : " \\\n";
    if (!fits) line = text.size();
    text += word.find(' ') == word.npos ? word : fmt::format("'{}'", word);
  }
  return text;
}

bool serves_friends(const Service::Setup& setup) { return setup.at.ip == engine::Ip(); }

std::string whom_it_serves(const Service::Setup& setup, const std::vector<engine::Ip>& own) {
  if (serves_friends(setup)) {
    return fmt::format(
        "Captains are served at {}.\n"
        "The firewall must let in UDP port {} and TCP port {}, and so must your\n"
        "router for friends who live elsewhere.",
        setup.host, GAME_PORT, setup.at.port);
  }
  const auto its = std::ranges::find_if(own, [](const engine::Ip& ip) { return ip.is_v4() && !ip.is_loopback(); });
  return fmt::format(
      "Captains are served on this machine only. To let friends in, start again with\n"
      "the address at which they reach you:\n\n{}",
      command({"./accounts", "--host=" + (its == own.end() ? "NAME" : to_text(*its))}));
}

}  // namespace

tl::expected<ServiceOptions, std::string> parse_options(const std::vector<std::string_view>& args) {
  ServiceOptions options;
  options.setup = {.folder = engine::user_path("accounts"), .at = {*engine::parse_ip("127.0.0.1"), ACCOUNT_PORT}};
  for (const std::string_view arg : args) {
    const std::string_view name = arg.substr(0, arg.find('='));
    const std::string_view value = arg.substr(std::min(name.size() + 1, arg.size()));
    const auto option =
        std::ranges::find_if(OPTIONS, [&](const Option& any) { return name == fmt::format("--{}", any.key); });
    if (option == OPTIONS.end()) return tl::unexpected(fmt::format("There is no {}", arg));
    if (!option->read(options, value)) return tl::unexpected(fmt::format("{} makes no sense", arg));
  }
  if (options.setup.folder.empty()) return tl::unexpected(std::string("--folder is missing"));
  return options;
}

std::string help() {
  std::string text =
      "Keeps captains for a circle of friends: their names, friends, parties, careers and looks.\n\n"
      "  ./accounts [OPTION]...\n\n";
  for (const Option& option : OPTIONS) {
    const std::string usage = fmt::format("--{}{}{}", option.key, option.value.empty() ? "" : "=", option.value);
    text += fmt::format("  {:<16} {}\n", usage, option.help);
  }
  return text + fmt::format(
                    R"(
Captains and keys are in {0}.

A friend who has lost his captain along with his device, and never saved him
under a name and a password, gets him back by a code. --give-back=NAME makes
one, while the service runs in another terminal.

{1} there holds what the shop sells and the season's hunt, to be changed
as you like: it counts from the next start. A later "until" prolongs the hunt.
For a new one, raise "season" by one as well.

To keep a copy, end the service and copy the whole folder: without its
certificate and keys no player's game would know it again. To go back to a copy,
end the service, move the folder away and put the copy in its place, not over
what is there.

{2} makes a game server know these captains. Keep it to yourself.
)",
                    engine::user_path("accounts"), SEASON, TICKET_KEY);
}

tl::expected<std::string, std::string> give_back(const ServiceOptions& options, std::int64_t now) {
  const std::string path = std::filesystem::path(options.setup.folder) / CAPTAINS;
  // Database::open() would make them.
  if (std::error_code hidden; !std::filesystem::exists(path, hidden) && !hidden) {
    return tl::unexpected(fmt::format("There are no captains in {}. Name their --folder", options.setup.folder));
  }
  const auto db = Database::open(path, SCHEMA, SCHEMA_VERSION);
  if (!db) return tl::unexpected(db.error());
  const CaptainId captain = NameBook(**db).find(options.lost_captain);
  if (captain == 0) {
    return tl::unexpected(fmt::format("No captain in {} is called {}", options.setup.folder, options.lost_captain));
  }
  Database::Transaction transaction(**db);
  const std::string code = make_link_code(**db, captain, now, DAY_S);
  if (!transaction.commit()) return tl::unexpected(fmt::format("{} can't be written", options.setup.folder));
  return fmt::format(
      "This code brings {} to another device, within a day:\n\n  {}\n\n"
      "It is typed under SET SAIL, USE A CODE. Whoever has another captain there by now\n"
      "finds LINK A DEVICE on his profile's last page.\n",
      (*db)->value<std::string>("SELECT name FROM captains WHERE id = ?", captain), code);
}

std::string invitation(const ServiceOptions& options, const std::vector<engine::Ip>& own) {
  const std::filesystem::path folder = options.setup.folder;
  const std::string& host = options.setup.host;
  const std::string pin = host + ".pem";
  const auto certificate = engine::read_user_file(folder / CERTIFICATE);
  const std::uint16_t port = options.setup.at.port;
  return fmt::format(
      "{}\n\nStart a server in another terminal. One that runs already doesn't know these\n"
      "captains, so end it first:\n\n{}\n\n"
      "To play, {}paste this into a terminal in the game's folder.\nThe next time, its last command is enough.\n\n"
      "echo '{}' >{}\n{}\n\n",
      whom_it_serves(options.setup, own),
      command({"./play", "--kav-dedicated", "--kav-lan", "--kav-acct-key=" + (folder / TICKET_KEY).string()}),
      serves_friends(options.setup) ? "you and your friends " : "", engine::trimmed(certificate->value_or("")), pin,
      command({"./play", "--kav-server=" + host, port == ACCOUNT_PORT ? "" : fmt::format("--kav-acct=:{}", port),
               "--kav-acct-pin=" + pin}));
}

}  // namespace kav::service
