// A captain who doesn't exist, by whom the pages of a career are judged before anybody has an account.
#pragma once

#include "art/show/gallery/kav_sg_pages.h"
#include "game/account/sample_account.h"
#include "game/menus/show/badges.h"
#include "game/menus/show/career.h"

namespace kav {

Career sample_career();
std::vector<Badge> sample_badges();

std::span<const GalleryPage> career_pages();

}  // namespace kav
