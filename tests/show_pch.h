// The same for tests of what is shown.
#pragma once

#include "engine/show/pch.h"
#include "tests/sim_pch.h"
