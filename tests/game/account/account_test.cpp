#include "game/account/account.h"

#include <gtest/gtest.h>

#include "engine/key_file.h"
#include "engine/log.h"
#include "engine/net/loop_network.h"
#include "engine/net/loop_streams.h"
#include "engine/secrets.h"

namespace kav {
namespace {

constexpr std::uint16_t PORT = 24602, OTHER_PORT = 443;

// A service that says what the test wants it to.
class AccountTest : public testing::Test {
 protected:
  AccountTest() {
    clock.set_unix_seconds(1.8e9);
    network.hosts["host"] = std::vector{*engine::parse_ip("::1")};
    acceptor = streams.listen({{}, PORT}).value();
    start();
  }
  ~AccountTest() override { std::filesystem::remove(file); }

  void start(const std::string& shared_file = "") {
    const AccountEndpoint service{"host", {OTHER_PORT, PORT}, {identity.certificate}, "a-service"};
    const std::string own_file = shared_file.empty() ? file : "";
    account.emplace(Dial::Ways{network, streams, clock}, Account::Setup{service, own_file, "a-build", {}, shared_file});
  }
  void run(double seconds) {
    for (double t = 0.0; t < seconds; t += 0.05) {
      clock.advance(0.05);
      if (auto stream = acceptor ? acceptor->accept() : nullptr) {
        link = tls->over(std::move(stream));
        reader = FrameReader(LONGEST_REQUEST_FRAME);
        ++links;
      }
      account->poll();
      if (link) hear();
    }
  }
  void hear() {
    std::array<std::uint8_t, 4096> piece;
    while (const std::size_t size = link->read(piece)) reader.add(std::span(piece).first(size));
    while (auto record = reader.next()) {
      const std::string op = (*record)["op"].text();
      heard += op + " ";
      last = *record;
      const auto answer = answers.find(op);
      if (answer == answers.end()) continue;
      engine::Value reply = engine::parse_json(answer->second).value();
      reply.set("i", (*record)["i"]);
      write(reply);
    }
  }
  void say(std::string_view json) { write(engine::parse_json(json).value()); }
  void write(const engine::Value& record) { link->write(write_frame(record, LONGEST_FRAME)); }

  // Whose file says that he is somebody.
  void have_captain() {
    engine::KeyFile::change(file, [](engine::KeyFile& keys) {
      const std::string device(24, 'd'), key(64, 'e');
      for (const auto& [name, value] : {std::pair<std::string, engine::Value>{"v", 1},
                                        {"state", "ok"},
                                        {"dev", device},
                                        {"key", key},
                                        {"name", "Anne"},
                                        {"code", "CODE"}}) {
        keys.set("account", name, value);
      }
    });
    start();
  }
  std::string ask_for_name() {
    std::string result = "nothing";
    account->ask(owner, ask::SuggestName(),
                 [&](const auto& answer) { result = answer ? answer->name : answer.error().err; });
    EXPECT_EQ(result, "nothing");
    run(4.2);
    return result;
  }

