#include "game/online/online_headless.h"

#include <chrono>
#include <thread>

#include "engine/log.h"
#include "game/online/online_automation.h"

namespace kav {

int run_online(const LaunchOptions& options, OnlineFlow::Setup setup, const Models& models, engine::Network& network,
               const engine::Clock& clock, Account* account) {
  LaunchOptions for_one = options;
  for_one.online_cycles = std::max(1, options.online_cycles);
  OnlineFlow flow(network, clock, models, std::move(setup), account);
  OnlineAutomation automation(for_one, flow, clock);
  const std::int64_t start = clock.micros();
  const auto has_time = [&] {
    return options.quit_after <= 0.0 || clock.ms_since(start) < options.quit_after * 1000.0;
  };
  while (!automation.is_done() && has_time()) {
    flow.frame();
    if (const OnlineStatus& status = flow.status(); !status.is_on()) {  // the log has an error already
      if (status.state == OnlineState::TITLE) engine::log_error("[online] {}", status.notice.text);
      return 1;
    }
    automation.frame();
    std::this_thread::sleep_for(std::chrono::duration<double>(STEP / 2.0));
  }
  flow.quit();
  return 0;
}

}  // namespace kav
