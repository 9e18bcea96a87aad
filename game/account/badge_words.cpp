#include "game/account/badge_words.h"

namespace kav {

const std::vector<BadgeWords>& badge_words() {
  static const std::vector<BadgeWords> WORDS{
      {"first_blood", "First Broadside", "Send a ship down with your cannons"},
      {"boarder", "Over the Rail", "Win a fight on another captain's deck"},
      {"repel", "Not On My Deck", "Win a fight on your own deck"},
      {"cut_free", "Loose Again", "Cut the last line that holds you"},
      {"level2", "Fresh Planks", "Sail a Level 2 ship"},
      {"level3", "Violet Canvas", "Sail a Level 3 ship"},
      {"gold_ship", "All That Glitters", "Sail a Level 4 ship"},
      {"gold_rush", "In a Hurry", "Sail a Level 4 ship within 8 minutes"},
      {"win_quick", "Last Sail Standing", "Win a Quick Match"},
      {"win_br", "Crowned by the Tide", "Win a Battle Royale"},
      {"podium", "Among the Best", "End a match among the first three"},
      {"regular", "Sea Legs", "Sail 10 matches"},
      {"old_salt", "Salt in the Beard", "Sail 100 matches"},
      {"rival_sunk", "Full Graveyard", "Sink 25 ships"},
      {"no_friends", "Sorry, Mate", "Sink a friend"},
      {"nemesis", "It Is Personal", "Sink the same friend 5 times"},
      {"giant_slayer", "Small but Loud", "Sink a ship of a higher level"},
      {"clean_sweep", "Five of a Kind", "Sink 5 ships in one match"},
      {"captain_hunter", "Hat Trick", "Sink 3 ships in one match"},
      {"sharpshooter", "Steady Gunner", "Hit 20 times with cannons in one match"},
      {"ramming_speed", "Brakes? What Brakes?", "Wreck a ship by ramming it"},
      {"untouched", "Dry Powder", "Be among the first five without being hit by a cannon"},
      {"pacifist", "Gentle Waves", "Be among the first five without sinking anybody"},
      {"iron_shield", "Thick Skin", "Let shields take 5,000 damage"},
      {"shipwright", "Hammer and Tar", "Mend 5,000 of your hull"},
      {"treasure_hunter", "Finders Keepers", "Open 100 chests"},
      {"legendary_find", "Pure Gold", "Find a Level 4 item"},
      {"hooked", "Gone Fishing", "Land 25 harpoons"},
      {"top_of_party", "First Among Friends", "End above a party of 3 or more"},
      {"full_house", "All Aboard", "Sail in a party of 4 or more"},
  };
  return WORDS;
}

}  // namespace kav
