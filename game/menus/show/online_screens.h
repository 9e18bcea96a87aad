// The way to a server as the menus show it: which match and under which name, another server for those who have one,
// and two cards for while the way is on and for when it ended.
#pragma once

#include "game/menus/show/party_line.h"
#include "game/online/online_flow.h"

namespace kav {

class ConnectScreen final : public MenuScreen, public engine::Listener {
 public:
  ConnectScreen(MenuLayer& menus, Cabin& cabin, NextVoyage& voyage, std::string progress_path)
      : MenuScreen(menus), _cabin(cabin), _voyage(voyage), _progress_path(std::move(progress_path)) {}

  void build(engine::Control& root) override;
  void fill() override;
  void refresh() override;
  void close() override;
  void frame(double dt) override;
  bool input(const engine::InputEvent& event) override;
  std::string_view first_focus() const override { return "SetSail"; }

 private:
  struct Card {
    Mode mode;
    SgCardButton* button;
    engine::Control* tick;
    SgChip *waiting, *sailing;
    engine::Control *soon, *own;  // what the captain has come to in such matches
    SgLabel *place, *kd;
  };
  void add_card(engine::Control& row, Mode mode);
  void ask_for_career();
  void fill_career();
  void fill_harbours();
  void choose_server();
  void sail();

  Cabin& _cabin;
  NextVoyage& _voyage;
  OnlineFlow& _online = _cabin.online;
  const std::string _progress_path;  // of the lessons
  std::string _name;                 // for whoever has no account
  bool _has_asked = false;           // the account, since the screen was opened
  std::optional<CareerTotals> _quick;
  std::vector<Card> _cards;
  Mode _marked = Mode::BR;
  SgChipButton* _server = nullptr;
  engine::Control* _own_mark = nullptr;  // a dot before the server's name
  engine::Control* _captain = nullptr;
  SgField* _field = nullptr;
  PartyLine* _party = nullptr;  // in its place where there are accounts
  SgButton* _go = nullptr;
  SgPill* _hint = nullptr;  // why he can't sail yet, or else the nudge
  std::string_view _nudge;  // to the lessons, for whoever hasn't been through them
  SgButton* _lessons = nullptr;
  double _held_s = -1.0;  // the chip with the server; −1: it isn't
};

// Another server than the game's own, typed or one of the last.
class ServerScreen final : public MenuScreen {
 public:
  ServerScreen(MenuLayer& menus, OnlineFlow& online) : MenuScreen(menus), _online(online) {}

  void build(engine::Control& root) override;
  void fill() override;
  bool is_popup() const override { return true; }

 private:
  void use(std::string_view address);

  OnlineFlow& _online;
  engine::Control* _card = nullptr;
  engine::Control* _recent = nullptr;
  SgField* _field = nullptr;
  SgLabel* _fault = nullptr;
};

class JoiningScreen final : public MenuScreen {
 public:
  JoiningScreen(MenuLayer& menus, const OnlineFlow& online) : MenuScreen(menus), _online(online) {}

  void build(engine::Control& root) override;
  void frame(double dt) override;

 private:
  const OnlineFlow& _online;
  SgLabel *_title = nullptr, *_status = nullptr, *_hint = nullptr;
};

class NetErrorScreen final : public MenuScreen {
 public:
  NetErrorScreen(MenuLayer& menus, const OnlineFlow& online) : MenuScreen(menus), _online(online) {}

  void build(engine::Control& root) override;
  void fill() override;
  void frame(double) override { fill(); }  // what is known at first may turn out otherwise

 private:
  const OnlineFlow& _online;
  SgLabel *_title = nullptr, *_text = nullptr, *_detail = nullptr, *_instead = nullptr;
  SgButton *_retry = nullptr, *_menu = nullptr;
};

// What its card says of an error.
struct ErrorWords {
  std::string title, text, detail;  // "": the line is left out
  std::string retry, leave;         // "": there is no such button
};
ErrorWords error_words(const OnlineError& error);

}  // namespace kav
