// A whole game on a server that was changed to do harm. It knows the game's language, and says in it whatever it likes:
// numbers that can't be, endless names, rooms in rooms, the same again and again. What only damaged bytes would show,
// the decoders' own tests look for.
#include "engine/random.h"
#include "game/net/event_batch.h"
#include "game/net/room_messages.h"
#include "game/net/server_transport.h"
#include "game/net/ship_changes.h"
#include "game/net/snapshot_book.h"
#include "tests/game/stage/show/started_game.h"

namespace kav {
namespace {

class RogueServer final : public ServerTransport::Users {
 public:
  RogueServer(engine::Network& network, const engine::Clock& clock, std::uint64_t seed)
      : _rng(seed), _transport(*ServerTransport::open(network, clock, {24600, 8, Build()}, *this)) {}

  void pass() {
    _transport->poll();
    ++_step;
    for (const int peer : std::set(_peers)) {
      for (int i = _rng.whole(0, 3); i > 0; --i) tell_news(peer);
      for (int i = _rng.whole(0, 2); i > 0; --i) tell_events(peer);
      if (_step % 2 == 0) show_ships(peer);
    }
    _transport->flush();
  }

 private:
  Rejoin recognise(const std::string& /*token*/) const override { return Rejoin::NONE; }
  std::vector<RoomInfo> rooms() override { return {{.mode = "quick", .kind = "harbor", .only_port = true}}; }
  void joined(int peer, const AuthRequest& /*captain*/, bool /*is_back*/) override { _peers.insert(peer); }
  void left(int peer) override { _peers.erase(peer); }
  void input(int /*peer*/, std::span<const std::uint8_t> /*packet*/) override {}
  void bad_packet(int /*peer*/) override {}
  void request(int peer, const Request& request) override {
    if (request.kind == Request::Kind::QUEUE || request.kind == Request::Kind::BACK_TO_LOBBY) enter(peer);
  }

  template <class Kind>
  Kind any(const engine::Words<Kind>& words) {
    return static_cast<Kind>(_rng.whole(0, static_cast<int>(words.size()) - 1));
  }
  int ship() { return _rng.whole(-1, _room.cap); }
  std::string name() {
    constexpr std::array<std::string_view, 6> ODD{"",      "Anne", "%s{}%n{0}", "\xff\xfe\n\t", "a\u0301\u0301\u0301",
                                                  "\u202e"};
    std::string text(ODD[static_cast<std::size_t>(_rng.whole(0, ODD.size() - 1))]);
    for (int i = _rng.chance(0.1) ? 3000 : 0; i > 0; --i) text += ODD[4];
    return text;
  }

  // Now and then one of the things in a value is another one.
  engine::Value changed(engine::Value value) {
    if (value.is_map()) {
      engine::Value::Map map = value.map();
      for (auto& [key, item] : map) item = changed(std::move(item));
      value = std::move(map);
    } else if (value.is_list()) {
      engine::Value::List list = value.list();
      for (engine::Value& item : list) item = changed(std::move(item));
      if (!list.empty() && _rng.chance(0.02)) list.resize(300, engine::Value(list[0]));
      value = std::move(list);
    }
    if (!_rng.chance(0.03)) return value;
    constexpr std::array<std::int64_t, 9> ODD{0, -1, 1, 5, 255, 256, 2147483647, -2147483648, 4294967295};
    switch (_rng.whole(0, 4)) {
      case 0:
        return ODD[static_cast<std::size_t>(_rng.whole(0, ODD.size() - 1))];
      case 1:
        return _rng.chance(0.5) ? 1e300 : -1e300;
      case 2:
        return name();
      case 3:
        return engine::Value::List(5, value);
      default:
        return engine::Value();
    }
  }

  void enter(int peer) {
    _room = {.room_id = _room.room_id + 1,
             .kind = any(ROOM_KIND_WORDS),
             .mode = any(MODE_WORDS),
             .seed = _rng.bits() % 3,
             .cap = _rng.chance(0.8) ? _rng.whole(1, 30) : _rng.whole(1, MAX_SHIPS),
             .start_step = _rng.whole(-1, _step + 60)};
    _room.your_id = _rng.whole(0, _room.cap - 1);
    for (int i = _rng.whole(0, 9); i > 0; --i) _room.roster.push_back({_rng.whole(0, _room.cap - 1), name()});
    if (_rng.chance(0.5)) _room.looks.assign(3 * static_cast<std::size_t>(_room.cap), 9);
    _transport->send(peer, _rng.chance(0.5) ? News::ROOM_JOINED : News::LAUNCH, engine::to_value(_room));
  }

  void tell_news(int peer) {
    const auto say = [&](News what, const auto& news) {
      _transport->send(peer, what, changed(engine::to_value(news)));
    };
    const int room = _room.room_id;
    const int what = _rng.whole(0, 999);
    if (what < 5) return enter(peer);
    if (what < 8) return say(News::KICKED, Kicked{_rng.chance(0.5) ? "results_over" : "rejoin", name()});
    if (what < 30) return say(News::ROOM_JOINED, _room);  // once more
    if (what < 200) return say(News::ROSTER_DELTA, RosterDelta{room, {{ship(), name()}}, {ship(), ship()}});
    if (what < 400) {
      return say(News::LOBBY_STATE, LobbyState{.room_id = room,
                                               .humans = _rng.whole(-5, 99),
                                               .launch_step = _step + _rng.whole(-50, 500),
                                               .locked = _rng.chance(0.5),
                                               .waiting_for_sea = _rng.chance(0.5),
                                               .sea_alive = ship(),
                                               .start_now_ok = true,
                                               .crew_rooms = {{room, 5, 5, 5}, {room - 1, 1}}});
    }
    if (what < 450) return say(News::GO, Go{room, _step + _rng.whole(-100, 100)});
    if (what < 460) return tell_results(peer);
    if (what < 500) return say(News::AWAY_REPORT, AwayReport{.away_s = 1e9, .before = {5, 5, 9, -9}, .hull_max = 0});
    if (what < 550) return say(News::NOTICE, Notice{name()});
  }
  void tell_results(int peer) {
    Results news{.room_id = _room.room_id, .match_uid = name(), .recorded = true};
    news.personal = {.mode = any(MODE_WORDS), .victory = _rng.chance(0.5), .place = ship(), .total = ship()};
    news.personal.killer = news.personal.winner = {name(), ship()};
    for (int i = _rng.chance(0.5) ? 0 : _rng.whole(0, 300); i > 0; --i) {
      news.table.push_back({.id = ship(), .name = name(), .place = ship(), .best_level = ship()});
    }
    _transport->send(peer, News::RESULTS, changed(engine::to_value(news)));
  }

