#include "engine/user_file.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <filesystem>

#include "engine/log.h"

namespace engine {
namespace {

bool write_all(int file, std::string_view bytes) {
  while (!bytes.empty()) {
    const ssize_t written = ::write(file, bytes.data(), bytes.size());
    if (written < 0 && errno == EINTR) continue;
    if (written <= 0) return false;
    bytes.remove_prefix(static_cast<std::size_t>(written));
  }
  return true;
}

bool write_to(const std::string& path, std::string_view bytes) {
  const int file = ::open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0666);
  if (file < 0) return false;
  const bool written =
      write_all(file, bytes) && (::fsync(file) == 0 || errno == EINVAL);  // a pipe has nothing to flush
  const int why = errno;
  const bool closed = ::close(file) == 0;
  if (!written) errno = why;
  return written && closed;
}

bool replace(const std::string& path, std::string_view bytes) {
  std::error_code none;
  const std::filesystem::path real = std::filesystem::weakly_canonical(path, none);  // a link stays one
  const std::string target = none ? path : real.string();
  // Devices and pipes are no files to put another in their place.
  if (std::filesystem::exists(target, none) && !std::filesystem::is_regular_file(target, none)) {
    return write_to(target, bytes);
  }
  const std::string beside = target + ".new";
  if (write_to(beside, bytes) && std::rename(beside.c_str(), target.c_str()) == 0) return true;
  const int why = errno;
  ::unlink(beside.c_str());
  errno = why;
  return false;
}

}  // namespace

bool write_user_file(const std::string& path, std::string_view bytes) {
  if (replace(path, bytes)) return true;
  log_error("{} could not be saved: {}.", path, std::strerror(errno));
  return false;
}

}  // namespace engine
