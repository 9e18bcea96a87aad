#include "game/match/launch_options.h"

#include <limits>

#include "engine/key_file.h"
#include "engine/log.h"
#include "engine/text.h"
#include "game/rules/match_setup.h"

namespace kav {

using engine::forgiving_real;
using engine::forgiving_whole;

static int ship_count(std::string_view text) {
  const std::int64_t wanted = forgiving_whole(text);
  if (wanted > MAX_SHIPS) engine::log("[kav] no match has more than {} ships", MAX_SHIPS);
  return static_cast<int>(engine::clamp<std::int64_t>(wanted, 0, MAX_SHIPS));
}

static std::vector<double> shot_times(std::string_view text) {
  std::vector<double> times;
  for (const std::string_view piece : engine::split(text, ',')) {
    if (!piece.empty()) times.push_back(forgiving_real(piece));
  }
  std::sort(times.begin(), times.end());
  return times;
}

static std::optional<std::array<int, 2>> window_size(std::string_view text) {
  const auto sides = engine::split(text, 'x');
  if (sides.size() != 2) return std::nullopt;
  std::array<int, 2> size;
  for (std::size_t i = 0; i < 2; ++i) {
    const auto pixels = engine::strict_whole(sides[i]);
    if (!pixels || *pixels <= 0 || *pixels > std::numeric_limits<int>::max()) return std::nullopt;
    size[i] = static_cast<int>(*pixels);
  }
  return size;
}

static std::optional<std::array<double, 4>> insets(std::string_view text) {
  const auto sides = engine::split(text, ',');
  if (sides.size() != 4) return std::nullopt;
  std::array<double, 4> points;
  for (std::size_t i = 0; i < 4; ++i) {
    const auto number = engine::strict_real(sides[i]);
    if (!number) return std::nullopt;
    points[i] = *number;
  }
  return points;
}

static std::optional<std::uint16_t> port(std::string_view text) {
  const auto number = engine::strict_whole(text);
  return number && *number > 0 && *number < 65536 ? std::optional(static_cast<std::uint16_t>(*number)) : std::nullopt;
}

static bool is_no(std::string_view text) {
  const std::string word = engine::lowered(text);
  return word == "0" || word == "false" || word == "off" || word == "no";
}

struct Option {
  std::string_view key;
  bool test_run;  // marks the run as one
  void (*read)(LaunchOptions& to, std::string_view value);
};

static constexpr std::array<Option, 35> OPTIONS{{
    {"auto", true, [](auto& to, auto) { to.auto_play = true; }},
    {"state", true, [](auto& to, auto value) { to.state = value; }},
    {"mode", false, [](auto& to, auto value) { to.mode = kind_of<Mode>(MODE_WORDS, value).value_or(Mode::QUICK); }},
    {"seed", true, [](auto& to, auto value) { to.seed = static_cast<std::uint64_t>(forgiving_whole(value)); }},
    {"ships", true, [](auto& to, auto value) { to.ships = ship_count(value); }},
    {"speed", true, [](auto& to, auto value) { to.speed = forgiving_real(value); }},
    {"ff", true, [](auto& to, auto value) { to.ff = forgiving_real(value); }},
    {"quit-after", true, [](auto& to, auto value) { to.quit_after = forgiving_real(value); }},
    {"shots", true, [](auto& to, auto value) { to.shots = value; }},
    {"shot-every", true, [](auto& to, auto value) { to.shot_every = forgiving_real(value); }},
    {"shot-at", true, [](auto& to, auto value) { to.shot_at = shot_times(value); }},
    {"log", true, [](auto& to, auto) { to.log = true; }},
    {"no-results", true, [](auto& to, auto) { to.no_results = true; }},
    {"window", false, [](auto& to, auto value) { to.window = window_size(value); }},
    {"touch", false, [](auto& to, auto value) { to.touch = value; }},
    {"safe", false, [](auto& to, auto value) { to.safe = insets(value); }},
    {"lefty", false, [](auto& to, auto) { to.lefty = true; }},
    {"mobile", false, [](auto& to, auto) { to.mobile = true; }},
    {"quality", false, [](auto& to, auto value) { to.quality = value; }},
    {"perf", false, [](auto& to, auto) { to.perf = true; }},
    {"dedicated", false, [](auto& to, auto) { to.dedicated = true; }},
    {"online", true, [](auto& to, auto value) { to.online = value; }},
    {"name", false, [](auto& to, auto value) { to.name = value; }},
    {"online-cycles", false,
     [](auto& to, auto value) {
       to.online_cycles = static_cast<int>(std::max<std::int64_t>(1, forgiving_whole(value)));
     }},
    {"online-back-s", false, [](auto& to, auto value) { to.online_back_s = forgiving_real(value); }},
    {"start-now", false, [](auto& to, auto) { to.start_now = true; }},
    {"server", false, [](auto& to, auto value) { to.server = value; }},
    {"server-br", false, [](auto& to, auto value) { to.port_br = port(value); }},
    {"rejoin", false, [](auto& to, auto value) { to.rejoin = !is_no(value); }},
    {"net-record", false, [](auto& to, auto value) { to.net_record = value; }},
    {"net-replay", false, [](auto& to, auto value) { to.net_replay = value; }},
    {"net-replay-speed", false, [](auto& to, auto value) { to.net_replay_speed = forgiving_real(value); }},
    {"net-replay-skip", false, [](auto& to, auto value) { to.net_replay_skip = forgiving_real(value); }},
    {"settings_path", false, [](auto& to, auto value) { to.settings_path = value; }},
    {"hints_path", false, [](auto& to, auto value) { to.hints_path = value; }},
}};

LaunchOptions parse_args(const std::vector<std::string_view>& args) {
  constexpr std::string_view PREFIX = "--kav-";
  LaunchOptions options;
  for (std::string_view arg : args) {
    if (!arg.starts_with(PREFIX)) continue;
    arg.remove_prefix(PREFIX.size());
    const std::size_t equals = std::min(arg.find('='), arg.size());
    const std::string_view value = arg.substr(std::min(equals + 1, arg.size()));
    for (const Option& option : OPTIONS) {
      if (option.key != arg.substr(0, equals)) continue;
      option.read(options, value);
      options.test_run |= option.test_run;
    }
  }
  return options;
}

static std::string own_file(const LaunchOptions& options, const std::optional<std::string>& other,
                            std::string_view name) {
  if (other) return *other;
  return options.test_run ? "" : engine::user_path(name);
}

std::string settings_path(const LaunchOptions& options) {
  return own_file(options, options.settings_path, "kav_settings.cfg");
}
std::string hints_path(const LaunchOptions& options) { return own_file(options, options.hints_path, "kav_hints.cfg"); }
std::string online_path(const LaunchOptions& options) { return own_file(options, {}, "kav_online.cfg"); }
std::string session_path(const LaunchOptions& options) { return own_file(options, {}, "kav_session.cfg"); }

std::array<int, 2> window_size(const LaunchOptions& options) {
  if (options.window) return *options.window;
  // The screens of devices that can be played as, which are too fine to fit a desktop's in full.
  struct Screen {
    std::string_view device;
    int width, height;
  };
  for (const Screen& screen :
       {Screen{"iphone", 2556, 1179}, {"android", 2400, 1080}, {"ipad", 2360, 1640}, {"pixel9", 2424, 1080}}) {
    if (options.touch == screen.device) return {screen.width / 2, screen.height / 2};
  }
  return {1600, 900};
}

}  // namespace kav
