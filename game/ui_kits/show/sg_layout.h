// What the engine's containers lack for the menus. Gaps come from SG::whole, margins from SG::sides.
#pragma once

#include "engine/show/ui/containers.h"
#include "game/ui_kits/show/sg_text.h"

namespace kav {

// Takes what is left over in its row.
class Spacer final : public engine::Control {
 public:
  explicit Spacer(double weight = 1.0) { set_expand(weight, weight); }
};

// A part of a row as wide as its share of it, whatever it holds. Its children lie over each other.
class SgShare final : public engine::Panel {
 public:
  explicit SgShare(double weight = 1.0, std::string share_name = "SgShare");

 protected:
  engine::Vec2 content_size() const override;
};

// What a row as wide as this leaves one of its parts, once it has all of them. In pt, as SgLabel::fit takes it.
double room_for(const SG& sg, const engine::Control& part, double row_pt);

// A row whose labels stand on one line, whatever their sizes.
class SgBaseRow final : public engine::Box {
 public:
  explicit SgBaseRow(double gap = 0.0, std::string row_name = {});

 protected:
  engine::Vec2 content_size() const override;
  void arrange() override;
};

}  // namespace kav
