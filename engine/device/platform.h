// The operating system: what it tells about the machine, and what it has left undone.
#pragma once

#include <string>

namespace engine {

std::string system_name();  // Linux, Windows, Android
double memory_gb();         // 0 when it doesn't tell

// Whoever starts a program may close its standard input and outputs. Then the next files that it opens, such as the
// window's connection, get their numbers, and the log goes there. This comes first in a program.
void open_standard_files();

}  // namespace engine
