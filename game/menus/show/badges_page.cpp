#include "game/menus/show/badges_page.h"

#include "game/ui_kits/show/sg_controls.h"

namespace kav {
namespace {

using engine::Align;
using engine::Column;
using engine::Lie;
using engine::Row;
using engine::Vec2;

constexpr std::size_t MOST_IN_PROGRESS = 4;

const Badge* badge_in(const std::vector<Badge>& badges, std::string_view id) {
  const auto found = std::ranges::find(badges, id, &Badge::id);
  return found == badges.end() ? nullptr : &*found;
}

std::string progress_text(const Badge& badge) {
  return fmt::format("{} / {}", fmt_int(badge.now), fmt_int(badge.goal));
}

}  // namespace

int badge_columns(const SG& sg, double width_pt) {
  const double width = std::floor(width_pt + 0.001);
  return std::max(1, static_cast<int>(sg.phone() ? (width - 15.0) / 60.0 : (width - 15.0) / 99.0));
}

BadgesPage::BadgesPage(SG& sg) : Panel(engine::Sides{}, "BadgesPage"), _sg(sg) {
  auto& row = make<Row>(sg.whole(9.0));
  auto& card = row.make<SgCard>(sg, CardLook{.pad = {10.0f, 9.0f, 10.0f, 9.0f}}, "GridCard");
  card.set_expand(1.0, 1.0);
  auto& scroll =
      card.body().make<SgScroll>(sg, SgScroll::Look{.fades = true, .bleed = engine::Sides::all(8.0f)}, "GridScroll");
  _grid = &scroll.area().make<engine::Grid>(6, Vec2(sg.whole(sg.fd(5, 2)), sg.whole(sg.fd(3, 1))), "Grid");
  const double side = sg.fd(334, 288);
  auto& right = row.make<Column>(sg.whole(sg.fd(10, 9)));
  right.set_min_size({sg.px(side), 0.0f});
  _focus = &right.make<SgCard>(sg, CardLook{.size = {static_cast<float>(side), static_cast<float>(sg.fd(154, 214))}},
                               "FocusCard");
  auto& near = right.make<SgCard>(sg, CardLook{}, "ProgressCard");
  near.set_expand(0.0, 1.0);
  _progress = &near.body().make<Column>(sg.whole(sg.fd(6, 12)), "InProgress");
  const auto reflow = [this, &card] { _grid->set_columns(badge_columns(_sg, card.size().x / _sg.K())); };
  card.resized.connect(reflow);
  visibility_changed.connect([this](bool shown) {
    if (shown) return see();
    for (Badge& badge : _told) {
      if (!_seen.contains(badge.id)) continue;
      badge.earned = true;
      badge.is_new = false;
    }
    _seen.clear();
    _picked = false;
    fill(std::move(_told));
  });
}

void BadgesPage::fill(std::vector<Badge> badges) {
  _told = std::move(badges);
  for (Badge& badge : _told) badge.is_new |= _seen.contains(badge.id);
  _badges = _told;
  sort_badges(_badges);
  if (!_picked || !badge_in(_badges, _chosen)) _chosen = _badges.empty() ? "" : _badges.front().id;
  _grid->clear();
  const auto group = std::make_shared<engine::Button::Group>();
  for (const Badge& badge : _badges) add_cell(badge, group);
  show_chosen();
  show_progress();
  see();
}

void BadgesPage::add_cell(const Badge& badge, const std::shared_ptr<engine::Button::Group>& group) {
  const Vec2 size(_sg.fd(48, 92), _sg.fd(54, 86));
  auto& cell = _grid->make<SgCardButton>(_sg, CardLook{.cell = true, .pad = {0.0f, 5.0f, 0.0f, 0.0f}, .size = size},
                                         "Ach_" + badge.id);
  cell.set_toggle(true, group);
  cell.set_down(badge.id == _chosen);
  cell.set_expand(1.0, 0.0);
  auto& column = cell.body().make<Column>(_sg.whole(7.0));
  column.make<SgBadge>(_sg, _sg.fd(46, 40), badge_look(badge));
  if (!_sg.phone()) {
    const bool locked = badge_state(badge) == BadgeState::OFF;
    column.make<SgLabel>(_sg, badge.title, TextRole::WORD, locked ? SG::DIM : SG::TXT, TextLook{.align = Align::CENTER})
        .fit(88.0, {TextRole::WORD}, 2);
  }
  cell.toggled.connect([this, id = badge.id](bool down) {
    if (const Badge* chosen = badge_in(_badges, id); down && chosen) choose(*chosen);
  });
  // Whoever walks through the grid sees what he comes past.
  cell.focus_changed.connect([&cell](bool on) {
    if (on && !cell.down()) cell.press();
  });
}

void BadgesPage::choose(const Badge& badge) {
  if (badge.id == _chosen) return;
  _chosen = badge.id;
  _picked = true;
  show_chosen();
  see();
}

void BadgesPage::see() {
  const Badge* const badge = badge_in(_badges, _chosen);
  if (badge && badge->is_new && shown() && _seen.insert(badge->id).second) badge_seen.emit(badge->id);
}

void BadgesPage::show_chosen() {
  engine::Panel& body = _focus->body();
  body.clear();
  const Badge* const badge = badge_in(_badges, _chosen);
  const BadgeState state = badge ? badge_state(*badge) : BadgeState::OFF;
  CardLook look = _focus->look();
  look.level = state == BadgeState::ON ? badge_art(badge->id).tier : 0;
  _focus->set_look(look);
  if (!badge) return;
  const bool phone = _sg.phone();
  const double width = _sg.fd(188, 256);
  auto& box =
      body.make<engine::Box>(phone ? engine::Box::Along::ROW : engine::Box::Along::COLUMN, _sg.whole(_sg.fd(20, 16)));
  box.set_align(Lie::CENTER);
  box.make<SgBadge>(_sg, 84.0, badge_look(*badge), "Chosen");
  auto& words = box.make<Column>(_sg.whole(4.0));
  words.set_align(Lie::CENTER);
  const Align align = phone ? Align::START : Align::CENTER;
  if (badge->is_new) words.make<SgTag>(_sg, "New").set_lie(phone ? Lie::START : Lie::CENTER, Lie::START);
  words.make<SgLabel>(_sg, badge->title, TextRole::TITLE, SG::WHITE, TextLook{.align = align}, "Title")
      .fit(width, {TextRole::TITLE, TextRole::HEAD}, 2);
  words.make<SgLabel>(_sg, badge->line, TextRole::NAME, SG::LAB, TextLook{.align = align})
      .fit(width, {TextRole::NAME}, 3);
  if (state != BadgeState::PROGRESS) return;
  words.make<SgLabel>(_sg, progress_text(*badge), TextRole::SMALL, SG::TXT, TextLook{.align = align});
}

void BadgesPage::show_progress() {
  _progress->clear();
  const auto earned = std::ranges::count(_badges, BadgeState::ON, badge_state);
  auto& head = _progress->make<Row>(_sg.whole(8.0));
  head.make<SgLabel>(_sg, "Badges", TextRole::LAB, SG::LAB);
  head.make<SgLabel>(_sg, _badges.empty() ? "—" : fmt::format("{} / {}", earned, _badges.size()), TextRole::HEAD,
                     SG::WHITE, TextLook{}, "Count");
  head.make<SgMeter>(_sg, _badges.empty() ? 0.0 : static_cast<double>(earned) / static_cast<double>(_badges.size()));
  auto& list = _progress->make<engine::Grid>(_sg.phone() ? 2 : 1, Vec2(_sg.whole(14.0), _sg.whole(_sg.fd(6, 12))));
  std::size_t listed = 0;
  for (const Badge& badge : _badges) {
    if (badge_state(badge) != BadgeState::PROGRESS || ++listed > MOST_IN_PROGRESS) continue;
    auto& row = list.make<Row>(_sg.whole(8.0), "Prog_" + badge.id);
    row.set_expand(1.0, 0.0);
    row.make<SgBadge>(_sg, 26.0, badge_look(badge));
    auto& words = row.make<Column>(_sg.whole(2.0));
    words.set_expand(1.0, 0.0);
    words.make<SgLabel>(_sg, badge.title, TextRole::WORD, SG::TXT, TextLook{.clip = true});
    auto& line = words.make<Row>(_sg.whole(6.0));
    line.make<SgMeter>(_sg, badge_progress(badge), SG::LV_TEXT[static_cast<std::size_t>(badge_art(badge.id).tier)]);
    line.make<SgLabel>(_sg, progress_text(badge), TextRole::SMALL, SG::LAB);
  }
}

}  // namespace kav
