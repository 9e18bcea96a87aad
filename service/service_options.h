// What the command line asks of the account service.
#pragma once

#include "service/service.h"

namespace kav::service {

struct ServiceOptions {
  bool help = false;
  std::string lost_captain;  // to be given back, in place of all else
  Service::Setup setup;
  Troubles troubles;
};
// The arguments after the program's name. Or what is wrong with them.
tl::expected<ServiceOptions, std::string> parse_options(const std::vector<std::string_view>& args);
std::string help();
// A code by which a friend who has lost his devices gets his captain back, and what to do with it. Or why there is
// none. The service may be running meanwhile.
tl::expected<std::string, std::string> give_back(const ServiceOptions& options, std::int64_t now);
// What the host and his friends type, so that they meet. `own`: this machine's addresses.
std::string invitation(const ServiceOptions& options, const std::vector<engine::Ip>& own);

}  // namespace kav::service
