#include "game/account/account_probe.h"

#include "engine/log.h"

namespace kav {
namespace {

constexpr std::int64_t MOST_MS = 4500, MOST_DELETING_MS = 9000;
constexpr int MOST_NAMES = 3;

}  // namespace

AccountProbe::AccountProbe(Account& account, const engine::Clock& clock, bool deletes)
    : _account(account), _clock(clock), _deletes(deletes), _start_ms(clock.millis()) {
  using State = DeviceRecord::State;
  const State device = account.state().device;
  if (account.state().link == AccountLink::OFF) {
    fail("off");
  } else if (deletes && (device == State::NONE || device == State::UNKNOWN)) {
    end(0, "nothing to delete");
  } else {
    account.hold(!deletes);  // whoever has no captain there, or not any more, gets a new one
    account.open();
  }
}

std::optional<int> AccountProbe::poll() {
  const AccountState& state = _account.state();
  const std::int64_t ms = _clock.millis() - _start_ms;
  if (_code) return _code;
  if (ms >= (_deletes && _is_asking ? MOST_DELETING_MS : MOST_MS)) {
    const std::string& why = state.why.empty() ? _account.fail() : state.why;
    fail(why.empty() ? "timeout" : why);
  } else if (_is_asking) {
    return std::nullopt;
  } else if (state.is_signed_in && _deletes) {
    remove();
  } else if (state.is_signed_in) {
    end(0, fmt::format("up {} ms port {}", ms, _account.port()));
  } else if (state.link == AccountLink::UP && !state.has_captain()) {
    suggest();
  }
  return _code;
}

void AccountProbe::remove() {
  _is_asking = true;
  _account.ask(*this, ask::Delete(),
               [this](const auto& answer) { answer ? end(0, "deleted") : fail(answer.error().err); });
}

void AccountProbe::suggest() {
  _is_asking = true;
  _account.ask(*this, ask::SuggestName(),
               [this](const auto& answer) { answer ? create(answer->name) : fail(answer.error().err); });
}

void AccountProbe::create(const std::string& name) {
  _account.ask(*this, ask::Create{.name = name}, [this](const auto& answer) {
    _is_asking = false;
    if (answer) return;
    if (answer.error().err == "name_taken" && ++_names <= MOST_NAMES) return suggest();
    fail(answer.error().err);
  });
}

void AccountProbe::fail(const std::string& why) {
  end(1, fmt::format("down {} ms {}", _clock.millis() - _start_ms, why));
}

void AccountProbe::end(int code, const std::string& outcome) {
  engine::log("acct probe: {}", outcome);
  _account.hold(false);
  _code = code;
}

}  // namespace kav
