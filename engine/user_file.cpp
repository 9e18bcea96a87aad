#include "engine/user_file.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <filesystem>

#include "engine/log.h"
#include "engine/secrets.h"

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

// Closes it too.
bool write_and_flush(int file, std::string_view bytes) {
  if (file < 0) return false;
  const bool written =
      write_all(file, bytes) && (::fsync(file) == 0 || errno == EINVAL);  // a pipe has nothing to flush
  const int why = errno;
  const bool closed = ::close(file) == 0;
  if (!written) errno = why;
  return written && closed;
}

bool replace(const std::string& path, std::string_view bytes, Readers readers) {
  std::error_code none;
  const std::filesystem::path real = std::filesystem::weakly_canonical(path, none);  // a link stays one
  const std::string target = none ? path : real.string();
  // Devices and pipes are no files to put another in their place.
  if (std::filesystem::exists(target, none) && !std::filesystem::is_regular_file(target, none)) {
    return write_and_flush(::open(target.c_str(), O_WRONLY | O_CLOEXEC), bytes);
  }
  const std::string beside = fmt::format("{}.{}.new", target, new_token());  // another copy of the game may save too
  const mode_t rights = readers == Readers::OWNER ? 0600 : 0666;
  const int file = ::open(beside.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, rights);
  if (write_and_flush(file, bytes) && std::rename(beside.c_str(), target.c_str()) == 0) return true;
  const int why = errno;
  ::unlink(beside.c_str());
  errno = why;
  return false;
}

}  // namespace

tl::expected<std::optional<std::string>, std::string> read_user_file(const std::string& path) {
  const int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
  if (file < 0) {
    if (errno == ENOENT) return std::nullopt;
    return tl::unexpected<std::string>(std::strerror(errno));
  }
  std::string bytes;
  char piece[4096];
  ssize_t got = 0;
  do {
    got = ::read(file, piece, sizeof piece);
    if (got > 0) bytes.append(piece, static_cast<std::size_t>(got));
  } while (got > 0 || (got < 0 && errno == EINTR));
  const int why = errno;
  ::close(file);
  if (got < 0) return tl::unexpected<std::string>(std::strerror(why));
  return bytes;
}

bool write_user_file(const std::string& path, std::string_view bytes, Readers readers) {
  if (replace(path, bytes, readers)) return true;
  log_error_once(path, "{} could not be saved: {}.", path, std::strerror(errno));  // whoever tries again, tries often
  return false;
}

}  // namespace engine
