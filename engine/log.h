// Lines to standard output and standard error, each written and flushed whole.
//
// Text from files, peers and players is an argument, never a format: log("[kav] name {}", name). Line breaks
// and other control characters in it are written as blanks. Any thread may log.
#pragma once

#include <fmt/core.h>

#include <functional>
#include <string_view>

namespace engine {

enum class LogTo { OUT, ERR };

void log_line(LogTo to, std::string_view line);
// As log_line, but each key is heard once in a run.
void log_line_once(std::string_view key, LogTo to, std::string_view line);

template <class... Args>
void log(fmt::format_string<Args...> format, Args&&... args) {
  log_line(LogTo::OUT, fmt::format(format, std::forward<Args>(args)...));
}
template <class... Args>
void log_error(fmt::format_string<Args...> format, Args&&... args) {
  log_line(LogTo::ERR, fmt::format(format, std::forward<Args>(args)...));
}
template <class... Args>
void log_error_once(std::string_view key, fmt::format_string<Args...> format, Args&&... args) {
  log_line_once(key, LogTo::ERR, fmt::format(format, std::forward<Args>(args)...));
}

// How much is written to standard output. Errors always are to standard error.
enum class LogLevel { ERRORS, NEWS, DETAILS };
void set_log_level(LogLevel level);  // NEWS at first
bool logs_details();

// A line waits until somebody reads on: at a terminal that is held with Ctrl-S or scrolled back, for as long as that
// takes. While one of these lives, only its thread waits, and no server stands still. When too many lines wait for it,
// some get lost, and the next one tells how many.
class LogWriter {
 public:
  LogWriter();
  ~LogWriter();  // waits for the last lines, but not for long
  LogWriter(const LogWriter&) = delete;
};

template <class... Args>
void log_detail(fmt::format_string<Args...> format, Args&&... args) {
  if (logs_details()) log(format, std::forward<Args>(args)...);
}

// Sends all lines to a function instead, until it is set back with an empty one, and forgets which keys were
// heard. For tests. The function is given one line at a time and must not log.
void set_log_sink(std::function<void(LogTo, std::string_view)> sink);

}  // namespace engine
