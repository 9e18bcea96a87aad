#include "service/service_options.h"

#include "engine/key_file.h"
#include "engine/text.h"

namespace kav::service {
namespace {

constexpr std::uint16_t PORT = 24602;

struct Option {
  std::string_view key, value, help;
  bool (*read)(ServiceOptions& to, std::string_view value);
};

constexpr std::array<Option, 5> OPTIONS{{
    {"help", "", "show this", [](auto& to, auto) { return to.help = true; }},
    {"host", "NAME", "let others in, who reach this machine by that name; without it, only this machine is served",
     [](auto& to, auto value) {
       to.setup.host = value;
       to.setup.at.ip = {};
       return !value.empty();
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
    {"play", "TROUBLES", "for trials: slow=SECONDS, refuse=REQUEST, lose=REQUEST, cut=BYTES",
     [](auto& to, auto value) {
       const auto troubles = parse_troubles(value);
       to.troubles = troubles.value_or(Troubles());
       return troubles.has_value();
     }},
}};

}  // namespace

tl::expected<ServiceOptions, std::string> parse_options(const std::vector<std::string_view>& args) {
  ServiceOptions options;
  options.setup = {.folder = engine::user_path("accounts"), .at = {*engine::parse_ip("127.0.0.1"), PORT}};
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
                    "\nIts folder holds {}, what the shop sells and the season's hunt, to be changed as you like: it\n"
                    "counts from the next start. And {}, which makes a game server know these captains. Keep that\n"
                    "one to yourself.\n\n"
                    "To keep a copy, end the service and copy the whole folder: without its certificate and keys no\n"
                    "player's game would know it again. To go back to a copy, end the service and put it in the\n"
                    "folder's place.\n",
                    SEASON, TICKET_KEY);
}

std::string invitation(const ServiceOptions& options) {
  const auto file = [&](std::string_view name) {
    return (std::filesystem::path(options.setup.folder) / name).string();
  };
  const std::string& host = options.setup.host;
  return fmt::format(
      "The account service runs. Beside it, start a game server with\n\n"
      "  ./play --kav-dedicated --kav-acct-key={}\n\n"
      "and give players {} and this line:\n\n"
      "  ./play --kav-server={} --kav-acct={}:{} --kav-acct-pin={}\n\n",
      file(TICKET_KEY), file(CERTIFICATE), host, host, options.setup.at.port, CERTIFICATE);
}

}  // namespace kav::service