  // Whatever fields an event can have.
  void tell_events(int peer) {
    wire::EventQueue queue;
    for (int i = _rng.chance(0.05) ? 200 : _rng.whole(1, 5); i > 0;) {
      std::array<std::uint8_t, 600> bytes;
      const int most = std::array{1, 5, 12, 255}[static_cast<std::size_t>(_rng.whole(0, 3))];
      for (std::uint8_t& byte : bytes) byte = static_cast<std::uint8_t>(_rng.whole(0, most));
      engine::ByteReader in(bytes);
      std::string_view wrong;
      const auto event = wire::read_event(static_cast<std::size_t>(_rng.whole(1, 31)), in, wrong);
      if (!event) continue;
      queue.push(static_cast<std::uint32_t>(_step + _rng.whole(-3, 3)), *event);
      --i;
    }
    while (!queue.empty()) {
      const auto cut = queue.cut(_next_event, _room.room_id, 1000);
      for (int i = _rng.chance(0.1) ? 2 : 1; i > 0; --i) _transport->send_events(peer, cut.batch);
      _next_event += static_cast<std::uint32_t>(cut.events);
    }
  }

  void show_ships(int peer) {
    wire::Snapshot news;
    news.header = {.seq = ++_snapshot,
                   .step = static_cast<std::uint32_t>(_rng.chance(0.98) ? _step : _rng.whole(0, 1 << 30)),
                   .time_echo = static_cast<std::uint16_t>(_rng.bits()),
                   .alive = static_cast<std::uint8_t>(_rng.bits()),
                   .flags = static_cast<std::uint8_t>(_rng.bits() & (wire::H_LINES | wire::H_PAIRS | wire::H_CRATES)),
                   .epoch = static_cast<std::uint8_t>(_room.room_id),
                   .own_id = ship()};
    for (int i = _rng.whole(0, 5); i > 0; --i) {
      news.lines.push_back({ship(), ship(), 0, 1, _rng.real(0.0, 90.0), _rng.real(0.0, 90.0)});
      news.pairs.push_back({ship(), ship(), 0.5, 3.0, 1.0, _rng.bits() % 4});
      news.crates.push_back({_rng.whole(0, 500), {_rng.real(-4000.0, 4000.0), 0.0}});
    }
    std::array<std::uint8_t, 16384> paper;
    engine::ByteWriter out(paper);
    engine::FieldWriter io(out);
    fields(io, news.header);
    out.put<std::uint8_t>(0);  // none is gone
    const auto write = [&](wire::SnapshotFlag which, std::string_view name, const auto& list, const auto& kind) {
      if (news.header.flags & which) io(name, list, kind);
    };
    short_lists(write, news);
    out.put<std::uint8_t>(static_cast<std::uint8_t>(_room.cap));
    for (int i = 0; i < _room.cap; ++i) {
      std::array<std::uint8_t, sizeof(wire::ShipRecord)> bytes;
      for (std::uint8_t& byte : bytes) byte = static_cast<std::uint8_t>(_rng.bits());
      auto record = std::bit_cast<wire::ShipRecord>(bytes);
      record.loadout.size %= wire::LoadoutBytes::ROOM + 1;
      std::array<std::uint8_t, wire::MAX_CHANGES> changes;
      out.put(std::span(changes).first(wire::write_changes(changes.data(), i, record, nullptr)));
    }
    _transport->send_snapshot(peer, out.written());
  }

  engine::Random _rng;
  const std::unique_ptr<ServerTransport> _transport;
  std::set<int> _peers;
  RoomJoined _room{.room_id = 0, .cap = 1};
  int _step = 0;
  std::uint32_t _next_event = 1;
  std::uint16_t _snapshot = 0;
};

struct RogueServerTest : StartedGame {};

// `--gtest_shuffle --gtest_repeat=100` says other things.
TEST_F(RogueServerTest, HarmsNoGame) {
  RogueServer server(network, clock, static_cast<std::uint64_t>(testing::UnitTest::GetInstance()->random_seed()));
  game.emplace(parse_args({"--kav-quality=low"}), *assets, *menu_assets,
               Machine{display, renderer, clock, online, account, platform, {}});
  int aboard = 0;
  for (int i = 0; i < 900; ++i) {
    clock.advance(STEP);
    server.pass();
    game->frame(STEP);
    aboard += online.match() != nullptr;
    if (game->flow() == Flow::TITLE || game->flow() == Flow::FAILED) game->sail("Ann", Mode::QUICK);
  }
  EXPECT_GT(aboard, 0);
  game->go_to_title();
  game->frame(STEP);
  EXPECT_EQ(game->flow(), Flow::TITLE);
}

}  // namespace
}  // namespace kav
