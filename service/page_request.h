// What a browser asks of the service's one web page, as HTTP has it.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace kav::service {

struct PageRequest {
  bool is_post = false;
  std::string path;
  std::map<std::string, std::string> values;  // of the address and of the form that came with it
};
bool is_whole(std::string_view request);  // or more of it has to come
PageRequest read_page_request(std::string_view request);

std::string escaped(std::string_view text);  // so that it is nothing but text in a page
std::string write_page(std::string_view status, std::string_view body);

}  // namespace kav::service
