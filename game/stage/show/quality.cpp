#include "game/stage/show/quality.h"

#include "engine/text.h"

namespace kav {
namespace {

// A number of one tier: the same on all machines, or one for phones and tablets and one for the others.
template <class T>
struct Number {
  Number(T everywhere) : mobile(everywhere), desktop(everywhere) {}
  Number(T on_mobile, T on_desktop) : mobile(on_mobile), desktop(on_desktop) {}
  T mobile, desktop;
};

// The first run of digits from a word on.
int number_after(std::string_view text, std::string_view word) {
  const std::size_t at = text.find(word);
  const std::size_t digits = at == text.npos ? text.npos : text.find_first_of("0123456789", at);
  return digits == text.npos ? 0 : static_cast<int>(engine::forgiving_whole(text.substr(digits)));
}

// The two numbers of a model such as iPad13,4.
std::array<int, 2> model_numbers(std::string_view model, std::string_view family) {
  const auto parts = engine::split(model.substr(family.size()), ',');
  const auto part = [&](std::size_t i) {
    return i < parts.size() ? static_cast<int>(engine::forgiving_whole(parts[i])) : 0;
  };
  return {part(0), part(1)};
}

Tier phone_tier(int major) { return major >= 15 ? Tier::HIGH : major >= 13 ? Tier::MEDIUM : Tier::LOW; }

Tier tablet_tier(int major, int minor) {
  const auto is_within = [minor](int first, int last) { return minor >= first && minor <= last; };
  if (major >= 16) return Tier::HIGH;
  if (major == 15) return is_within(7, 8) ? Tier::MEDIUM : Tier::HIGH;
  if (major == 14) return is_within(1, 2) ? Tier::MEDIUM : Tier::HIGH;
  if (major == 13) return is_within(4, 11) || is_within(16, 17) ? Tier::HIGH : Tier::MEDIUM;
  return Tier::LOW;
}

// What a phone's graphics chip can do; nothing when it isn't a phone's.
std::optional<Tier> chip_tier(std::string_view gpu) {
  const std::string name = engine::lowered(gpu);
  const auto is_any = [&name](std::string_view word) { return name.find(word) != name.npos; };
  if (is_any("immortalis")) return Tier::HIGH;
  if (is_any("xclipse")) return number_after(name, "xclipse") >= 900 ? Tier::HIGH : Tier::LOW;
  if (is_any("adreno")) {
    const int number = number_after(name, "adreno");
    return number >= 730 ? Tier::HIGH : number >= 650 ? Tier::MEDIUM : Tier::LOW;
  }
  if (is_any("mali")) {  // from 77 on in the order of their making: G77, G78, G610, G710, then G720 and G925
    const int number = number_after(std::string_view(name).substr(name.find("mali")), "g");
    if ((number >= 710 && number <= 799) || number >= 900) return Tier::HIGH;
    return number == 77 || number == 78 || (number >= 610 && number <= 699) ? Tier::MEDIUM : Tier::LOW;
  }
  if (is_any("powervr") || is_any("maleoon")) return Tier::LOW;
  return std::nullopt;
}

// What the memory allows.
Tier memory_tier(double gb) {
  if (gb <= 0.0 || gb >= 7.0) return Tier::HIGH;
  return gb >= 5.0 ? Tier::MEDIUM : Tier::LOW;
}

}  // namespace

QualityProfile profile_for(Tier tier, bool mobile) {
  QualityProfile q;
  const auto set = [&]<class T>(T& field, std::type_identity_t<Number<T>> low, std::type_identity_t<Number<T>> medium,
                                std::type_identity_t<Number<T>> high) {
    const Number<T>& number = tier == Tier::LOW ? low : tier == Tier::MEDIUM ? medium : high;
    field = mobile ? number.mobile : number.desktop;
  };
  using engine::Edges;
  using Shadows = engine::Sun::Shadows;
  using Glow = EnvQuality::Glow;

  // Pairs are {phones and tablets, others}.
  // clang-format off
  //                           low                              medium           high
  set(q.render_scale,          {0.55, 0.75},                    {0.7, 1.0},      {0.85, 1.0});
  set(q.edges,                 Edges::FILTERED,                 Edges::FILTERED, {Edges::FILTERED, Edges::MULTISAMPLED});
  set(q.max_fps,               {30, 0},                         {60, 0},         {60, 0});
  set(q.shadow_atlas,          2048,                            2048,            0);

  set(q.env.shadows,           Shadows::OFF,                    Shadows::ONE,    {Shadows::ONE, Shadows::TWO});
  set(q.env.shadow_distance,   0.0,                             {150.0, 180.0},  {220.0, 350.0});
  set(q.env.glow,              Glow::OFF,                       Glow::MID,       Glow::FULL);
  set(q.env.camera_far,        9000.0,                          12000.0,         16500.0);
  set(q.env.particles,         0.35,                            0.6,             1.0);

  set(q.ocean.segments,        {64, 96},                        128,             192);
  set(q.ocean.ring_mul,        {2.6, 2.0},                      1.4,             1.0);
  set(q.ocean.wake_capacity,   768,                             1536,            3072);
  set(q.ocean.wake_draw_r,     {300.0, 450.0},                   700.0,           1000.0);

  set(q.storm_segments,        {64, 128},                       192,             256);
  set(q.ship_loops,            2,                               3,               4);
  set(q.islands.prop_vis_mul,  {0.28, 0.5},                     0.7,             {0.85, 1.0});
  set(q.islands.prop_density,  {0.33, 0.55},                    0.8,             1.0);
  set(q.islands.fine_leaves,   false,                           {false, true},   true);
  set(q.fleet.weapon_reach,    0.08,                            0.33,            {0.45, 0.6});
  set(q.fleet.faces,           {20.0, 45.0},                    45.0,             45.0);
  set(q.fleet.distant,         {350.0, INFINITY},               INFINITY,         INFINITY);
  set(q.fx.particles,          0.35,                            0.6,             1.0);
  set(q.fx.starts,             {30, 50},                        {45, 70},        {60, 90});
  set(q.fx.live,               {70, 140},                       {140, 260},      {220, 420});
  set(q.fx.lite_chests,        true,                            false,           false);
  set(q.cues.most,             1,                               4,               {4, 6});
  set(q.cues.own_only,         true,                            false,           false);
  set(q.cues.lite,             true,                            false,           false);
  set(q.beams.reach,           450.0,                           700.0,           900.0);
  set(q.beams.most,            6,                               16,              {32, 0});
  set(q.beams.least_level,     2,                               1,               1);
  set(q.beams.glitter_level,   3,                               1,               1);
  set(q.beams.glow_reach,      200.0,                           420.0,           420.0);
  // clang-format on
  return q;
}

Tier tier_for(const DeviceInfo& device) {
  const std::string_view model = device.model;
  if (model.starts_with("iPhone")) return phone_tier(model_numbers(model, "iPhone")[0]);
  if (model.starts_with("iPad")) {
    const auto [major, minor] = model_numbers(model, "iPad");
    return tablet_tier(major, minor);
  }
  const bool is_android = engine::lowered(device.os) == "android";
  const auto chip = chip_tier(device.gpu);
  if (!chip) return is_android ? Tier::LOW : Tier::MEDIUM;
  return std::min(*chip, memory_tier(device.ram_gb));
}

// --- the service ------------------------------------------------------------------------------------------

// A processor that has to draw by itself is given no more to do than a phone.
Quality::Quality(const DeviceInfo& device, const LaunchOptions& options)
    : _is_phone(device.mobile || options.mobile),
      _as_mobile(_is_phone || device.software),
      _auto_tier(device.software ? Tier::LOW
                 : _as_mobile    ? tier_for(device)
                                 : Tier::HIGH) {
  const std::string wanted = engine::lowered(options.quality.value_or(""));
  set_setting(wanted);
  _fixed = _chosen || wanted == "auto";
}

void Quality::set_setting(std::string_view setting) {
  if (!_fixed) _chosen = kind_of(TIER_WORDS, engine::lowered(engine::trimmed(setting)));
}

// On a very fine screen a window has several times the pixels of a usual one. Letters need them, the world doesn't,
// unless its player has chosen the highest tier himself.
ScaleRange Quality::scale_range(const engine::Vec2& window) const {
  constexpr double WEAK_MACHINE_SPARES = 0.15, USUAL_PIXELS = 1600.0 * 900.0, LARGE_PIXELS = 1920.0 * 1080.0;
  const double top = profile().render_scale, pixels = static_cast<double>(window.x) * window.y;
  double least = _as_mobile && !_chosen ? top - WEAK_MACHINE_SPARES : top;
  if (!_is_phone && _chosen != Tier::HIGH && pixels > LARGE_PIXELS) least *= std::sqrt(USUAL_PIXELS / pixels);
  return {.top = top, .least = least, .in_steps = _is_phone};
}

int Quality::ship_cap(Mode mode, int requested) const {
  const int cap = profile().br_ship_cap;
  return mode == Mode::BR && cap > 0 ? std::min(requested, cap) : requested;
}

}  // namespace kav
