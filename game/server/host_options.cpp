#include "game/server/host_options.h"

#include <algorithm>

#include "engine/net/conditions.h"
#include "engine/text.h"

namespace kav {
namespace {

// False when the text is no whole number from `least` to `most`.
template <class Int>
bool read(std::string_view text, Int& to, std::int64_t least, std::int64_t most) {
  const auto number = engine::strict_whole(text);
  if (!number || *number < least || *number > most) return false;
  to = static_cast<Int>(*number);
  return true;
}

bool read_modes(std::string_view text, std::vector<Mode>& to) {
  to.clear();
  for (const std::string_view word : engine::split(text, ',')) {
    const std::optional<Mode> mode = kind_of(MODE_WORDS, word);
    if (mode != Mode::QUICK && mode != Mode::BR) return false;
    if (!std::ranges::count(to, *mode)) to.push_back(*mode);
  }
  return true;
}

bool read_log(std::string_view text, engine::LogLevel& to) {
  constexpr engine::Words<engine::LogLevel> WORDS{"errors", "news", "details"};
  const auto level = kind_of(WORDS, text);
  to = level.value_or(to);
  return level.has_value();
}

struct Option {
  std::string_view key, value, help;
  bool (*read)(HostOptions& to, std::string_view value);
};

constexpr int MOST_SEATS = 4000;  // ENet numbers its peers with 12 bits

constexpr std::array<Option, 14> OPTIONS{{
    {"dedicated", "", "be a server", [](auto&, auto) { return true; }},
    {"help", "", "show this",
     [](auto& to, auto) {
       to.help = true;
       return true;
     }},
    {"modes", "quick,br", "what can be played", [](auto& to, auto text) { return read_modes(text, to.modes); }},
    {"port", "24600", "of quick matches", [](auto& to, auto text) { return read(text, to.port, 1, 65535); }},
    {"port-br", "24601", "of battle royales; may be the same",
     [](auto& to, auto text) { return read(text, to.port_br, 1, 65535); }},
    {"seats", "128", "captains on each port", [](auto& to, auto text) { return read(text, to.seats, 1, MOST_SEATS); }},
    {"matches", "40", "at the same time on each port; a core carries 50 battle royales of a hundred captains",
     [](auto& to, auto text) { return read(text, to.lobby.max_matches, 1, 1000); }},
    {"seed", "N", "a number from which all seas follow; without it, each start has others",
     [](auto& to, auto text) { return read(text, to.seed.emplace(), 0, std::numeric_limits<std::int64_t>::max()); }},
    {"lan", "", "among friends: all modes on one port, and the first captain may sail at once",
     [](auto& to, auto) { return to.lobby.lan = true; }},
    {"grace", "60", "seconds that matches still have when the server is told to end (SIGTERM, Ctrl-C)",
     [](auto& to, auto text) { return read(text, to.grace_s, 0, 36000); }},
    {"acct-key", "FILE", "know captains by the account service's ticket.key, and all others as guests",
     [](auto& to, auto text) {
       to.account_key = text;
       return !text.empty();
     }},
    {"record", "FOLDER", "write down what drives each match, so that it can be run again",
     [](auto& to, auto text) {
       to.input_logs = text;
       return !text.empty();
     }},
    {"net-conditions", "lte_bad", "for trials: a network as bad as wifi_home, lte_bad, subway…",
     [](auto&, auto text) { return engine::parse_conditions(text).has_value(); }},  // the program sees to it
    {"log", "news", "or only errors, or details: who comes and goes",
     [](auto& to, auto text) { return read_log(text, to.log); }},
}};

}  // namespace

std::map<std::uint16_t, std::vector<Mode>> HostOptions::ports() const {
  std::map<std::uint16_t, std::vector<Mode>> result;
  for (const Mode mode : modes) result[mode == Mode::BR && !lobby.lan ? port_br : port].push_back(mode);
  return result;
}

LobbySetup HostOptions::lobby_of(const std::vector<Mode>& its_modes, std::uint64_t its_seed) const {
  LobbySetup setup = lobby;
  setup.modes = its_modes;
  setup.seed = its_seed;
  setup.secret = engine::new_secret();
  return setup;
}

tl::expected<HostOptions, std::string> parse_host_args(const std::vector<std::string_view>& args) {
  HostOptions options;
  for (const std::string_view arg : args) {
    const std::size_t equals = std::min(arg.find('='), arg.size());
    const std::string_view value = arg.substr(std::min(equals + 1, arg.size()));
    const auto is_it = [&](const Option& option) {
      return arg.substr(0, equals) == fmt::format("--kav-{}", option.key);
    };
    const auto option = std::ranges::find_if(OPTIONS, is_it);
    if (option == OPTIONS.end()) return tl::unexpected(fmt::format("A server knows no {}", arg));
    if (!option->read(options, value)) return tl::unexpected(fmt::format("{} makes no sense", arg));
  }
  return options;
}

std::string host_help() {
  std::string text = "Options of a server, with what holds without them:\n";
  for (const Option& option : OPTIONS) {
    const std::string usage = fmt::format("--kav-{}{}{}", option.key, option.value.empty() ? "" : "=", option.value);
    text += fmt::format("  {:<28} {}\n", usage, option.help);
  }
  return text;
}

}  // namespace kav
