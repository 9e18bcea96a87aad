// What every test of the simulation uses, compiled once.
#pragma once

#include <gtest/gtest.h>

#include "engine/pch.h"
