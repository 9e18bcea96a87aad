// Panels, buttons, ribbon and chart sheet: models that are drawn pixel for pixel.
#pragma once

#include <string>

#include "art/show/pictures/model.h"

namespace art {

struct Sheet {
  std::string name;  // below kav/ui/
  Model model;
  Picture picture;
};
std::vector<Sheet> panels();
Sheet logo();

}  // namespace art