  const engine::Identity identity = engine::new_identity("a-service");
  std::unique_ptr<engine::Tls> tls = engine::Tls::server(identity);
  const std::string file = testing::TempDir() + "account" + engine::new_token();
  engine::ManualClock clock;
  engine::LoopNetwork network;
  engine::LoopStreams streams;
  std::unique_ptr<engine::Acceptor> acceptor;
  std::unique_ptr<engine::Stream> link;
  FrameReader reader{LONGEST_REQUEST_FRAME};
  int links = 0;
  std::string heard;  // what was asked
  engine::Value last;
  std::map<std::string, std::string> answers{{"ping", R"({"ok":true,"t":1800000100})"}};
  struct Owner : engine::Listener {
  } owner;
  std::optional<Account> account;
};

constexpr std::string_view WELCOME =
    R"({"ok":true,"name":"Anne","code":"CODE","sync":{"me":{"name":"Anne","code":"CODE"}}})";

TEST_F(AccountTest, NeedsNoLinkUntilSomebodyWantsOne) {
  account->open();
  run(1.0);
  EXPECT_EQ(links, 0);
  EXPECT_EQ(account->state().link, AccountLink::DOWN);
  answers["name.suggest"] = R"({"ok":true,"name":"Mary"})";
  EXPECT_EQ(ask_for_name(), "Mary");
  EXPECT_EQ(heard, "ping name.suggest ");
  run(0.2);
  EXPECT_EQ(account->state().link, AccountLink::DOWN);
  account->hold(true);
  run(0.2);
  EXPECT_EQ(account->state().link, AccountLink::UP);
  EXPECT_EQ(account->now(), 1800000100);
  std::string refusal;
  account->ask(owner, ask::LinkCode(), [&](const auto& answer) { refusal = answer.error().err; });
  run(0.1);
  EXPECT_EQ(refusal, "auth");
}

TEST_F(AccountTest, AnswersWhereNobodyDoes) {
  EXPECT_EQ(ask_for_name(), "timeout");  // it isn't open
  account->open();
  EXPECT_EQ(ask_for_name(), "timeout");
  EXPECT_EQ(links, 1);
  acceptor.reset();
  link.reset();
  run(1.0);
  EXPECT_EQ(ask_for_name(), "timeout");
  EXPECT_EQ(account->fail(), "tcp");
  {
    AccountTest::Owner gone;
    account->ask(gone, ask::SuggestName(), [](const auto&) { FAIL() << "nobody is there to hear it"; });
  }
  run(5.0);
}

TEST_F(AccountTest, SaysWhoItIsBeforeAnythingElse) {
  have_captain();
  EXPECT_EQ(account->state().me.name, "Anne");
  account->open();
  account->ask(ask::LinkCode());
  run(0.5);
  EXPECT_EQ(heard, "hello ");
  EXPECT_EQ(last["build"].text(), "a-build");
  EXPECT_EQ(account->state().link, AccountLink::CONNECTING);
  run(4.0);
  EXPECT_EQ(account->fail(), "hello");
  answers["hello"] = WELCOME;
  run(2.0);
  EXPECT_TRUE(account->state().is_signed_in);
  EXPECT_EQ(account->port(), PORT);
  EXPECT_EQ(heard, "hello hello ");
}

TEST_F(AccountTest, TheLogTellsOnceWhatBecomesOfTheLink) {
  std::string log;
  engine::set_log_sink([&](engine::LogTo, std::string_view line) {
    for (const char c : line) {
      const bool is_digit = c >= '0' && c <= '9';
      if (!is_digit || !log.ends_with('N')) log += is_digit ? 'N' : c;
    }
    log += '\n';
  });
  have_captain();
  answers["hello"] = WELCOME;
  acceptor.reset();
  account->open();
  run(30.0);
  acceptor = streams.listen({{}, PORT}).value();
  tls = engine::Tls::server(engine::new_identity("a-service"));  // which isn't that service
  run(60.0);
  EXPECT_EQ(account->state().why, Dial::STRANGER);
  tls = engine::Tls::server(identity);
  run(60.0);
  engine::set_log_sink({});
  EXPECT_EQ(log,
            "acct: link down N ms tcp\n"
            "acct: link down N ms certificate\n"
            "acct: link up N ms port N\n");
}

TEST_F(AccountTest, TakesARefusalForWhatItIs) {
  have_captain();
  answers["hello"] = R"({"ok":false,"err":"busy","wait_s":20})";
  account->open();
  run(19.5);
  EXPECT_EQ(links, 1);
  EXPECT_EQ(account->fail(), "refused:busy");
  EXPECT_EQ(ask_for_name(), "timeout");
  EXPECT_EQ(links, 2);

  answers["hello"] = R"({"ok":false,"err":"version"})";
  account->open();
  run(60.0);
  EXPECT_EQ(links, 3);
  EXPECT_EQ(account->state().why, "version");
  EXPECT_EQ(ask_for_name(), "timeout");
  EXPECT_EQ(links, 3);

  answers["hello"] = R"({"ok":false,"err":"auth"})";
  account->open();
  run(1.0);
  EXPECT_EQ(account->state().device, DeviceRecord::State::UNKNOWN);
  EXPECT_EQ(account->state().why, "auth");
  EXPECT_EQ(account->state().last_name, "Anne");
  account->hold(true);
  run(0.5);
  EXPECT_EQ(account->state().link, AccountLink::UP);
  EXPECT_FALSE(account->state().is_signed_in);
}

TEST_F(AccountTest, NoticesALinkThatIsNoGoodAnyMore) {
  have_captain();
  answers["hello"] = WELCOME;
  account->open();
  const auto lose = [&](const std::function<void()>& how) {
    run(40.0);
    EXPECT_TRUE(account->state().is_signed_in);
    how();
    run(0.1);
    EXPECT_FALSE(account->state().is_signed_in);
    return account->fail();
  };
  const auto send = [&](std::initializer_list<std::uint8_t> bytes) { link->write(std::vector(bytes)); };
  EXPECT_EQ(lose([&] { send({0, 0, 0, 0}); }), "frame");
  EXPECT_EQ(lose([&] { send({0, 1, 0, 1}); }), "frame");  // 65537
  EXPECT_EQ(lose([&] { send({0, 0, 0, 2, '[', ']'}); }), "frame");
  EXPECT_EQ(lose([&] { link.reset(); }), "closed");
  EXPECT_EQ(lose([&] { say(R"({"ev":"kick","why":"whatever"})"); }), "kick:whatever");
  EXPECT_EQ(lose([&] { clock.advance(60.0); }), "wake");
  EXPECT_EQ(lose([&] {
              answers.erase("ping");
              run(20.6);
            }),
            "silent");
}

TEST_F(AccountTest, ReadsTheLongestFrame) {
  have_captain();
  answers["hello"] = WELCOME;
  account->open();
  run(0.5);
  std::string json = R"({"ev":"party.out","why":""})";
  json.insert(json.size() - 2, std::string(LONGEST_FRAME - json.size(), 'x'));
  std::size_t heard_size = 0;
  account->party_out.connect(owner, [&](const std::string& why) { heard_size = why.size(); });
  say(json);
  run(1.0);
  EXPECT_GT(heard_size, 65500u);
  EXPECT_TRUE(account->state().is_signed_in);
}

TEST_F(AccountTest, IsNobodysWithAKeyThatIsTooShort) {
  have_captain();
  engine::KeyFile::change(file, [](engine::KeyFile& keys) { keys.set("account", "key", std::string(63, 'e')); });
  start();
  account->open();
  run(0.5);
  EXPECT_EQ(links, 0);
  EXPECT_FALSE(account->state().has_captain());
}

// From the time when one file was for all services. Whoever hears its key is its captain wherever he likes.
TEST_F(AccountTest, TellsASharedKeyOnlyToWhoHasIt) {
  have_captain();
  const auto meet = [&](const std::string& key, const std::string& service) {
    heard.clear();
    start(file);
    account->open();
    run(0.2);
    const std::string proof = key_proof(key_digest(key), last["q"].text(), service);
    say(fmt::format(R"({{"i":{},"ok":true,"proof":"{}"}})", last["i"].integer(), proof));
    run(0.2);
    return heard;
  };
  const std::string key(64, 'e'), own_id = service_id({identity.certificate});
  EXPECT_EQ(meet("", own_id), "device.known ping ");
  EXPECT_EQ(meet(key, service_id({"another"})), "device.known ping ") << "another service was asked to answer";
  EXPECT_EQ(account->state().device, DeviceRecord::State::NONE);
  EXPECT_TRUE(std::filesystem::exists(file));
  EXPECT_EQ(meet(key, own_id), "device.known hello ");
  EXPECT_EQ(account->state().me.name, "Anne");
  EXPECT_FALSE(std::filesystem::exists(file));

  have_captain();
  start(file);
  answers["device.known"] = R"({"ok":false,"err":"unknown_op"})";  // a service that has to be brought up to date
  account->open();
  run(0.5);
  EXPECT_EQ(account->fail(), "refused:unknown_op");
  EXPECT_EQ(ask_for_name(), "timeout") << "nobody begins anew where he may be known";
}

// --- a harbour where others of his party wait ---------------------------------------------------------------------

class Calls : public AccountTest {
 protected:
  Calls() {
    have_captain();
    answers["hello"] = WELCOME;
    begin();
  }
  void begin() {
    start();
    account->open();
    run(0.5);
  }
  bool is_called_to(const std::string& code, std::string_view as = "call") {
    say(fmt::format(R"({{"ev":"sync","sync":{{"me":{{"name":"Anne","code":"CODE"}},
                        "party":{{"{}":{{"go":"{}","mode":"br","n":2}}}}}}}})",
                    as, code));
    run(0.1);
    return account->is_called();
  }
};

