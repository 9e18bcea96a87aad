#include "game/net/net_config.h"

#include <algorithm>
#include <cstdlib>

#include "engine/value_fields.h"

namespace kav {

constexpr NetConfig NET{
    .default_server = "127.0.0.1",
    .port = 24600,
    .port_br = 24601,
    .max_clients = 128,
    .max_matches = 40,
    .tuning = {.throttle_interval_ms = 1000, .throttle_up = 32, .throttle_down = 0, .silence_ms = 20000},
    .input_reliable_ms = 1500,

    .action_ttl_s = 1.0,
    .max_actions_per_s = 10,
    .max_packets_per_s = 40,
    .max_messages_per_s = 20,

    .payload_cap = 1000,
    .event_batch_cap = 1000,
    .tiers = {{{900.0, 1}, {1500.0, 3}, {2500.0, 7}}},
    .harbour_tiers = {{{350.0, 1}, {700.0, 3}, {3000.0, 7}}},
    .harbour_tier_min = 30,
    .spect_every_steps = 4,
    .loot_interest_m = 1500.0,
    .event_replay_s = 10.0,
    .net_budget_ms = 10.0,
    .checksum = false,

    .harpoon_tol_m = 4.0,
    .harpoon_tol_deg = 5.0,
    .liveness_ms = 1000,
    .hold_until_ms = 4000,
    .damage_recent_s = 5.0,
    .away_report_min_s = 3.0,

    .interp_min_ms = 120.0,
    .interp_max_ms = 300.0,
    .extrap_max_ms = 500.0,
    .own_coupled_m = 60.0,

    .suspect_ms = 1000,
    .reconnect_ms = 3000,
    .sync_timeout_ms = 5000,
    .resume_reconnect_s = 11.5,
    .lost_after_s = 60.0,
    .lost_unreachable_s = 15.0,
    .reconnect_backoff_s = {0.0, 0.5, 1.0, 2.0, 4.0, 5.0},

    .wait_s = 45.0,
    .wait_br_s = 90.0,
    .half_s = 15.0,
    .half_br_s = 20.0,
    .full_s = 10.0,
    .lock_s = 10.0,
    .start_now_s = 5.0,

    .ready_timeout_s = 15.0,
    .results_grace_s = 60.0,
    .abandon_s = 300.0,
    .go_delay_steps = 90,
};

namespace {

std::string_view given(const char* name) {
  const char* const value = std::getenv(name);
  return value ? value : "";
}

engine::Connections::Tuning given_tuning() {
  engine::Connections::Tuning tuning = NET.tuning;
  const engine::Value value = engine::parse_json(given("KAV_ENET_THROTTLE")).value_or(engine::Value());
  const engine::Value::List& throttle = value.list();
  if (throttle.size() != 3 || !std::ranges::all_of(throttle, &engine::Value::is_number)) return tuning;
  engine::read_value(throttle[0], tuning.throttle_interval_ms);
  engine::read_value(throttle[1], tuning.throttle_up);
  engine::read_value(throttle[2], tuning.throttle_down);
  return tuning;
}

}  // namespace

NetTrials net_trials() {
  const std::string_view checksum = given("KAV_NET_CHECKSUM");
  return {.tuning = given_tuning(),
          .checksum = checksum.empty() ? NET.checksum : checksum == "1",
          .sure_start = given("KAV_INPUT_RELIABLE") != "0",
          .tells_link = std::getenv("KAV_NET_STATS") != nullptr,
          .tells_input = std::getenv("KAV_NET_DEBUG") != nullptr,
          .tells_throttle = given("KAV_THROTTLE_TRACE") == "1",
          .tells_costs = given("KAV_NET_PROF") == "1"};
}

}  // namespace kav
