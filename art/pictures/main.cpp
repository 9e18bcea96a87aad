// Draws the icons, emblems, badge frames and panels.
//
//   pictures KAV GLYPHS            writes them into the folder KAV; GLYPHS holds the white glyphs as PNG
//   pictures --try FOLDER WORD...  draws what has one of the words in its name, quickly
#include <fmt/core.h>

#include "art/pictures/chrome.h"
#include "art/pictures/models.h"
#include "art/pictures/panels.h"
#include "engine/files.h"

namespace {

using namespace art;
using engine::Image;

// Bits that can be joined. A thing without ICON has its coloured picture among the sprites instead
// of the icons.
enum Use { ICON = 1, EMBLEM = 2 };  // an emblem also has a silhouette

// `model` is a function so that a model is built only when its picture is wanted.
struct Thing {
  std::string name;
  int uses;
  std::function<Model()> model;
};

std::vector<Thing> things() {
  std::vector<Thing> things;
  const auto leveled = [&](const std::string& name, int highest, Model (*model)(int),
                           const std::function<int(int)>& uses) {
    for (int level = 1; level <= highest; ++level) {
      // Captures by value, because the function is called long after `level` and `model` are gone.
      things.push_back({fmt::format("{}_l{}", name, level), uses(level), [=] { return model(level); }});
    }
  };
  leveled("cannon", 3, cannon, [](int) { return ICON | EMBLEM; });
  leveled("harpoon", 3, harpoon, [](int level) { return level < 3 ? ICON | EMBLEM : ICON; });
  leveled("spyglass", 3, spyglass, [](int level) { return level == 2 ? ICON | EMBLEM : ICON; });
  // The ship of level 4 is no icon, so its picture goes to the sprites, along with its silhouette.
  leveled("ship", 4, ship, [](int level) { return level < 4 ? ICON | EMBLEM : EMBLEM; });
  things.insert(things.end(), {
                                  {"captain", ICON | EMBLEM, captain},
                                  {"crewmate", ICON | EMBLEM, crewmate},
                                  {"crew_armor", ICON | EMBLEM, crew_armor},
                                  {"captain_armor", ICON, captain_armor},
                                  {"hull_plating", ICON | EMBLEM, hull_plating},
                                  {"sword", ICON | EMBLEM, sword},
                                  {"revolver", ICON | EMBLEM, revolver},
                                  {"rifle", ICON | EMBLEM, rifle},
                                  {"skull", ICON | EMBLEM, skull},
                                  {"storm", ICON, storm},
                                  {"chest", ICON | EMBLEM, chest},
                                  {"repair", ICON | EMBLEM, hammer},
                                  {"shield_small", ICON | EMBLEM, [] { return shield_keg(false); }},
                                  {"shield_big", ICON | EMBLEM, [] { return shield_keg(true); }},
                                  {"repair_small", ICON, [] { return repair_kit(false); }},
                                  {"repair_big", ICON, [] { return repair_kit(true); }},
                                  {"trophy", EMBLEM, trophy},
                                  {"crate", EMBLEM, crate},
                                  {"barrel", EMBLEM, barrel},
                                  {"crown", EMBLEM, crown},
                                  {"anchor", EMBLEM, anchor},
                                  {"flag", EMBLEM, flag},
                                  {"hourglass", EMBLEM, hourglass},
                                  {"star", EMBLEM, gold_star},
                                  {"podium", EMBLEM, podium},
                              });
  return things;
}

// --- a badge's frame in its three looks

using Look = std::function<Vec3(Vec3)>;

// A cold glass copy: its brightness alone counts.
Vec3 glass(Vec3 color) {
  struct Stop {
    float at;
    Vec3 color;
  };
  // Stops must rise from 0 to 1, for the search below takes neighbours as the ends of a stretch.
  constexpr std::array<Stop, 5> STOPS{
      {{0, rgb(0x06263a)}, {0.16f, rgb(0x0b2a3c)}, {0.45f, rgb(0x2b6c82)}, {0.8f, rgb(0x7fd8e6)}, {1, rgb(0xf2fbfd)}}};
  // The weights add up to 1, so white reaches the last stop and black the first.
  const float light = glm::dot(color, Vec3(0.3f, 0.59f, 0.11f));
  // Finds the first stop that isn't darker than the colour, or the last one. A light of 0.3 lies
  // between 0.16 and 0.45, and is mixed at 0.14 / 0.29, about 48 % of the way. Starting at 1
  // ensures that there is a stop before it.
  std::size_t i = 1;
  while (i + 1 < STOPS.size() && STOPS[i].at < light) ++i;
  return mix(STOPS[i - 1].color, STOPS[i].color, (light - STOPS[i - 1].at) / (STOPS[i].at - STOPS[i - 1].at));
}

// Keeps more than half of the frame's own colour, so it lies between the full look and the glass
// one.
Vec3 dimmed(Vec3 color) { return mix(color, glass(color) * 0.7f, 0.45f) * 0.8f; }

// The keys become the ends of file names, as in frame_t1_prog.png.
const std::map<std::string, Look> FRAME_LOOKS{
    {"on", [](Vec3 color) { return color; }},
    {"prog", dimmed},
    {"off", [](Vec3 color) { return glass(color) * 0.5f; }},
};

// Works on its own copy, so one drawn frame serves all looks. Alpha stays as it is, and with it
// the frame's outline.
Image recolored(Image image, const Look& look) {
  for (std::size_t i = 0; i < image.rgba.size(); i += 4) {
    const Vec3 color = look(Vec3(image.rgba[i], image.rgba[i + 1], image.rgba[i + 2]) / 255.0f);
    for (int channel = 0; channel < 3; ++channel) {
      image.rgba[i + static_cast<std::size_t>(channel)] =
          static_cast<std::uint8_t>(std::lround(255 * glm::clamp(color[channel], 0.0f, 1.0f)));
    }
  }
  return image;
}

constexpr Picture::View FRAME_VIEW{{0, 0}, 2.36f};
constexpr Vec3 LOCKED = rgb(0xa3c6d4);  // as the kit tints locked glyphs

// Writes everything in one go and returns the program's exit code: 1 at the first picture that
// can't be read or written, with those already written left in place.
int make_all(const std::filesystem::path& kav, const std::filesystem::path& glyphs) {
  if (!engine::write_png(rope_mask(62), kav / "sg/rope_mask.png") ||
      !engine::write_png(rope_mask(38), kav / "sg/rope_mask_s38.png") ||
      !engine::write_png(soft_shadow(), kav / "sg/shadow.png")) {
    return 1;
  }
  const auto write_sprite = [&](const std::string& name, const Image& image) {
    return engine::write_png(image, kav / "sg/sprites" / (name + ".png"));
  };
  for (const Thing& thing : things()) {
    fmt::print("{} ", thing.name);
    // Without a line break the name could stay in the buffer, and nobody would see which thing is
    // being drawn.
    std::fflush(stdout);
    // Built once, for both the picture and the silhouette.
    const Model model = thing.model();
    const Image image = draw(model, {});
    if (thing.uses & ICON && !engine::write_png(image, kav / "ui/icons" / (thing.name + ".png"))) return 1;
    if (!(thing.uses & ICON) && !write_sprite(thing.name, image)) return 1;
    if (thing.uses & EMBLEM &&
        !write_sprite("sil_" + thing.name, draw(model, {.width = 128, .height = 128, .flat = LOCKED}))) {
      return 1;
    }
  }
  for (const Sheet& sheet : panels()) {
    if (!engine::write_png(draw(sheet.model, sheet.picture), kav / "ui" / (sheet.name + ".png"))) return 1;
  }
  for (int tier = 1; tier <= 4; ++tier) {
    // Drawn once per tier, as the looks differ only in colour.
    const Image frame = draw(badge_frame(tier), {.view = FRAME_VIEW});
    for (const auto& [name, look] : FRAME_LOOKS) {
      if (!write_sprite(fmt::format("frame_t{}_{}", tier, name), recolored(frame, look))) return 1;
    }
  }
  const engine::Files files(glyphs);
  for (const std::string& file : files.list(".")) {
    // Glyphs are only renamed: anchor.png becomes g_anchor.png. Whatever the folder lists has to
    // be a readable picture, or the run ends here.
    const std::optional<Image> glyph = engine::read_image(files, file);
    if (!glyph || !write_sprite("g_" + std::filesystem::path(file).stem().string(), *glyph)) return 1;
  }
  fmt::print("\n");
  return 0;
}

// Draws with `fine` at 2 and puts all pictures straight into one folder, without the subfolders of
// `make_all`.
void try_some(const std::filesystem::path& folder, std::span<char*> words) {
  const auto wanted = [&](const std::string& name) {
    // A word matches anywhere in a name: "cannon" picks all three levels, "l2" everything of level
    // 2.
    return std::ranges::any_of(words, [&](const char* word) { return name.find(word) != std::string::npos; });
  };
  for (const Thing& thing : things()) {
    if (wanted(thing.name)) engine::write_png(draw(thing.model(), {.fine = 2}), folder / (thing.name + ".png"));
    // "cannon" is also found in "sil_cannon_l1", so a silhouette is drawn only if the word doesn't
    // fit the thing's plain name. "sil_cannon" gives silhouettes alone.
    if (wanted("sil_" + thing.name) && !wanted(thing.name))
      engine::write_png(draw(thing.model(), {.width = 128, .height = 128, .fine = 2, .flat = LOCKED}),
                        folder / ("sil_" + thing.name + ".png"));
  }
  if (wanted("rope_mask")) engine::write_png(rope_mask(62), folder / "rope_mask.png");
  if (wanted("shadow")) engine::write_png(soft_shadow(), folder / "shadow.png");
  for (const Sheet& sheet : panels()) {
    if (wanted(sheet.name)) engine::write_png(draw(sheet.model, sheet.picture), folder / (sheet.name + ".png"));
  }
  for (int tier = 1; tier <= 4; ++tier) {
    // The word is sought in the name without its look, so "frame_t2" draws all three looks of that
    // tier, and "frame_t2_on" finds none.
    if (!wanted(fmt::format("frame_t{}", tier))) continue;
    const Image frame = draw(badge_frame(tier), {.fine = 2, .view = FRAME_VIEW});
    for (const auto& [name, look] : FRAME_LOOKS)
      engine::write_png(recolored(frame, look), folder / fmt::format("frame_t{}_{}.png", tier, name));
  }
}

}  // namespace

int main(int argc, char** argv) {
  const std::span<char*> words(argv + 1, static_cast<std::size_t>(argc - 1));
  if (words.size() == 2) return make_all(words[0], words[1]);
  // A trial needs the flag, a folder and at least one word. Exit code 2 stands for a wrong call, 1
  // for work that failed.
  if (words.size() < 3 || words[0] != std::string_view("--try")) return 2;
  try_some(words[1], words.subspan(2));
}
