// What every test uses, compiled once.
#pragma once

#include <gtest/gtest.h>

#include "engine/pch.h"
