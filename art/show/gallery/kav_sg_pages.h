// A catalogue of the menus' pieces, by which they are judged: `art/run gallery FOLDER` takes a picture of each page.
#pragma once

#include "game/menus/show/kav_ui.h"

namespace kav {

std::span<const GalleryPage> gallery_pages();

}  // namespace kav
