#include "game/account/correspondence.h"

#include <limits>

#include "game/account/service_link.h"

namespace kav {
namespace {

constexpr std::int64_t ANSWER_MS = 4000;

Correspondence::Answer failure(std::string_view err) { return tl::unexpected(AccountRefusal{.err = std::string(err)}); }

}  // namespace

void Correspondence::post(Letter letter) {
  letter.until_ms = _clock.millis() + ANSWER_MS;
  _letters.push_back(std::move(letter));
  if (_letters.back().kind != Letter::Kind::PLAYERS) send(_letters.back());
}

void Correspondence::send_waiting(bool is_signed_in) {
  for (std::size_t i = 0; i < _letters.size();) {  // whoever is answered may post another
    Letter& letter = _letters[i];
    std::string_view err;
    if (letter.id == 0) err = is_signed_in || std::ranges::count(ask::FOR_STRANGERS, letter.op) ? send(letter) : "auth";
    if (err.empty()) {
      ++i;
      continue;
    }
    const Letter failed = std::move(letter);
    _letters.erase(_letters.begin() + static_cast<std::ptrdiff_t>(i));
    failed.answered(failure(err));
  }
}

// Why it can't go, in a word; "" when it has.
std::string_view Correspondence::send(Letter& letter) {
  engine::Value record = letter.write();
  if (record.is_none()) return "file";
  letter.id = _last_id = _last_id == std::numeric_limits<int>::max() ? 1 : _last_id + 1;
  record.set("i", letter.id);
  record.set("op", letter.op);
  _sent_ms = _clock.millis();
  return _link.send(record) ? "" : "bad_request";
}

bool Correspondence::hear(const engine::Value& record) {
  const std::int64_t id = record["i"].integer();
  const auto found = std::ranges::find(_letters, id, &Letter::id);
  if (id == 0 || found == _letters.end()) return false;
  Letter letter = std::move(*found);
  _letters.erase(found);
  const Answer answer =
      record["ok"].boolean() ? Answer(record) : Answer(tl::unexpected(engine::from_value<AccountRefusal>(record)));
  if (letter.answered(answer)) return true;
  letter.id = 0;
  _letters.push_back(std::move(letter));
  if (_letters.back().kind != Letter::Kind::PLAYERS) send(_letters.back());
  return true;
}

bool Correspondence::has_waiting() const {
  return std::ranges::any_of(_letters, [](const Letter& letter) { return letter.kind == Letter::Kind::PLAYERS; });
}

std::vector<Correspondence::Letter> Correspondence::take(const std::function<bool(const Letter&)>& which) {
  const auto taken = std::stable_partition(_letters.begin(), _letters.end(), std::not_fn(which));
  std::vector<Letter> letters{std::make_move_iterator(taken), std::make_move_iterator(_letters.end())};
  _letters.erase(taken, _letters.end());
  return letters;
}

bool Correspondence::expire(bool is_hopeless) {
  const std::int64_t now_ms = _clock.millis();
  bool unanswered = false;
  for (const Letter& letter :
       take([&](const Letter& letter) { return now_ms >= letter.until_ms || (letter.id == 0 && is_hopeless); })) {
    unanswered |= letter.id != 0;
    if (letter.kind == Letter::Kind::GREETING) _link.lose("hello");
    if (letter.kind == Letter::Kind::PLAYERS) letter.answered(failure("timeout"));
  }
  return unanswered;
}

void Correspondence::fail_sent() {
  for (const Letter& letter : take([](const Letter& letter) { return letter.id != 0; })) {
    if (letter.kind == Letter::Kind::PLAYERS) letter.answered(failure("timeout"));
  }
}

void Correspondence::fail_all(std::string_view err) {
  for (const Letter& letter : take([](const Letter&) { return true; })) {
    if (letter.kind == Letter::Kind::PLAYERS) letter.answered(failure(err));
  }
}

}  // namespace kav