TEST_F(Calls, ArentTheLastLaunchOfAnOlderService) { EXPECT_FALSE(is_called_to("one", "launch")); }

TEST_F(Calls, EndOnceHeHasComeOrTurnedHisBackOnThem) {
  EXPECT_FALSE(is_called_to(""));
  EXPECT_TRUE(is_called_to("one"));
  account->follow({.code = "one"});
  EXPECT_FALSE(is_called_to("one"));
  begin();
  EXPECT_TRUE(is_called_to("one")) << "the program had crashed there";
  account->follow({.code = "one"});
  is_called_to("two");
  account->back_at_title();
  for (int runs = 0; runs < 2; ++runs) {
    EXPECT_FALSE(is_called_to("one"));
    EXPECT_FALSE(is_called_to("two")) << "he might have gone there";
    EXPECT_TRUE(is_called_to("three"));
    begin();
  }
  for (int i = 0; i < 40; ++i) {  // after many evenings
    const std::string code = fmt::format("later {}", i);
    EXPECT_TRUE(is_called_to(code));
    account->back_at_title();
    EXPECT_FALSE(is_called_to(code)) << code;
  }
  ASSERT_TRUE(is_called_to("last"));
  streams.cut();
  run(0.1);
  EXPECT_TRUE(account->state().party);
  EXPECT_FALSE(account->is_called()) << "nobody knows whether they still wait";
}

}  // namespace
}  // namespace kav
