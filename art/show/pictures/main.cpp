// Draws the icons, emblems, badge frames and what lies behind words.
//
//   pictures KAV GLYPHS            writes them into the folder KAV; GLYPHS holds the white glyphs as PNG
//   pictures --try FOLDER WORD...  draws what has one of the words in its name, quickly
#include <fmt/core.h>

#include "art/show/pictures/chrome.h"
#include "art/show/pictures/models.h"
#include "art/show/pictures/panels.h"
#include "engine/files.h"

namespace {

using namespace art;
using engine::Image;

enum Use { ICON = 1, EMBLEM = 2 };  // an emblem also has a silhouette

// The name becomes the file's name, and --try searches it for its words. The model is a function,
// so that it is built only when its picture is drawn.
struct Thing {
  std::string name;
  int uses;
  std::function<Model()> model;
};

// What is an ICON goes to the icons' folder, with a silhouette among the sprites if it is an
// EMBLEM as well. What is only an EMBLEM has both pictures among the sprites.
const std::vector<Thing> THINGS{
    {"cannon_l1", ICON | EMBLEM, [] { return cannon(1); }},
    {"cannon_l2", ICON | EMBLEM, [] { return cannon(2); }},
    {"cannon_l3", ICON | EMBLEM, [] { return cannon(3); }},
    {"harpoon_l1", ICON | EMBLEM, [] { return harpoon(1); }},
    {"harpoon_l2", ICON | EMBLEM, [] { return harpoon(2); }},
    {"harpoon_l3", ICON, [] { return harpoon(3); }},
    {"spyglass_l1", ICON, [] { return spyglass(1); }},
    {"spyglass_l2", ICON | EMBLEM, [] { return spyglass(2); }},
    {"spyglass_l3", ICON, [] { return spyglass(3); }},
    {"ship_l1", ICON | EMBLEM, [] { return ship(1); }},
    {"ship_l2", ICON | EMBLEM, [] { return ship(2); }},
    {"ship_l3", ICON | EMBLEM, [] { return ship(3); }},
    {"ship_l4", EMBLEM, [] { return ship(4); }},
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
    {"repair_small", ICON, patch_kit},
    {"repair_big", ICON, repair_kit},
    {"trophy", EMBLEM, trophy},
    {"crate", EMBLEM, crate},
    {"barrel", EMBLEM, barrel},
    {"crown", EMBLEM, crown},
    {"anchor", EMBLEM, anchor},
    {"flag", EMBLEM, flag},
    {"hourglass", EMBLEM, hourglass},
    {"star", EMBLEM, gold_star},
    {"podium", EMBLEM, podium},
};

// --- a badge's frame in its three looks

using Look = std::function<Vec3(Vec3)>;

// A cold glass copy: its brightness alone counts.
Vec3 glass(Vec3 color) {
  struct Stop {
    float at;
    Vec3 color;
  };
  constexpr std::array<Stop, 5> STOPS{
      {{0, rgb(0x06263a)}, {0.16f, rgb(0x0b2a3c)}, {0.45f, rgb(0x2b6c82)}, {0.8f, rgb(0x7fd8e6)}, {1, rgb(0xf2fbfd)}}};
  const float light = glm::dot(color, Vec3(0.3f, 0.59f, 0.11f));
  // Finds the pair of stops around the light, for which they must stand in rising order. A light
  // of 0.3 stops at i = 2 and mixes (0.3 - 0.16) / (0.45 - 0.16) = 0.48 of the way from the second
  // to the third. The search ends at the last stop, so i stays in range for the brightest colours,
  // too.
  std::size_t i = 1;
  while (i + 1 < STOPS.size() && STOPS[i].at < light) ++i;
  return mix(STOPS[i - 1].color, STOPS[i].color, (light - STOPS[i - 1].at) / (STOPS[i].at - STOPS[i - 1].at));
}

Vec3 dimmed(Vec3 color) { return mix(color, glass(color) * 0.7f, 0.45f) * 0.8f; }

// The keys become the ends of file names, as in frame_t1_on.
const std::map<std::string, Look> FRAME_LOOKS{
    {"on", [](Vec3 color) { return color; }},
    {"prog", dimmed},
    {"off", [](Vec3 color) { return glass(color) * 0.5f; }},
};

// Takes its image by value, so the caller's frame stays as it was for the next look. Pixels are
// four bytes, and the fourth, their alpha, is left alone.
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

// --- what is written

constexpr Vec3 LOCKED = rgb(0xa3c6d4);  // as the kit tints locked glyphs

using Pictures = std::map<std::string, Image>;

Pictures badge_frames(int tier) {
  Pictures frames;
  // Drawn once and recoloured for each look, which is far cheaper than casting the rays again. The
  // fixed view, 1.18 units to either side of the origin, gives all tiers the same scale and
  // centre; a fitted one would shift and shrink a frame by its ornaments.
  const Image frame = draw(badge_frame(tier), {.view = Picture::View{{0, 0}, 2.36f}});
  for (const auto& [name, look] : FRAME_LOOKS) {
    frames[fmt::format("frame_t{}_{}", tier, name)] = recolored(frame, look);
  }
  return frames;
}

// Returns the exit code of the program: 0 if everything was written, 1 if anything failed.
int make_all(const std::filesystem::path& kav, const std::filesystem::path& glyphs) {
  bool written = true;
  const auto write = [&](const std::string& folder, const std::string& name, const Image& image) {
    // After the first failure nothing more is written, as && skips the call. The remaining
    // pictures are still drawn, since they are made before they get here.
    written = written && engine::write_png(image, kav / folder / (name + ".png"));
  };
  write("sg", "rope_mask", rope_mask(62));
  write("sg", "rope_mask_s38", rope_mask(38));
  write("sg", "shadow", soft_shadow());
  for (const Sheet& sheet : panels()) write("ui", sheet.name, draw(sheet.model, sheet.picture));
  for (const Thing& thing : THINGS) {
    const Model model = thing.model();
    write(thing.uses & ICON ? "ui/icons" : "sg/sprites", thing.name, draw(model, {}));
    if (thing.uses & EMBLEM) {
      // The same model again, this time in one flat colour: no shading and no outline, and its
      // inner lines become gaps.
      write("sg/sprites", "sil_" + thing.name, draw(model, {.width = 128, .height = 128, .flat = LOCKED}));
    }
  }
  for (int tier = 1; tier <= 4; ++tier) {
    for (const auto& [name, image] : badge_frames(tier)) write("sg/sprites", name, image);
  }
  const engine::Files files(glyphs);
  // Each glyph is written again under its own name with g_ in front. One that can't be read is
  // passed on as an empty Image.
  for (const std::string& file : files.list(".")) {
    write("sg/sprites", "g_" + std::filesystem::path(file).stem().string(),
          engine::read_image(files, file).value_or(Image()));
  }
  return written ? 0 : 1;
}

void try_some(const std::filesystem::path& folder, std::span<char*> words) {
  // A word may stand anywhere in the name, so `l2` finds the second level of everything that has
  // levels.
  const auto wanted = [&](const std::string& name) {
    return std::ranges::any_of(words, [&](const char* word) { return name.find(word) != std::string::npos; });
  };
  const auto write = [&](const std::string& name, const Image& image) {
    engine::write_png(image, folder / (name + ".png"));
  };
  for (const Thing& thing : THINGS) {
    // Two by two rays for a pixel keep this quick, at the price of rougher edges.
    if (wanted(thing.name)) write(thing.name, draw(thing.model(), {.fine = 2}));
  }
  for (const Sheet& sheet : panels()) {
    if (wanted(sheet.name)) write(sheet.name, draw(sheet.model, sheet.picture));
  }
  for (int tier = 1; tier <= 4; ++tier) {
    // Words are compared with frame_t1 to frame_t4, without the look. A tier that matches comes
    // out in all of its looks.
    if (!wanted(fmt::format("frame_t{}", tier))) continue;
    for (const auto& [name, image] : badge_frames(tier)) write(name, image);
  }
}

}  // namespace

int main(int argc, char** argv) {
  const std::span<char*> words(argv + 1, static_cast<std::size_t>(argc - 1));
  if (words.size() == 2) return make_all(words[0], words[1]);
  // The number of words is checked first, so that words[0] is there to be read. Wrong usage ends
  // with 2, which sets it apart from the 1 of a failed write.
  if (words.size() < 3 || words[0] != std::string_view("--try")) return 2;
  // main() has no return after this, which counts as 0.
  try_some(words[1], words.subspan(2));
}
