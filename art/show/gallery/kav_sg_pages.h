// A catalogue of the menus' pieces, by which they are judged: `art/run gallery FOLDER` takes a picture of each page.
#pragma once

#include "game/ui_kits/show/kav_sg.h"

namespace kav {

struct GalleryPage {
  std::string_view name;
  void (*build)(SG& sg, engine::Control& screen);  // which fills the canvas
};
std::span<const GalleryPage> gallery_pages();

}  // namespace kav
