// A player's account: the link to the service that keeps it, what he asks of it, and what it tells him.
//
// A program has one for as long as it runs and calls poll() every frame. Screens read state(), again after `changed`,
// and ask for things:
//
//   account.ask(*this, ask::AddFriend{.who = text}, [this](const auto& answer) {
//     answer ? show(answer->state) : show_refusal(answer.error());
//   });
//
// Each request is answered once, after ask() has returned and within four seconds, unless whoever asked is gone by
// then.
#pragma once

#include "game/account/account_book.h"
#include "game/account/correspondence.h"
#include "game/account/page_sign_in.h"
#include "game/account/sample_account.h"
#include "game/account/seen_launches.h"
#include "game/account/service_link.h"

namespace kav {

class Account {
 public:
  struct Setup {
    AccountEndpoint service;
    std::string path;   // of the file that makes this device its captain's; "": nothing outlives the run
    std::string build;  // of the game
    std::optional<SampleAccount> sample = {};  // in place of all that
    std::string shared_path = {};              // of the file that services once shared; "": they didn't
  };
  Account(const Dial::Ways& ways, Setup setup);

  void poll();
  const AccountState& state() const { return _book.state(); }
  engine::Signal<> changed;

  template <class Ask>
  using Answered = std::function<void(const AccountAnswer<typename Ask::Reply>&)>;
  template <class Ask>
  void ask(engine::Listener& owner, const Ask& what, const std::type_identity_t<Answered<Ask>>& answered);
  template <class Ask>
  void ask(const Ask& what) {  // whatever becomes of it
    post(Letter::Kind::PLAYERS, Ask::OP, engine::to_value(what), [](const Answer&) {});
  }

  PageSignIn& sign_in() { return _sign_in; }

  bool is_fresh(Ranking board) const;       // no need to ask for it again
  std::optional<std::int64_t> now() const;  // by the service's clock, unix seconds; none: nobody knows

  // --- the link
  void open();  // the player wants it, whatever has gone wrong before
  void close(const std::string& why = "quit");
  void hold(bool on);  // a screen needs it, even if this device has no captain
  void pause();        // the program goes to the background
  void resume();
  const std::string& fail() const { return _link.fail(); }  // what went wrong last, in a word for the log
  int port() const { return _link.port(); }

  // --- his party's last launch
  bool is_called() const;  // to a harbour where others of it wait, and which he hasn't left
  void follow(const PartyLaunch& launch) { _launches.follow(launch.code); }
  void back_at_title();  // and stays there, whoever waits for him

  // --- what the program tells
  void set_busy(bool in_a_match);              // against bots
  void set_rejoin(std::optional<Mode> match);  // in which he has a ship
  void player_acted();

  // --- what the service tells
  engine::Signal<const MatchGains&> match_added;    // to his career
  engine::Signal<const PartyNews&> party_changed;   // the one that he is in. Joining and leaving it is his own doing
  engine::Signal<const PartyLaunch&> party_launch;  // he is to join it
  engine::Signal<const std::string&> left_ashore;   // by whom, as he couldn't come along
  engine::Signal<const std::string&> invited;       // by whom
  engine::Signal<const std::string&> party_out;     // why
  engine::Signal<const std::string&> name_forced;   // his new name
  // Why. After "signed_out", "deleted" and "unknown" this device has no captain any more.
  engine::Signal<const std::string&> kicked;

 private:
  using Letter = Correspondence::Letter;
  using Answer = Correspondence::Answer;
  friend class PageSignIn;

  // What goes with a request that isn't sent.
  struct Claim {
    std::optional<DeviceRecord> before;  // that stands again if the service refuses
    bool with_new_key = false;           // the one it had belongs to another device
    std::optional<Standing> standing;    // the captain's, when it went
  };
  void post(Letter::Kind kind, std::string_view op, engine::Value record, std::function<void(const Answer&)> answered);
  bool prepare(std::string_view op, engine::Value& record, Claim& claim);
  void settle(std::string_view op, const engine::Value& record, const Claim& claim, const Answer& answer);
  void follow_up(std::string_view op, const Answer& answer);
  void answer_by_sample();

  // --- the link
  bool is_wanted() const;
  void follow_link();
  void log_link(const std::string& why);
  void greet();
  void settle_shared_file();
  void say_hello(bool with_next_key);
  void finish_creating();
  void put_off(const AccountRefusal& refusal);
  void refuse_link(const std::string& why);
  void refuse_device();
  void notice_sleep();
  void hear(const engine::Value& news);
  void hear_kick(const std::string& why);
  void talk();
  void ping();
  void part(const std::string& why);
  void set_now(std::int64_t unix_seconds);
  Presence presence() const;

  // --- the captain
  bool keep(const DeviceRecord& device);
  DeviceProof proof() const;
  void sign_in_as(const SignedIn& captain, bool with_next_key = false);
  void apply(const AccountSync& sync);
  void erase();
  void ask_for_shop();
  bool is_own_page(const std::string& url) const { return kav::is_own_page(_setup.service, url); }
  void give_up_sign_in();

  const Setup _setup;
  const engine::Clock& _clock;
  AccountFile _file;
  AccountBook _book;
  ServiceLink _link;
  Correspondence _letters;
  SeenLaunches _launches;
  std::vector<std::function<void()>> _sampled;  // requests that a sample is to answer

  // --- who wants the link, and who doesn't
  bool _is_open = false, _is_held = false, _is_paused = false;
  std::string _refused;             // "version" or "replaced": no further try until open()
  bool _is_device_refused = false;  // the same, but a captain without a name may still be served

  // --- of this connection
  bool _is_greeted = false;              // the service has answered, or there was nothing to ask
  bool _is_signed_in = false;            // as this device's captain
  std::int64_t _ping_ms = 0;             // since when one is unanswered; 0: none is
  std::optional<std::int64_t> _ahead_s;  // the service's clock, of this program's

  Presence _presence;
  bool _presence_is_news = false;
  std::int64_t _acted_ms, _shop_asked_ms, _rules_asked_ms;
  std::string _logged;                          // what became of the link, last
  std::int64_t _logged_ms;                      // when it did, or was opened
  double _wall = 0.0;                           // clock, at the last poll
  std::optional<DeviceRecord> _before_sign_in;  // through a page
  PageSignIn _sign_in;
};

template <class Ask>
void Account::ask(engine::Listener& owner, const Ask& what, const std::type_identity_t<Answered<Ask>>& answered) {
  using Reply = typename Ask::Reply;
  const auto heard = std::make_shared<engine::Signal<const AccountAnswer<Reply>&>>();
  heard->once(owner, answered);
  post(Letter::Kind::PLAYERS, Ask::OP, engine::to_value(what), [heard](const Answer& answer) {
    heard->emit(answer.map([](const engine::Value& record) { return engine::from_value<Reply>(record); }));
  });
}

}  // namespace kav
