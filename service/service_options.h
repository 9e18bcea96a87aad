// What the command line asks of the account service.
#pragma once

#include "service/service.h"

namespace kav::service {

struct ServiceOptions {
  bool help = false;
  Service::Setup setup;
  Troubles troubles;
};
// The arguments after the program's name. Or what is wrong with them.
tl::expected<ServiceOptions, std::string> parse_options(const std::vector<std::string_view>& args);
std::string help();
// What the host and his friends type, so that they meet. `own`: this machine's addresses.
std::string invitation(const ServiceOptions& options, const std::vector<engine::Ip>& own);

}  // namespace kav::service
