#include "game/menus/show/hunt.h"

#include <fmt/chrono.h>

#include "engine/text.h"
#include "game/ui_kits/show/sg_layout.h"
#include "game/ui_kits/show/sg_marks.h"

namespace kav {
namespace {

using engine::Align;
using engine::Lie;

constexpr std::int64_t MINUTE_S = 60;

// The rules' second paragraph is what whoever joins declares. Without one nobody can.
struct RulesText {
  std::string body, declaration;
};
RulesText split(std::string_view text) {
  const std::size_t first = text.find("\n\n");
  if (first == text.npos) return {std::string(text), ""};
  const std::string_view rest = text.substr(first + 2);
  const std::size_t second = std::min(rest.find("\n\n"), rest.size());
  return {std::string(text.substr(0, first)) + std::string(rest.substr(second)),
          std::string(engine::trimmed(rest.substr(0, second)))};
}

std::string task_text(const Hunt& hunt) { return fmt::format("{} WINS › KRAKEN", hunt.goal); }

}  // namespace

HuntView hunt_view(const AccountState& state) {
  if (!state.hunt || state.hunt_rules.empty() || !state.has_captain()) return HuntView::NONE;
  const Hunt& hunt = *state.hunt;
  if (hunt.state == "over") return HuntView::OVER;
  if (hunt.me.place) return HuntView::WON;
  if (hunt.full) return HuntView::FULL;
  return hunt.me.joined ? HuntView::IN : HuntView::OUT;
}

// As long as there is time enough to win it.
bool should_tell(const AccountState& state, std::optional<std::int64_t> now) {
  return state.is_signed_in && hunt_view(state) == HuntView::OUT && state.hunt->is_offered && !state.hunt->me.seen &&
         now && state.hunt->until - *now >= WEEK_S;
}

std::string count_text(std::int64_t wins, std::int64_t goal) {
  return fmt::format("{} / {}", engine::clamp<std::int64_t>(wins, 0, std::max<std::int64_t>(goal, 0)), goal);
}

std::string left_text(std::int64_t until, std::optional<std::int64_t> now, LeftForm form) {
  const std::string day = fmt::format("{:%F}", fmt::gmtime(static_cast<std::time_t>(until - 1)));
  return fmt_left(now ? until - *now : WEEK_S, day, form);
}

// --- the guide --------------------------------------------------------------------------------------------------

void HuntGuide::frame(double dt) {
  const auto screen = _cabin.menus.current_screen();
  _was_elsewhere = _was_elsewhere || (screen && screen != ScreenKey::TITLE && screen != ScreenKey::POPUP);
  follow_rules();
  _second += dt;
  if (_second < 1.0) return;
  _second = 0.0;
  if (may_offer()) offer();
}

// At once: nobody joins by rules that he hasn't seen, or a hunt that is gone.
void HuntGuide::follow_rules() {
  PopupScreen& popup = _cabin.menus.popup();
  const AccountState& state = _cabin.state();
  if (!popup.is_open("hunt_rules")) return;
  if (!state.hunt) return popup.finish("hunt_rules");
  if (state.hunt_rules != _rules || hunt_view(state) != _view) show_rules();
}

bool HuntGuide::may_offer() const {
  return !_is_offered && !_was_elsewhere && _cabin.menus.current_screen() == ScreenKey::TITLE &&
         should_tell(_cabin.state(), _cabin.account.now());
}

void HuntGuide::offer() {
  _is_offered = true;
  const Hunt& hunt = *_cabin.state().hunt;
  _cabin.menus.ask(
      {.id = "hunt",
       .title = std::string(HUNT_NAME),
       .say = "Battle Royale",
       .content = [this](engine::Box& column) { add_prize(column); },
       .line = task_text(hunt),
       .line2 = "Until " + left_text(hunt.until, {}),
       .buttons = {{.text = "JOIN", .press = [this] { show_rules(); }, .kind = ButtonKind::GHOST, .name = "HuntIsOn"},
                   {.text = "OK", .kind = ButtonKind::PRIMARY}},
       .focus = 1,
       .lock_s = Popup::ASKS_UNBIDDEN,
       .closed = [this] { _cabin.account.ask(ask::SeeHunt()); }});
}

// For who doesn't know the look by its name.
void HuntGuide::add_prize(engine::Box& column) const {
  SG& sg = _cabin.menus.sg;
  SgShopArt art(sg);
  auto& well = column.make<SgWell>(sg, 0.0, engine::Sides::all(6.0f), "Prize");
  well.set_min_size({0.0f, sg.px(sg.fd(104.0, 132.0))});
  well.make<engine::Picture>(art.close(still_of(HUNTED_LOOK, SHIP_PART)));
}

void HuntGuide::show_rules() {
  const AccountState& state = _cabin.state();
  _rules = state.hunt_rules;
  _view = hunt_view(state);
  if (_view == HuntView::NONE) return;
  RulesText rules = split(_rules);
  const bool can_join = _view == HuntView::OUT && !rules.declaration.empty();
  const Hunt& hunt = *state.hunt;
  Popup popup{.id = "hunt_rules",
              .title = std::string(HUNT_NAME),
              .say = hunt.me.joined ? count_text(hunt.me.wins, hunt.goal) : task_text(hunt),
              .sub = "Until " + fmt_local(hunt.until - MINUTE_S,  // of its last day
                                          local_zone(_cabin.account.now().value_or(hunt.until))),
              .line = can_join ? rules.declaration : "",
              .text = can_join ? std::move(rules.body) : _rules};
  if (can_join) {
    popup.buttons.push_back(
        {.text = "JOIN", .press = [this] { join(); }, .kind = ButtonKind::PRIMARY, .stays = true, .name = "HuntJoin"});
    popup.lock_s = Popup::ASKS_UNBIDDEN;
  }
  popup.buttons.push_back({.text = can_join ? "BACK" : "CLOSE", .kind = ButtonKind::GHOST});
  _cabin.menus.ask(std::move(popup));
}

// The popup then shows the captain as one of the hunters, or rules that have changed meanwhile.
void HuntGuide::join() {
  if (!_cabin.is_signed_in()) return _cabin.menus.popup().write(&Popup::status, NO_SERVICE);
  if (_view != HuntView::OUT) return;  // new rules are on their way
  _cabin.want(Errand::HUNT, ask::JoinHunt{_cabin.state().hunt->rules_version}, {}, [this](const auto& refusal) {
    if (refusal.err == "rules") _cabin.account.ask(ask::HuntRules());
    _cabin.account.ask(ask::GetShop());
  });
}

// --- its page ---------------------------------------------------------------------------------------------------

SgStage::Look HuntScreen::on_stage(const ShopView& /*view*/) const {
  const std::string look(HUNTED_LOOK);
  return {.themes = {known_look(look)}, .pictures = {picture(look, SHIP_PART)}};
}

void HuntScreen::fill_card(SgCard& card, const ShopView& view, const ShopView* /*before*/) {
  SG& sg = _menus.sg;
  const AccountState& state = _counter.cabin.state();
  const HuntView now = hunt_view(state);
  auto& column = card.body().make<engine::Column>(sg.whole(10.0));
  const TextLook centred{.align = Align::CENTER, .lines = 0};
  if (!can_be_seen(now)) {
    column.make<SgLabel>(sg, "This hunt is over", TextRole::SUB, SG::LAB, centred);
    return;
  }
  const Hunt& hunt = *state.hunt;
  column.make<SgLabel>(sg, "Battle Royale", TextRole::LAB, SG::LAB, centred);
  column.make<SgLabel>(sg, task_text(hunt), TextRole::HEAD, SG::WHITE, centred)
      .fit(sg.fd(272.0, 332.0), {TextRole::HEAD, TextRole::SUB});
  if (now == HuntView::FULL) {
    column.make<SgLabel>(sg, fmt::format("{} WON", hunt.prizes), TextRole::SUB, SG::TXT, centred);
  } else if (hunt.left) {
    column.make<SgLabel>(sg, fmt::format("{} LEFT", std::max<std::int64_t>(0, *hunt.left)), TextRole::SUB, SG::LAB,
                         centred);
  }
  if (now == HuntView::OUT || now == HuntView::IN) {
    column.make<SgTimeTag>(sg, left_text(hunt.until, _counter.cabin.account.now()));
  }
  column.make<Spacer>();
  if (now == HuntView::WON && *hunt.me.place > 0) {
    column.make<SgLabel>(sg, fmt::format("#{}", *hunt.me.place), TextRole::HERO, SG::CREAM, centred);
  } else if (hunt.me.joined) {
    auto& row = column.make<engine::Row>(sg.whole(10.0));
    const double share = static_cast<double>(hunt.me.wins) / static_cast<double>(std::max<std::int64_t>(hunt.goal, 1));
    row.make<SgMeter>(sg, share).set_expand(1.0, 0.0);
    row.make<SgLabel>(sg, count_text(hunt.me.wins, hunt.goal), TextRole::SUB, SG::WHITE);
  }
  const bool joins = now == HuntView::OUT;
  auto& rules = column.make<SgButton>(sg, joins ? "JOIN" : "RULES",
                                      ButtonLook{.kind = joins ? ButtonKind::PRIMARY : ButtonKind::GHOST}, "HuntRules");
  rules.set_quiet(joins && !view.is_live);
  rules.pressed.connect([this] { _guide.show_rules(); });
}

}  // namespace kav
