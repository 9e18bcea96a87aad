// How times, distances and levels are written.
#pragma once

#include <string>
#include <string_view>

namespace kav {

std::string fmt_time(double seconds);     // "1:05"; a second that has begun counts
std::string fmt_dist(double metres);      // "85 m", "1.2 km"
std::string short_number(double number);  // "2", "2.5"
std::string_view roman(int n);            // 0 to 5

}  // namespace kav
