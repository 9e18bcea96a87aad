// One screen of the menus.
//
// It is built when it is first shown, and again when the canvas has changed since. So what it knows lies in its own
// members, and `fill` writes it into whatever pieces there are.
#pragma once

#include "game/ui_kits/show/sg_motion.h"

namespace kav {

class MenuLayer;

// What lies behind a screen.
struct Still {
  std::string_view name;
  double zoom = 1.0, align = 0.5;
};

class MenuScreen {
 public:
  explicit MenuScreen(MenuLayer& menus) : _menus(menus) {}
  virtual ~MenuScreen() = default;

  virtual void build(engine::Control& root) = 0;  // into an empty root, as large as the canvas
  virtual void fill() {}                          // it is about to be shown
  virtual void frame(double /*dt*/) {}            // while it is shown, in real seconds
  // What the player does, before its controls hear of it. True: nobody else needs to.
  virtual bool input(const engine::InputEvent& /*event*/) { return false; }
  virtual bool back() { return false; }  // false: where that leads is the game's business
  virtual void close() {}                // another one is shown, or none

  virtual std::optional<Still> still() const { return Still{"harbour"}; }  // none: the match
  virtual bool guarded() const { return false; }                           // from the tap that opened it

  // What comes up one after the other as it opens.
  const std::vector<Group>& rising() const { return _rising; }

 protected:
  MenuLayer& _menus;
  std::vector<Group> _rising;
};

}  // namespace kav
