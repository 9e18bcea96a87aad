// The same for what is shown.
#pragma once

#include "engine/pch.h"
#include "engine/show/material.h"
#include "engine/show/mesh.h"
#include "engine/show/ui/widgets.h"
