#include "engine/device/platform.h"

#include <SDL.h>
#include <fcntl.h>

namespace engine {

std::string system_name() { return SDL_GetPlatform(); }

double memory_gb() { return SDL_GetSystemRAM() / 1024.0; }

void open_standard_files() {
  for (int file = 0; file <= 2; ++file) {
    if (::fcntl(file, F_GETFD) < 0) ::open("/dev/null", O_RDWR);  // gets the lowest number that is free
  }
}

}  // namespace engine
