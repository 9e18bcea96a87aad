/*
 * Gives menu rows two things the engine's box lacks: a share that reports no width of its own, so
 * that its weight decides, and a row that lowers smaller labels to the line of the one with the
 * greatest ascent. Measuring and arranging reckon that line alike, so they have to change
 * together.
 */
#include "game/ui_kits/show/sg_layout.h"

namespace kav {
namespace {

// Of a label; 0 for anything else.
double ascent(const engine::Control& child) {
  const auto* label = dynamic_cast<const engine::Label*>(&child);
  return label && label->style().font ? label->style().font->ascent(label->style().size) : 0.0;
}

double highest(const std::vector<engine::Control*>& children) {
  double most = 0.0;
  for (const engine::Control* child : children) most = std::max(most, ascent(*child));
  return most;
}

}  // namespace

SgShare::SgShare(double weight, std::string share_name) : Panel(engine::Sides{}, std::move(share_name)) {
  set_expand(weight, 0.0);
}

engine::Vec2 SgShare::content_size() const { return {0.0f, Panel::content_size().y}; }

double room_for(const SG& sg, const engine::Control& part, double row_pt) {
  // The part must already have its parent. With K at 2, a row of 300 pt whose least width is 180
  // px, 60 of them the part's, leaves it 300 - 60 = 240 pt.
  return row_pt - (part.parent()->min_size().x - part.min_size().x) / sg.K();
}

SgBaseRow::SgBaseRow(double gap, std::string row_name) : Box(Along::ROW, gap, std::move(row_name)) {}

engine::Vec2 SgBaseRow::content_size() const {
  engine::Vec2 size = Box::content_size();
  const double line = highest(placed());
  for (const engine::Control* child : placed()) {
    const double above = ascent(*child);
    // Ascents of 20 and 12 lower the second label by 8, so at 16 high it needs 24.
    if (above > 0.0) size.y = std::max(size.y, static_cast<float>(std::round(line - above) + child->min_size().y));
  }
  return size;
}

void SgBaseRow::arrange() {
  Box::arrange();
  const double line = highest(placed());
  for (engine::Control* child : placed()) {
    const double above = ascent(*child);
    if (above <= 0.0) continue;
    put(*child, {{child->pos().x, std::round(line - above)}, {child->size().x, child->min_size().y}});
  }
}

}  // namespace kav
