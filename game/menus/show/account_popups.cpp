#include "game/menus/show/account_popups.h"

#include "engine/text.h"
#include "game/ui_kits/show/formats.h"

namespace kav {
namespace {

constexpr std::string_view RICHES_GO = "Your coins and skins go with it.";

std::string riches_go(const AccountMe& me) {
  const bool has_looks = std::ranges::any_of(me.owned, [](const std::string& look) { return look != "classic"; });
  return has_looks || (me.coins && me.coins->total() != 0) ? std::string(RICHES_GO) : "";
}

// --- a device's code

void show_code(Cabin& cabin, const ask::LinkCode::Reply& code) {
  PopupScreen& popup = cabin.menus.popup();
  if (!popup.is_open("link")) return;
  const auto left_s = std::make_shared<double>(static_cast<double>(code.ttl_s));
  cabin.menus.ask({.id = "link_code",
                   .title = "LINK A DEVICE",
                   .big = fmt_link_code(code.code),
                   .line = "Enter it on your other device",
                   .time = fmt_time(*left_s),
                   .buttons = {{.text = "DONE", .kind = ButtonKind::PRIMARY}},
                   .frame = [&popup, left_s](double dt) {
                     *left_s -= dt;
                     *left_s > 0.0 ? popup.write(&Popup::time, fmt_time(*left_s)) : popup.finish("link_code");
                   }});
}

void redeem(Cabin& cabin, const std::string& code, bool replace) {
  if (code.empty()) return cabin.tell_refusal(Errand::LINK, {.err = "code_bad"});
  const auto linked = [&cabin](const SignedIn&) {
    for (const std::string_view id : {"link_enter", "replace"}) cabin.menus.popup().finish(id);
  };
  cabin.want(Errand::LINK, ask::Redeem{.code = code, .replace = replace}, linked,
             [&cabin, code](const AccountRefusal& refusal) {
               if (refusal.err != "has_account") return;
               ask_to_replace(cabin, refusal.name, "LINK", [&cabin, code] { redeem(cabin, code, true); });
             });
}

void enter_code(Cabin& cabin) {
  const auto link = [&cabin] {
    std::string code = cabin.menus.popup().typed();
    std::erase_if(code, [](char c) { return c == ' ' || c == '-'; });
    redeem(cabin, code, false);
  };
  cabin.menus.ask(
      {.id = "link_enter",
       .title = "LINK A DEVICE",
       .line = "Enter the code that your other device shows",
       .field = Popup::Field{.placeholder = "Code", .submitted = [link](const std::string&) { link(); }},
       .buttons = {{.text = "LINK", .press = link, .kind = ButtonKind::PRIMARY, .stays = true}, {.text = "CLOSE"}}});
}

}  // namespace

void link_device(Cabin& cabin) {
  const auto show = [&cabin] {
    cabin.want(Errand::LINK, ask::LinkCode(), [&cabin](const auto& code) { show_code(cabin, code); });
  };
  cabin.menus.ask({.id = "link",
                   .title = "LINK A DEVICE",
                   .buttons = {{.text = "SHOW A CODE", .press = show, .stays = true},
                               {.text = "ENTER A CODE", .press = [&cabin] { enter_code(cabin); }, .stays = true},
                               {.text = "CLOSE"}}});
}

void ask_to_replace(Cabin& cabin, const std::string& other, std::string yes, std::function<void()> replace) {
  const AccountMe& me = cabin.state().me;
  cabin.menus.ask({.id = "replace",
                   .title = fmt::format("USE CAPTAIN {} HERE?", engine::raised(other)),
                   .line = me.name + (me.devices > 1 ? " leaves this device." : " will be deleted."),
                   .line2 = riches_go(me),
                   .buttons = {{.text = std::move(yes), .press = std::move(replace), .stays = true, .name = "Replace"},
                               {.text = "CANCEL", .kind = ButtonKind::PRIMARY}},
                   .focus = 1,
                   .lock_s = Popup::ASKS_UNBIDDEN});
}

// --- what can't be undone

void sign_out_others(Cabin& cabin) {
  const auto sign_out = [&cabin] {
    cabin.want(Errand::DEVICES, ask::SignOutOthers(), [&cabin](const Done&) {
      cabin.menus.popup().finish("signout");
      cabin.menus.tell("Done");
    });
  };
  cabin.menus.ask({.id = "signout",
                   .title = "SIGN OUT OTHER DEVICES?",
                   .buttons = {{.text = "SIGN OUT", .press = sign_out, .stays = true},
                               {.text = "KEEP", .kind = ButtonKind::PRIMARY}},
                   .focus = 1,
                   .lock_s = Popup::ASKS_UNBIDDEN});
}

void delete_captain(Cabin& cabin) {
  const auto go = [&cabin] {
    cabin.want(Errand::DEVICES, ask::Delete(), [&cabin](const Done&) { cabin.menus.show(ScreenKey::TITLE); });
  };
  const AccountMe& me = cabin.state().me;
  cabin.menus.ask({.id = "delete",
                   .title = fmt::format("DELETE CAPTAIN {}?", engine::raised(me.name)),
                   .line = "Stats, friends and achievements are removed for good.",
                   .line2 = riches_go(me),
                   .buttons = {{.text = "DELETE", .press = go, .kind = ButtonKind::DANGER, .stays = true},
                               {.text = "KEEP", .kind = ButtonKind::PRIMARY}},
                   .focus = 1,
                   .lock_s = Popup::ASKS_UNBIDDEN});
}

// --- others' names

void report_name(Cabin& cabin) {
  const auto report = [&cabin] {
    const std::string name(engine::trimmed(cabin.menus.popup().typed()));
    if (name.empty()) return cabin.tell_refusal(Errand::REPORT, {.err = "not_found"});
    ask::Report what;
    what.name = name;
    cabin.want(Errand::REPORT, what, [&popup = cabin.menus.popup()](const Done&) {
      if (popup.is_open("report")) popup.thank("Reported");
    });
  };
  cabin.menus.ask(
      {.id = "report",
       .title = "REPORT A NAME",
       .field = Popup::Field{.placeholder = "Captain name", .submitted = [report](const std::string&) { report(); }},
       .buttons = {{.text = "REPORT", .press = report, .kind = ButtonKind::PRIMARY, .stays = true},
                   {.text = "CLOSE"}}});
}

}  // namespace kav
