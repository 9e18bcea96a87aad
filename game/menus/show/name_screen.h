// The card on which a player becomes a captain: he takes the name that stands there, writes another, or types a code
// that brings a captain here whom he has on another device. A captain changes his name on it.
#pragma once

#include "game/menus/show/cabin.h"

namespace kav {

class SgButton;
class SgField;
class SgLabel;
class SgPopup;

class NameScreen final : public MenuScreen, public engine::Listener {
 public:
  NameScreen(MenuLayer& menus, Cabin& cabin) : MenuScreen(menus), _cabin(cabin) {}

  void build(engine::Control& root) override;
  void fill() override;
  void refresh() override;
  void frame(double dt) override;
  bool back() override;
  void close() override;
  bool refuse(std::string_view words) override;
  bool is_popup() const override { return true; }
  std::string_view first_focus() const override { return _cabin.was_signed_out() ? "NameOther" : "NameSave"; }

 private:
  enum class Task { NONE, NAME, CODE, RENAME };  // NONE: it is closed
  void begin(Task task);
  void suggest(const std::string& hint);
  void submit();
  std::string status() const;

  Cabin& _cabin;
  Task _task = Task::NONE;
  std::string _text, _refusal;
  std::string _suggested;  // waits until the field isn't written in; "": nothing does
  bool _edited = false;    // by the player, since a name was last put there
  double _waited_s = 0.0;  // for the link, until it was there

  SgPopup* _card = nullptr;
  SgField* _field = nullptr;
  SgLabel *_words = nullptr, *_status = nullptr;
  SgButton *_new = nullptr, *_other = nullptr, *_sign_in = nullptr, *_save = nullptr;
};

}  // namespace kav
