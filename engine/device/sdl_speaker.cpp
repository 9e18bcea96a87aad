#include "engine/device/sdl_speaker.h"

namespace engine {

std::unique_ptr<SdlSpeaker> SdlSpeaker::open(Mixer& mixer) {
  if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return nullptr;
  SDL_AudioSpec wanted{};
  wanted.freq = Mixer::RATE;
  wanted.format = AUDIO_F32SYS;
  wanted.channels = 2;
  wanted.samples = 1024;
  wanted.userdata = &mixer;
  wanted.callback = [](void* data, Uint8* out, int bytes) {
    static_cast<Mixer*>(data)->mix({reinterpret_cast<float*>(out), static_cast<std::size_t>(bytes) / sizeof(float)});
  };
  const SDL_AudioDeviceID device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
  if (device == 0) {
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    return nullptr;
  }
  SDL_PauseAudioDevice(device, 0);
  return std::unique_ptr<SdlSpeaker>(new SdlSpeaker(device));
}

SdlSpeaker::~SdlSpeaker() {
  SDL_CloseAudioDevice(_device);
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

}  // namespace engine
