// What a newcomer is guided with: carpenter's work, painted in bright colours. Metres, y up.
#pragma once

#include "engine/show/mesh.h"

namespace kav {

engine::MeshRef make_buoy(const engine::Color& paint);   // afloat at y = 0
engine::MeshRef make_float(const engine::Color& paint);  // a spar of a boom: 1 m long with its rope, along x
engine::MeshRef make_arrow(const engine::Color& paint);  // 1 m high, with its point at the origin; only seen from +z
engine::MeshRef make_bullseye();                         // 1 m across, looks toward +x
engine::MeshRef make_pier(double length);                // from the origin toward +z, at the height of the water
engine::MeshRef make_flag(double pole, double length);   // on a pole so high, flying toward −z

}  // namespace kav
