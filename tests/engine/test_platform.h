// A machine that counts what it is asked for, and is what a test sets.
#pragma once

#include <vector>

#include "engine/platform.h"

namespace engine {

class TestPlatform final : public Platform {
 public:
  bool copy(const std::string& text) override {
    clipboard = text;
    return true;
  }
  std::optional<Screen> handheld_screen() const override { return screen; }
  void vibrate(double ms, double strength) override { vibrations.push_back({ms, strength}); }

  std::vector<std::string> pages;  // opened
  std::string clipboard;
  std::optional<Screen> screen;
  std::vector<std::array<double, 2>> vibrations;  // ms and strength

 private:
  bool open_browser(const std::string& address) override {
    pages.push_back(address);
    return true;
  }
};

}  // namespace engine
