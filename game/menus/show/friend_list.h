// A captain's friends and whoever else wants something of him or he of them, each with what can be done about it.
#pragma once

#include "game/menus/show/party_invites.h"

namespace kav {

class FriendList final : public engine::Column {
 public:
  FriendList(Cabin& cabin, const NextVoyage& voyage, PartyInvites& invites);

  void refresh(double width_pt);
  void frame();
  const std::string& first() const { return _first; }  // the name of what gets the focus

  engine::Signal<const std::string&> chosen;  // a captain
  engine::Signal<engine::Control&> moved;     // a line that has only just come to lie where it is

 private:
  enum class Deed { JOIN, REFUSE, ACCEPT, DECLINE, CANCEL, INVITE, INVITED, KICK, UNBLOCK };
  struct DeedRow;
  static const engine::ByKind<Deed, DeedRow> DEEDS;

  struct Line {
    std::string name;
    std::string_view glyph, words = {};  // what he does
    bool stands_out = false;
    std::vector<Deed> deeds = {};
    bool operator==(const Line&) const = default;
  };
  struct Section {
    std::string_view title;
    std::vector<Line> lines;
    bool operator==(const Section&) const = default;
  };
  std::vector<Section> sections() const;
  Line line_of(const Friend& one) const;
  void add_line(engine::Control& grid, const Line& line);
  void act(Deed deed, const std::string& name);

  Cabin& _cabin;
  const NextVoyage& _voyage;
  PartyInvites& _invites;
  std::vector<Section> _shown;
  bool _rests = false;  // the service hasn't answered yet
  std::string _first;
  bool _is_new = false;                         // and not yet laid out
  std::map<std::string, engine::Vec2> _places;  // of the lines
};

}  // namespace kav
