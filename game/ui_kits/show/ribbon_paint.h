// The banner's ribbon in other colours: its red takes another hue and keeps its folds; gold trim and dark lines stay.
#pragma once

#include "engine/show/image.h"
#include "game/ui_kits/show/kav_ui_kit.h"

namespace kav {

engine::Image painted_ribbon(const engine::Image& red, Ribbon tone);

}  // namespace kav
