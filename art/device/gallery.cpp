// Pictures of all pages of the menus' catalogue, in the sizes and shapes of screens that matter.
//
//   gallery FOLDER [BACKGROUND]

#include "art/show/gallery/career_samples.h"
#include "engine/device/gl_renderer.h"
#include "engine/device/sdl_display.h"
#include "engine/log.h"
#include "engine/show/ui/ui.h"
#include "game/ui_kits/show/sg_backdrop.h"
#include "game/ui_kits/show/sg_controls.h"

#include <filesystem>

namespace {

struct Shot {
  std::string_view name;
  int width, height;
  bool phone = false;
};
constexpr std::array SHOTS{Shot{"desktop", 1920, 1080}, Shot{"small", 1280, 720}, Shot{"phone", 2400, 1080, true},
                           Shot{"tablet", 1440, 1080}};

}  // namespace

int main(int argc, char** argv) {
  if (argc < 2) return engine::log_error("gallery FOLDER [BACKGROUND]"), 1;
  const std::filesystem::path folder = argv[1];
  std::filesystem::create_directories(folder);
  const engine::Files files;
  engine::Fonts fonts;
  // Each size gets its own display, renderer, kit and interface, so nothing laid out for one
  // screen carries over to the next; only files and fonts are shared.
  for (const Shot& shot : SHOTS) {
    const auto display = engine::SdlDisplay::open({.width = shot.width, .height = shot.height, .offscreen = true});
    if (!display) return engine::log_error("{}", display.error()), 1;
    engine::GlRenderer renderer(files, **display);
    kav::SG sg(files, fonts);
    engine::Ui ui;
    ui.set_window((*display)->size());
    ui.tweens.motion = false;
    sg.setup({.size = ui.size(), .phone = shot.phone});
    ui.layer(0).set_theme(sg.menu_theme());
    auto& backdrop = ui.layer(0).make<kav::SgBackdrop>(sg);
    // No argument and a picture that can't be read both end as nullopt, and then the harbour
    // stands behind the pages.
    const auto background = argc > 2 ? engine::read_image(files, argv[2]) : std::nullopt;
    background ? backdrop.show(*background) : backdrop.show("harbour");
    auto& screen = ui.layer(0).make<engine::Control>();
    screen.fill_parent();
    std::vector<kav::GalleryPage> pages(kav::gallery_pages().begin(), kav::gallery_pages().end());
    pages.insert(pages.end(), kav::career_pages().begin(), kav::career_pages().end());
    for (const kav::GalleryPage& page : pages) {
      // All pages are built into the same control, so the page before has to go first.
      screen.clear();
      page.build(sg, screen);
      for (int frame = 0; frame < 3; ++frame) ui.frame(1.0 / 60.0);
      auto* const scroll = screen.find<kav::SgScroll>("Scroll");
      // A page with a "Scroll" is taken in parts, moved on by one view height each time, until
      // scrolling no longer changes the value. With a view of 600 and an end at 900, the parts
      // start at 0, 600 and 900, so the last one overlaps. A page without it gives one picture,
      // numbered 1.
      for (int part = 1;; ++part) {
        renderer.draw(nullptr, &ui.drawing());
        engine::write_png(renderer.picture(), folder / fmt::format("{}_{}_{}.png", page.name, shot.name, part));
        const double before = scroll ? scroll->area().value() : 0.0;
        if (scroll) scroll->area().scroll_to(before + scroll->size().y);
        if (!scroll || scroll->area().value() == before) break;
        // Lays the page out at its new position before the next part is drawn.
        ui.frame(1.0 / 60.0);
      }
    }
  }
}
