#include "game/account/page_sign_in.h"

#include "game/account/account.h"

namespace kav {
namespace {

constexpr std::int64_t ASK_EVERY_MS = 2000, WHOLE_MS = 600'000;

auto refusal(std::string_view err) { return tl::unexpected(AccountRefusal{.err = std::string(err)}); }

}  // namespace

void PageSignIn::begin(engine::Listener& owner, const std::string& purpose, const std::string& provider,
                       Answered answered) {
  cancel();
  _answered = std::make_unique<Answer>();
  _answered->once(owner, std::move(answered));
  _id.clear();
  _since_ms = _clock.millis();
  set(SignInState::Flow{purpose, provider});
  _account.ask(*this, ask::BeginSignIn{.purpose = purpose, .provider = provider},
               [this, number = _number](const auto& answer) {
                 if (number == _number) on_begun(answer);
               });
}

void PageSignIn::on_begun(const AccountAnswer<ask::BeginSignIn::Reply>& answer) {
  if (!answer) return end(tl::unexpected(answer.error()));
  if (answer->flow.empty() || !_account.is_own_page(answer->page)) return end(refusal("id_bad"));
  _id = answer->flow;
  wait(0);
  page.emit(answer->page);
}

void PageSignIn::wait(std::int64_t seconds) {
  _next_ms = _clock.millis() + std::max(ASK_EVERY_MS, seconds * 1000);
  set_phase(Phase::PAGE);
}

void PageSignIn::poll() {
  if (!_flow) return;
  if (_clock.millis() - _since_ms >= WHOLE_MS) return end(refusal("expired"));
  if (_flow->phase == Phase::PAGE && !_is_asking && _clock.millis() >= _next_ms) ask_for_end();
}

bool PageSignIn::confirm(std::string_view digits) {
  const bool is_code = digits.size() == 6 && digits.find_first_not_of("0123456789") == digits.npos;
  if (!_flow || _flow->phase != Phase::DIGITS || !is_code) return false;
  _digits = digits;
  set_phase(Phase::CHECK);
  ask_for_end();
  return true;
}

void PageSignIn::ask_for_end() {
  _is_asking = true;
  _account.ask(*this, ask::FinishSignIn{.flow = _id, .digits = _digits}, [this, number = _number](const auto& answer) {
    if (number == _number) on_answer(answer);
  });
}

void PageSignIn::on_answer(const AccountAnswer<ask::FinishSignIn::Reply>& answer) {
  _is_asking = false;
  if (answer) {
    if (answer->pending) return wait(0);
    if (!answer->confirm) return end(answer);
    _digits.clear();
    return set_phase(Phase::DIGITS);
  }
  AccountRefusal refusal = answer.error();
  refusal.codes_out = refusal.err == "expired" && !_digits.empty();
  _flow->wrong_codes += refusal.codes_out || refusal.err == "code_bad";
  if (refusal.err == "code_bad") {
    _digits.clear();
    return set_phase(Phase::DIGITS);
  }
  _is_uncertain |= refusal.err == "timeout";
  if (refusal.err == "timeout" || refusal.err == "rate" || refusal.err == "busy") return wait(refusal.wait_s);
  end(tl::unexpected(std::move(refusal)));
}

void PageSignIn::cancel() {
  if (_flow) end(refusal("cancel"));
}

void PageSignIn::replace(engine::Listener& owner, Answered answered) {
  _account.ask(owner, ask::FinishSignIn{.flow = std::exchange(_id, ""), .replace = true}, std::move(answered));
}

void PageSignIn::end(AccountAnswer<ask::FinishSignIn::Reply> how) {
  const bool is_certain = !_is_uncertain && !_is_asking;
  if (!how && _flow->purpose == "signin" && is_certain) _account.give_up_sign_in();
  if (!how) how.error().wrong_codes = _flow->wrong_codes;
  if (how || how.error().err != "has_account") _id.clear();
  _digits.clear();
  _is_asking = _is_uncertain = false;
  ++_number;
  const std::unique_ptr<Answer> answered = std::move(_answered);
  set(std::nullopt);
  answered->emit(how);
}

void PageSignIn::set_phase(Phase phase) {
  _flow->phase = phase;
  set(_flow);
}

void PageSignIn::set(std::optional<SignInState::Flow> flow) {
  _flow = std::move(flow);
  SignInState state = _book.state().sign_in;
  state.flow = _flow;
  _book.set_sign_in(state);
}

}  // namespace kav
