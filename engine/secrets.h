// What must not be guessed. Whoever holds a secret never logs it.
#pragma once

#include <cstddef>
#include <string>

namespace engine {

// 128 random bits as 32 hexadecimal digits, lower case.
std::string new_token();

}  // namespace engine
