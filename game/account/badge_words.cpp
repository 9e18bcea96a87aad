#include "game/account/badge_words.h"

namespace kav {

const std::vector<BadgeWords>& badge_words() {
  static const std::vector<BadgeWords> WORDS{
      {"first_blood", "First Blood", "Sink a ship with your cannons"},
      {"boarder", "Boarding Party", "Win a deck battle you started"},
      {"repel", "Repel Boarders", "Win a deck battle on your own deck"},
      {"cut_free", "Cut Free", "Cut the last line holding you"},
      {"level2", "New Timbers", "Reach a Level 2 ship"},
      {"level3", "Purple Sails", "Reach a Level 3 ship"},
      {"gold_ship", "Gold Ship", "Reach a Level 4 ship"},
      {"gold_rush", "Gold Rush", "Reach Level 4 in 8 minutes"},
      {"win_quick", "Last Ship Sailing", "Win a Quick Match"},
      {"win_br", "King of the Sea", "Win a Battle Royale"},
      {"podium", "Podium", "Finish in the top 3"},
      {"regular", "Regular", "Sail 10 matches"},
      {"old_salt", "Old Salt", "Sail 100 matches"},
      {"rival_sunk", "Rival Sunk", "Sink 25 ships"},
      {"no_friends", "No Friends at Sea", "Sink a friend"},
      {"nemesis", "Nemesis", "Sink the same friend 5 times"},
      {"giant_slayer", "Giant Slayer", "Sink a ship of a higher level"},
      {"clean_sweep", "Clean Sweep", "Sink 5 ships in one match"},
      {"captain_hunter", "Captain Hunter", "Sink 3 ships in one match"},
      {"sharpshooter", "Sharpshooter", "Land 20 cannon hits in one match"},
      {"ramming_speed", "Ramming Speed", "Wreck a ship by ramming"},
      {"untouched", "Untouched", "Top 5 without a cannon hit on you"},
      {"pacifist", "Pacifist", "Top 5 without sinking anyone"},
      {"iron_shield", "Iron Shield", "Absorb 5,000 damage with shields"},
      {"shipwright", "Shipwright", "Repair 5,000 hull"},
      {"treasure_hunter", "Treasure Hunter", "Open 100 crates and caches"},
      {"legendary_find", "Legendary Find", "Loot a Level 4 item"},
      {"hooked", "Hooked", "Land 25 harpoons"},
      {"top_of_party", "Top of the Party", "Finish above everyone in your party of 3 or more"},
      {"full_house", "Full House", "Sail a match with a party of 4 or more"},
  };
  return WORDS;
}

}  // namespace kav
