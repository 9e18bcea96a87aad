#include "game/rules/skins.h"

#include "engine/files.h"
#include "engine/log.h"
#include "engine/text.h"

namespace kav {
namespace {

using engine::Color;
using engine::rgb;
using engine::Value;

// Where a manifest tells none.
constexpr ByLook<SkinColors> COLORS{{
    {},
    {.deep = rgb(0x13222e), .mid = rgb(0x1c6f78), .light = rgb(0x7fe9e0)},
    {.deep = rgb(0x18241c), .mid = rgb(0x5b7a62), .light = rgb(0xe6e0c8)},
}};

SkinColors read_colors(const Value& colors, const SkinColors& otherwise) {
  const auto read = [&](std::string_view key, const Color& usual) {
    const auto code = engine::color_code(colors[key].text());
    return code ? rgb(*code) : usual;
  };
  return {
      .deep = read("deep", otherwise.deep), .mid = read("mid", otherwise.mid), .light = read("light", otherwise.light)};
}

Skin read_skin(const Value& entry, Look look) {
  const SkinColors ship = read_colors(entry["standin"], COLORS[look]);
  return {.look = look,
          .wake = static_cast<int>(entry["wake"].integer(static_cast<int>(look))),
          .ship = ship,
          .people = read_colors(entry["people"], ship)};
}

}  // namespace

Skins load_skins(const engine::Files& files) {
  if (!files.exists(SKINS_PATH)) return {};
  const auto manifest = files.read_json(SKINS_PATH);
  if (!manifest || !manifest->is_map()) {
    engine::log_error("kav_skins: could not parse {}", SKINS_PATH);
    return {};
  }
  const Value known(Value::List(LOOK_WORDS.begin(), LOOK_WORDS.end())), given((*manifest)["looks"].list());
  if (given != known) {
    engine::log_error("kav_skins: {} looks {} differ from the runtime's {}: every ship classic", SKINS_PATH,
                      engine::to_json(given), engine::to_json(known));
    return {};
  }
  Skins skins;
  for (const Look look : LOOKS) {
    if (look != Look::CLASSIC) skins[look] = read_skin((*manifest)["skins"][word(look)], look);
  }
  return skins;
}

}  // namespace kav
