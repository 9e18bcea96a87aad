// A catalogue of the menus' pieces, by which they are judged: `art/run gallery FOLDER` takes a picture of each page.
#pragma once

#include "game/ui_kits/show/kav_sg.h"

namespace kav {

struct GalleryPage {
  std::string_view name;
  std::unique_ptr<engine::Control> (*build)(SG& sg);  // fills the area that it is added to
};
std::span<const GalleryPage> gallery_pages();

}  // namespace kav
