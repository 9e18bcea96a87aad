// What things are made of. A few full colours that all pictures share; a level's things wear the level's colour.
#pragma once

#include "art/show/pictures/model.h"

namespace art {

constexpr Vec3 rgb(unsigned hex) { return Vec3((hex >> 16) & 255u, (hex >> 8) & 255u, hex & 255u) / 255.0f; }

Material wood(Vec3 color, Vec3 along);  // its grain runs along
Material metal(Vec3 color);
Material cloth(Vec3 color);
Material plain(Vec3 color, float shine = 0.25f);

inline constexpr Vec3 OAK{0.71f, 0.42f, 0.18f}, DARK_OAK{0.47f, 0.27f, 0.13f}, GOLD{1.0f, 0.74f, 0.20f},
    IRON{0.38f, 0.43f, 0.52f}, STEEL{0.76f, 0.83f, 0.90f}, ROPE{0.87f, 0.73f, 0.47f}, RED{0.90f, 0.20f, 0.15f},
    SKIN{0.96f, 0.70f, 0.50f}, BONE{0.97f, 0.93f, 0.82f}, BLACK{0.16f, 0.14f, 0.19f};

Vec3 level_color(int level);

}  // namespace art
