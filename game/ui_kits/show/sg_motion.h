// How menus move. With the motion of the Ui's tweens off, everything is at its end at once, and what follows runs at
// once.
#pragma once

#include "engine/show/ui/ui.h"
#include "game/ui_kits/show/kav_sg.h"

namespace kav {

using Group = std::vector<engine::Control*>;  // moves as one

// A screen's parts come up one after another. Until all have, `box` takes no input.
void rise(engine::Ui& ui, const SG& sg, const std::vector<Group>& groups, engine::Control* box = nullptr);
// They fade, then `then` runs once, whether they still exist or not, but never when its owner has gone.
void fall(engine::Ui& ui, const Group& controls, engine::Control& owner, std::function<void()> then);

void pop(engine::Ui& ui, engine::Control& card, engine::Control* scrim = nullptr);  // a dialog opens
void slam(engine::Ui& ui, engine::Control& control);                                // drops into its place
void breathe(engine::Ui& ui, engine::Control& glow);                                // for as long as it lives

// A badge that was just won grows into its place, then its tag shows. Until then it waits, small and without a tag.
void unlock_ready(engine::Ui& ui, engine::Control& badge, engine::Control* tag = nullptr);
void unlock(engine::Ui& ui, engine::Control& badge, engine::Control* tag = nullptr);

// Runs through the numbers, behind a prefix such as "+". With 0 seconds it only ends the count that still runs there,
// so numbers that change both ways are always written by this.
void count_to(engine::Ui& ui, engine::Label& label, std::int64_t from, std::int64_t to, double seconds = 0.4,
              std::string prefix = {});

}  // namespace kav
