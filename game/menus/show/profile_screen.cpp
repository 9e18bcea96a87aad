#include "game/menus/show/profile_screen.h"

#include "game/ui_kits/show/sg_layout.h"

namespace kav {
namespace {

constexpr double HEAD_PT = 56.0;  // from the top of the page to what lies below its bar
constexpr double LEAST_NAME = 80.0;

std::optional<HuntMark> hunt_mark(const AccountState& state) {
  if (!state.hunt) return std::nullopt;
  const Hunt& hunt = *state.hunt;
  const HuntView view = hunt_view(state);
  if (hunt.me.place) return HuntMark{fmt::format("{} #{}", HUNT_NAME, *hunt.me.place), view != HuntView::NONE};
  if (view == HuntView::OVER) return HuntMark{std::string(HUNT_NAME), true};
  if (hunt.me.joined) return HuntMark{count_text(hunt.me.wins, hunt.goal)};
  return std::nullopt;
}

}  // namespace

ProfileScreen::ProfileScreen(MenuLayer& menus, Cabin& cabin, HuntGuide& guide)
    : MenuScreen(menus), _cabin(cabin), _guide(guide) {
  cabin.account.match_added.connect(*this, [this](const MatchGains& match) {
    if (!_seen.insert(match.match).second) return;
    for (const BadgeWords& badge : match.unlocked) _new.insert(badge.id);
  });
}

std::optional<Still> ProfileScreen::still() const { return _menus.in_match ? std::nullopt : MenuScreen::still(); }

void ProfileScreen::build(engine::Control& root) {
  SG& sg = _menus.sg;
  root.make<SgScrim>(_menus.in_match).fill_parent();
  engine::Control& page = make_page(root, sg);
  _bar = &make_bar(_menus, page, "");
  _port = &_bar->make<engine::Panel>(engine::Sides{}, "ProfilePort");
  _port->set_lie(engine::Lie::START, engine::Lie::CENTER);
  _name = &_bar->make<SgTitle>(sg, "", TextRole::TITLE, 2.0, "ProfileName");
  _rename = &_bar->make<SgButton>(sg, "RENAME", ButtonLook{.kind = ButtonKind::ROW, .on_water = true}, "Rename");
  _rename->pressed.connect([this] { _menus.show_over(ScreenKey::NAME); });
  _bar->make<Spacer>();
  _tabs = &_bar->make<SgTabs>(sg, std::vector<SgTabs::Tab>{{"STATS"}, {"ACHIEVEMENTS"}, {"ACCOUNT"}}, _tab,
                              SgTabs::Look{.on_water = true}, "ProfileTabs");
  _tabs->chosen.connect([this](int tab) { choose(tab); });
  const float widest = sg.text_width("ACHIEVEMENTS 88 / 88", TextRole::SMALL) + sg.px(26.0);
  _tabs->tab(BADGES).set_min_size({widest, 0.0f});  // or the others would jump when its numbers come

  auto& pages = page.make<engine::Panel>(engine::Sides{}, "ProfilePages");
  pages.fill_parent({0.0f, static_cast<float>(sg.whole(HEAD_PT)), 0.0f, 0.0f});
  _career = &pages.make<CareerPage>(sg);
  _career->hunt_rules_wanted.connect([this] { _guide.show_rules(); });
  _badges_page = &pages.make<BadgesPage>(sg);
  _badges_page->badge_seen.connect([this](std::string_view id) { _new.erase(std::string(id)); });
  _account = &pages.make<AccountPage>(_cabin);
  _no_service = &page.make<NoServiceCard>(_cabin);
  _rising = {{_bar}, {&pages}};
  fill_pages();
}

void ProfileScreen::fill() {
  if (std::exchange(_is_open, true)) return;
  _who = _cabin.profiled();
  _tab = is_own() && _cabin.state().me.linked_new ? ACCOUNT : CAREER;
  _tabs->select(_tab);
  fill_pages();
}

void ProfileScreen::close() {
  _is_open = _is_refused = false;
  _profile.reset();
}

std::string_view ProfileScreen::first_focus() const {
  constexpr std::array<std::string_view, 3> TABS{"Tab0", "Tab1", "Tab2"};
  return _cabin.is_signed_in() ? TABS[static_cast<std::size_t>(_tab)] : "Retry";
}

void ProfileScreen::choose(int tab) {
  _tab = tab;
  refresh();
}

void ProfileScreen::ask() {
  _is_asked = true;
  _cabin.account.ask(*this, ask::GetProfile{_who, _badges.version}, [this, who = _who](const auto& answer) {
    _is_asked = false;
    if (answer && answer->badges) _badges = *answer->badges;
    if (!_is_open) return;
    if (who != _who) return refresh();  // it is another's by now
    if (answer) {
      _profile = *answer;
      fill_pages();
      return _menus.refresh();
    }
    _is_refused = true;
    _cabin.tell_refusal(Errand::QUIET, answer.error());
    if (!is_own() && _menus.current_screen() == ScreenKey::PROFILE) _menus.back();
  });
}

void ProfileScreen::refresh() {
  const bool is_up = _cabin.is_signed_in();
  _is_refused = _is_refused && is_up;
  if (is_up && !_profile && !_is_asked && !_is_refused) ask();
  if (is_own() && (_standing != _cabin.state().me.standing || _hunt != hunt_mark(_cabin.state()))) fill_pages();
  _no_service->refresh(!is_up);
  _career->set_visible(is_up && _tab == CAREER);
  _badges_page->set_visible(is_up && _tab == BADGES);
  _account->set_visible(is_up && _tab == ACCOUNT);
  _account->refresh();
  fill_bar();
}

void ProfileScreen::fill_bar() {
  SG& sg = _menus.sg;
  const bool is_up = _cabin.is_signed_in();
  const std::string& name = is_own() ? _cabin.state().me.name : _who;
  _port->clear();
  _port->add(captain_porthole(sg, 42.0, name, _standing));
  _rename->set_visible(is_own() && is_up && !sg.phone());
  for (const int tab : {CAREER, BADGES, ACCOUNT}) _tabs->tab(tab).set_disabled(!is_up);
  _tabs->tab(ACCOUNT).set_visible(is_own());
  if (_profile && !_badges.list.empty()) {
    _tabs->tab(BADGES).set_text(fmt::format("ACHIEVEMENTS {} / {}", _profile->earned.size(), _badges.list.size()));
  }
  // The name has what the others leave.
  _name->set_text(name);
  double room = sg.generic_page().size.x;
  for (const auto& other : _bar->children()) {
    if (other->takes_room()) room -= (other.get() == _name ? 0.0 : other->min_size().x) + sg.whole(10.0);
  }
  _name->fit(std::max(LEAST_NAME, room / sg.K()), {TextRole::TITLE, TextRole::HEAD, TextRole::SUB, TextRole::SMALL});
}

void ProfileScreen::fill_pages() {
  const Profile profile = _profile.value_or(Profile());
  _standing = is_own() ? _cabin.state().me.standing : profile.standing;
  _hunt = is_own() ? hunt_mark(_cabin.state()) : std::nullopt;
  const std::vector<Rival> none;  // of another's: "you" would mean him
  _career->fill({profile.br, profile.quick, _standing, is_own() ? profile.rivals : none, _hunt});
  _badges_page->fill(_profile ? badges_of(profile, _badges.list, is_own() ? _new : std::set<std::string>())
                              : std::vector<Badge>());
}

}  // namespace kav
