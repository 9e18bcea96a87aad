#include "game/account/account_book.h"

namespace kav {
namespace {

constexpr std::size_t MOST_ADDED = 5;
constexpr std::string_view RULES_NOTE = "hunt_rules";

template <class T>
bool put(T& to, const std::type_identity_t<T>& value) {
  if (to == value) return false;
  to = value;
  return true;
}

// Of what boards show of a captain.
bool is_same(const std::optional<Standing>& a, const std::optional<Standing>& b) {
  if (!a || !b) return a.has_value() == b.has_value();
  return a->places == b->places && a->need == b->need && a->idle == b->idle && a->matches == b->matches;
}

}  // namespace

void AccountBook::set_link(AccountLink link, const std::string& why, bool is_signed_in) {
  bool is_new = put(_state.link, link);
  is_new |= put(_state.why, why);
  is_new |= put(_state.is_signed_in, is_signed_in);
  if (is_new) _changed.emit(AccountNews::LINK);
  if (link != AccountLink::UP) set_others({});  // nobody knows what they do now
}

void AccountBook::set_device(const DeviceRecord& device) {
  _state.device = device.state;
  _state.pending = device.pending;
  _state.last_name = device.name;
  AccountMe me;
  if (device.state == DeviceRecord::State::OK) {
    me = _state.me;
    me.name = device.name;
    me.code = device.code;
  }
  if (put(_state.me, me)) _changed.emit(AccountNews::ME);
}

void AccountBook::set_sign_in(const SignInState& sign_in) {
  if (put(_state.sign_in, sign_in)) _changed.emit(AccountNews::SIGN_IN);
}

// --- the captain ----------------------------------------------------------------------------------------------------

void AccountBook::apply(const AccountSync& sync) {
  // All of it first: whoever hears of one thing may look at another.
  const bool new_me = put(_state.me, sync.me);
  bool new_match = false;
  for (const MatchGains& match : sync.added) new_match |= add_match(match);
  const bool new_boards = spoil([&](const KnownBoard& known) {
    return !is_same(known.board.me, sync.me.standing) && !is_same(known.before, sync.me.standing);
  });
  if (new_me) _changed.emit(AccountNews::ME);
  set_others(sync);
  if (new_match) _changed.emit(AccountNews::ADDED);
  if (new_boards) _changed.emit(AccountNews::BOARDS);
  if (_state.hunt && sync.me.hunt && put(_state.hunt->me, *sync.me.hunt)) _changed.emit(AccountNews::HUNT);
}

void AccountBook::set_others(const AccountSync& sync) {
  bool new_friends = put(_state.friends, sync.friends);
  new_friends |= put(_state.requests_in, sync.requests_in);
  new_friends |= put(_state.requests_out, sync.requests_out);
  new_friends |= put(_state.blocked, sync.blocked);
  const bool new_party = put(_state.party, sync.party), new_invites = put(_state.invites, sync.invites);
  if (new_friends) _changed.emit(AccountNews::FRIENDS);
  if (new_party) _changed.emit(AccountNews::PARTY);
  if (new_invites) _changed.emit(AccountNews::INVITES);
}

void AccountBook::rename(const ask::Rename::Reply& name) {
  _state.me.name = name.name;
  _state.me.name_wait_s = name.wait_s;
  _changed.emit(AccountNews::ME);
}

void AccountBook::forget_captain() {
  const bool had_shop = _state.shop.has_value(), had_hunt = _state.hunt.has_value();
  const bool had_boards = std::ranges::any_of(_state.boards, &std::optional<KnownBoard>::has_value);
  _state.me = {};
  _state.added.clear();
  _state.boards = {};
  _state.shop.reset();
  _state.hunt.reset();
  SignInState sign_in = _state.sign_in;
  sign_in.linked.clear();
  _changed.emit(AccountNews::ME);
  if (had_boards) _changed.emit(AccountNews::BOARDS);
  if (had_shop) _changed.emit(AccountNews::SHOP);
  if (had_hunt) _changed.emit(AccountNews::HUNT);
  set_sign_in(sign_in);
}

// --- matches and boards
// -----------------------------------------------------------------------------------------------

void AccountBook::add(const MatchGains& match) {
  if (!add_match(match)) return;
  _changed.emit(AccountNews::ADDED);
  _changed.emit(AccountNews::BOARDS);
}

// False when it was there already.
bool AccountBook::add_match(const MatchGains& match) {
  std::vector<MatchGains>& added = _state.added;
  if (match.match.empty() || std::ranges::count(added, match) > 0) return false;
  std::erase_if(added, [&](const MatchGains& old) { return old.match == match.match; });
  added.push_back(match);
  if (added.size() > MOST_ADDED) added.erase(added.begin());
  if (match.mode == Mode::BR) spoil([](const KnownBoard&) { return true; });
  return true;
}

void AccountBook::keep(Ranking board, const Leaderboard& page, const std::optional<Standing>& before) {
  _state.boards[index_of(board)] = {page, _clock.millis(), false, before};
  _changed.emit(AccountNews::BOARDS);
}

void AccountBook::spoil_boards() {
  if (spoil([](const KnownBoard&) { return true; })) _changed.emit(AccountNews::BOARDS);
}

bool AccountBook::spoil(const std::function<bool(const KnownBoard&)>& which) {
  bool any = false;
  for (std::optional<KnownBoard>& known : _state.boards) {
    if (known && !known->is_stale && which(*known)) any = known->is_stale = true;
  }
  return any;
}

// --- shop and hunt
// ----------------------------------------------------------------------------------------------------

void AccountBook::keep(const Catalogue& shop) {
  _state.shop = shop;
  _state.hunt = shop.hunt;
  refresh_hunt();
  _changed.emit(AccountNews::SHOP);
  _changed.emit(AccountNews::HUNT);
}

void AccountBook::keep(const ask::HuntRules::Reply& rules) {
  if (rules.version <= 0 || rules.text.empty()) return;
  _file.set_note(RULES_NOTE, engine::to_value(rules));
  refresh_hunt();
  _changed.emit(AccountNews::HUNT);
}

// Rules count for the hunt that they were written for.
void AccountBook::refresh_hunt() {
  const auto rules = engine::from_value<ask::HuntRules::Reply>(_file.note(RULES_NOTE));
  const bool is_right = _state.hunt && rules.version == _state.hunt->rules_version;
  _state.hunt_rules = is_right ? rules.text : "";
}

}  // namespace kav
