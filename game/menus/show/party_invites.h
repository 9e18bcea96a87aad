// Invitations to parties. One that comes is asked about as soon as that disturbs nobody; whom the captain has invited
// himself is known for a while.
#pragma once

#include "game/menus/show/next_voyage.h"

namespace kav {

class PartyInvites final : public engine::Listener {
 public:
  PartyInvites(Cabin& cabin, NextVoyage& voyage);

  void frame(double dt);

  void join(const std::string& from);
  void decline(const std::string& from);  // and hears nothing more of him for some minutes

  void send(const std::string& to);
  bool is_sent(const std::string& to) const { return _sent.contains(to); }

 private:
  const Invite* from(const std::string& who) const;  // null: it has ended
  bool is_welcome() const;
  void ask(const Invite& invite);

  Cabin& _cabin;
  NextVoyage& _voyage;
  std::vector<std::string> _waiting;  // captains whose invitations haven't been shown yet
  double _time = 0.0, _calm_s = 0.0;
  std::map<std::string, double> _declined, _sent;  // until when, by captain
};

}  // namespace kav
