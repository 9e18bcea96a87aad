#include "engine/signal.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

// Writes down what it hears, and may do something about it.
struct Ear : Listener {
  Ear(std::string& heard, char name) : heard(heard), name(name) {}
  void on(int) {
    heard += name;
    if (act) act();
  }
  void on_other(int) { heard += '+'; }

  std::string& heard;
  char name;
  std::function<void()> act;
};

struct SignalTest : testing::Test {
  std::string emitted() {
    heard.clear();
    signal.emit(1);
    return heard;
  }

  std::string heard;
  Signal<int> signal;
  Ear a{heard, 'a'}, b{heard, 'b'}, c{heard, 'c'};
};

TEST_F(SignalTest, CallsInConnectionOrder) {
  signal.connect<&Ear::on>(b);
  signal.connect([&](int) { heard += '-'; });
  signal.connect<&Ear::on>(a);
  EXPECT_EQ(emitted(), "b-a");
}

TEST_F(SignalTest, ConnectsTheSamePairOnce) {
  Connection first = signal.connect<&Ear::on>(a);
  signal.connect<&Ear::on_other>(a);
  Connection again = signal.connect<&Ear::on>(a);
  EXPECT_EQ(signal.listeners(), 2u);
  again.disconnect();
  EXPECT_FALSE(first.connected());
  signal.connect<&Ear::on>(a);
  EXPECT_EQ(emitted(), "+a");
}

TEST_F(SignalTest, OnceIsSpentBeforeTheCall) {
  const Connection once = signal.once(a, [&](int) {
    heard += '1';
    signal.emit(2);
  });
  signal.connect<&Ear::on>(b);
  EXPECT_EQ(emitted(), "1bb");
  EXPECT_FALSE(once.connected());
  EXPECT_EQ(signal.listeners(), 1u);
}

TEST_F(SignalTest, ListenersMayDisconnectAnythingWhileItIsEmitted) {
  Connection to_a = signal.connect<&Ear::on>(a);
  Connection to_b = signal.connect<&Ear::on>(b);
  Connection to_c = signal.connect<&Ear::on>(c);
  b.act = [&] {
    to_a.disconnect();
    to_b.disconnect();
    to_c.disconnect();
    EXPECT_EQ(signal.listeners(), 0u);
  };
  EXPECT_EQ(emitted(), "ab");
  EXPECT_EQ(emitted(), "");
}

TEST_F(SignalTest, ListenersMayConnectAndEmitWhileItIsEmitted) {
  signal.connect<&Ear::on>(a);
  signal.connect<&Ear::on>(b);
  bool nested = false;
  a.act = [&] {
    if (std::exchange(nested, true)) return;
    for (int i = 0; i < 9; ++i) signal.connect([&](int) { heard += '.'; });  // first heard in the next emission
    heard += '(';
    signal.emit(2);
    heard += ')';
  };
  EXPECT_EQ(emitted(), "a(ab.........)b");
}

TEST_F(SignalTest, ListenersMayDestroyThemselvesAndOthersWhileItIsEmitted) {
  auto first = std::make_unique<Ear>(heard, '1');
  auto second = std::make_unique<Ear>(heard, '2');
  signal.connect<&Ear::on>(*first);
  signal.connect<&Ear::on>(*second);
  signal.connect<&Ear::on>(c);
  signal.connect(*first, [&](int) { heard += '!'; });
  first->act = [&] {
    second.reset();
    first.reset();
  };
  EXPECT_EQ(emitted(), "1c");
  EXPECT_EQ(signal.listeners(), 1u);
}

TEST_F(SignalTest, MayBeDestroyedWhileItIsEmitted) {
  auto brief = std::make_unique<Signal<int>>();
  brief->connect<&Ear::on>(a);
  const Connection to_b = brief->connect<&Ear::on>(b);
  a.act = [&] { brief.reset(); };
  brief->emit(1);
  EXPECT_EQ(heard, "a");
  EXPECT_FALSE(to_b.connected());
}

TEST_F(SignalTest, ConnectionsOutliveBothSidesHarmlessly) {
  Connection connection;
  EXPECT_FALSE(connection.connected());
  {
    Signal<int> brief;
    connection = brief.connect<&Ear::on>(a);
    EXPECT_TRUE(connection.connected());
  }
  EXPECT_FALSE(connection.connected());
  connection.disconnect();
}

// What a closure holds may itself listen to the signal, and ends with the closure.
TEST_F(SignalTest, ReleasesClosuresAsTheyAreDisconnected) {
  const auto connect_holder = [&](Signal<int>& to) {
    auto held = std::make_shared<Ear>(heard, 'h');
    to.connect<&Ear::on>(*held);
    const std::weak_ptr<Ear> watch = held;
    return std::pair{to.connect([held](int) {}), watch};
  };
  auto [connection, held] = connect_holder(signal);
  signal.connect<&Ear::on>(a);
  connection.disconnect();
  EXPECT_TRUE(held.expired());
  EXPECT_EQ(emitted(), "a");

  auto brief = std::make_unique<Signal<int>>();
  const auto held_by_signal = connect_holder(*brief).second;
  brief.reset();
  EXPECT_TRUE(held_by_signal.expired());
}

}  // namespace
}  // namespace engine
