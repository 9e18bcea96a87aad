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
std::string invitation(const ServiceOptions& options);  // what a game server and players have to be started with

}  // namespace kav::service
