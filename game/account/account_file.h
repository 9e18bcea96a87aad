// What makes this device its captain's: the key that only it and the account service know, kept in a file that only its
// owner can read.
#pragma once

#include "engine/value_fields.h"

namespace kav {

using engine::Either;

struct DeviceRecord {
  enum class State {
    NONE,
    PENDING,  // something that makes a captain of this device is under way
    OK,
    UNKNOWN,  // the service doesn't know the key any more
  };
  enum class Pending { NONE, CREATE, LINK, SIGN_IN };

  State state = State::NONE;
  Pending pending = Pending::NONE;
  std::string device, key;
  std::string next_key;    // that the service may already have in the key's place, or not yet
  std::string name, code;  // the captain's
  int port = 0;            // that worked last

  void renew();  // another device, as far as the service can tell
  bool operator==(const DeviceRecord&) const = default;
};
inline constexpr engine::Words<DeviceRecord::State> DEVICE_STATE_WORDS{"", "pending", "ok", "unknown"};
inline constexpr engine::Words<DeviceRecord::Pending> PENDING_WORDS{"", "create", "link", "signin"};
constexpr void fields(auto& io, Either<DeviceRecord> auto& device) {
  io("state", device.state, DEVICE_STATE_WORDS);
  io("pending_op", device.pending, PENDING_WORDS);
  io("dev", device.device);
  io("key", device.key);
  io("key_next", device.next_key);
  io("name", device.name);
  io("code", device.code);
  io("port_ok", device.port);
}

std::string new_device_key();
std::string key_digest(const std::string& key);  // all that a service keeps of it
// By which a service shows that it has the digest: another answer to each question, and none that serves another
// service.
std::string key_proof(const std::string& digest, const std::string& question, const std::string& service_id);

// The file also holds notes of what else must outlive a run.
class AccountFile {
 public:
  // Without a path nothing outlives this run. The other file is from the time when services shared one.
  explicit AccountFile(std::string path, std::string shared_path = "");

  const DeviceRecord& device() const { return _device; }
  // False when it couldn't be kept; then the record is as it was. One without a state erases the file.
  bool set_device(const DeviceRecord& device);

  // What stands in the shared file, as long as nobody knows whose it is. It moves here if this service proves that it
  // knows the key.
  const std::optional<DeviceRecord>& shared() const { return _shared; }
  void settle_shared(const std::string& question, const std::string& proof, const std::string& service_id);

  const engine::Value& note(std::string_view name) const { return _notes[name]; }
  void set_note(std::string_view name, engine::Value note);

 private:
  bool write(std::string_view section, const engine::Value& keys) const;

  const std::string _path, _shared_path;
  DeviceRecord _device;
  std::optional<DeviceRecord> _shared;
  engine::Value _notes;
};

}  // namespace kav
