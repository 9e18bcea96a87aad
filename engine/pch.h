// What nearly every file uses, compiled once. Of our own headers only those that hardly ever change.
#pragma once

#include <fmt/format.h>

#include <algorithm>
#include <any>
#include <array>
#include <bitset>
#include <cmath>
#include <cstdint>
#include <deque>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <tl/expected.hpp>
#include <variant>
#include <vector>

#include "engine/files.h"
#include "engine/fixed_list.h"
#include "engine/maths.h"
#include "engine/random.h"
#include "engine/signal.h"
#include "engine/value_fields.h"
