#include "game/rules/slot_key.h"

namespace kav {

// How the slots of a kind are written: where a ship has several, with their number between the two parts.
struct SlotForm {
  SlotKind kind;
  std::string_view before, after;
  int count;  // the most that any ship has
};
static constexpr std::array<SlotForm, engine::KINDS<SlotKind> - 1> FORMS = std::to_array<SlotForm>({
    {SlotKind::PORT, "p", "", 4},
    {SlotKind::STARBOARD, "s", "", 4},
    {SlotKind::HARPOON, "h", "", 4},
    {SlotKind::PLATING, "plating", "", 1},
    {SlotKind::CREW_ARMOR, "crew_armor", "", 1},
    {SlotKind::CAPTAIN_ARMOR, "captain_armor", "", 1},
    {SlotKind::SPYGLASS, "spyglass", "", 1},
    {SlotKind::CAPTAIN_WEAPON, "captain_weapon", "", 1},
    {SlotKind::CREW, "crew", "", 10},
    {SlotKind::CREW_WEAPON, "crew", "_weapon", 10},
    {SlotKind::SUPPLY, "", "", 4},
});

std::string to_text(SlotKey key) {
  for (const SlotForm& form : FORMS) {
    if (form.kind != key.kind || key.index < 0 || key.index >= form.count) continue;
    if (form.kind == SlotKind::SUPPLY) return std::string(word(static_cast<Supply>(key.index)));
    return form.count == 1 ? std::string(form.before) : fmt::format("{}{}{}", form.before, key.index, form.after);
  }
  return "";
}

}  // namespace kav
