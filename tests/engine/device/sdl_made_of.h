// Some systems have an SDL 2 that is made of SDL 3, and does a few things in another way.
#pragma once

#include <SDL.h>

namespace engine {

inline bool is_made_of_sdl_3() {
  SDL_version version;
  SDL_GetVersion(&version);
  return version.patch >= 50;
}

}  // namespace engine
