#include "engine/device/platform.h"

#include <SDL.h>

namespace engine {

std::string system_name() { return SDL_GetPlatform(); }

double memory_gb() { return SDL_GetSystemRAM() / 1024.0; }

}  // namespace engine
