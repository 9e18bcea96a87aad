// What the operating system tells about the machine.
#pragma once

#include <string>

namespace engine {

std::string system_name();  // Linux, Windows, Android
double memory_gb();         // 0 when it doesn't tell

}  // namespace engine
