// What the engine's containers lack for the menus. Gaps come from SG::whole, margins from SG::sides.
#pragma once

#include "engine/show/ui/containers.h"
#include "game/ui_kits/show/sg_text.h"

namespace kav {

// Takes what is left over in its row.
class Spacer final : public engine::Control {
 public:
  explicit Spacer(double weight = 1.0);
};

// A column whose width is its share of the row, whatever it holds. Its children lie over each other.
class SgShare final : public engine::Container {
 public:
  explicit SgShare(double weight = 1.0, std::string share_name = "SgShare");

 protected:
  engine::Vec2 content_size() const override;
  void arrange() override;
};

// A row that sets its labels on one baseline, whatever their sizes.
class SgBaseRow final : public engine::Box {
 public:
  SgBaseRow(SG& sg, double gap_pt, std::string row_name = {});

 protected:
  void arrange() override;
};

}  // namespace kav
