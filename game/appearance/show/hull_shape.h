// The form of a hull, worked out from its sizes and mounts: where its skin, its rails and its decks lie.
//
// It is symmetrical, so only the port side (+x) is described. Whatever stands on a hull asks here for its place, and
// a changed manifest moves all of it.
#pragma once

#include "game/naval/kav_models.h"

namespace kav {

class HullShape {
 public:
  HullShape(const HullInfo& info, const HullMounts& mounts);

  // A point of the skin: `along` runs from 0 at the stern to 1 at the stem.
  engine::Vec3 skin(double along, double y) const;
  double along(double z, double y) const;
  double stern_z(double y) const;
  double stem_z(double y) const;
  double length_at(double y) const { return stem_z(y) - stern_z(y); }
  double half_width(double z, double y) const;  // 0 before the stem and behind the stern

  // The top of the bulwark: low at the guns, sweeping up to the raised decks fore and aft.
  double rail_y(double along) const;
  // Where a line that lies at the height `y` amidships, and follows that sweep, has got to.
  double sweep(double along, double y) const;
  // A point on that line, `out` metres out of the skin.
  engine::Vec3 on_line(double along, double y, double out = 0.0) const;

  // A place to fix things on, flat against the hull: x to the right, y up and z out of it as seen from outside.
  engine::Mat4 on_skin(double along, double y) const;
  engine::Mat4 on_stern(double y) const;

  double length;             // bowsprit included
  double half_beam, draft;   // at the waterline
  double deck_y;             // the main deck
  double quarter_y, fore_y;  // the raised decks at the stern and at the bow
  double quarter_z, fore_z;  // where those begin
  double waist_rail_y;       // the bulwark's top at the guns

  // Heights amidships of what runs along the sides, and follows the sweep.
  double line_y;                          // a white line over the paint of the bottom
  double wale_y, wale_top;                // the thickest of the timbers
  double band_y;                          // the band in the colour of the ship's level, up to the rail
  double sill_y, lintel_y;                // the edges of the gun ports
  static constexpr double LINE_M = 0.14;  // high, as is the one under the band
  static constexpr double PORT_M = 1.0;   // wide

 private:
  double _stern_z, _stem_z;  // at the waterline
  double _quarter_rail_y, _fore_rail_y;
};

}  // namespace kav
