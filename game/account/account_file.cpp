#include "game/account/account_file.h"

#include "engine/hash.h"
#include "engine/key_file.h"
#include "engine/secrets.h"
#include "engine/text.h"

namespace kav {
namespace {

constexpr std::size_t DEVICE_BYTES = 12, KEY_BYTES = 32;
constexpr std::string_view DEVICE = "account", NOTES = "notes";
constexpr int VERSION = 1;

// As it was written, or nothing at all.
DeviceRecord read_device(const engine::Value& section) {
  DeviceRecord device = engine::from_value<DeviceRecord>(section);
  const bool is_whole = section["v"].integer() == VERSION && device.device.size() == 2 * DEVICE_BYTES &&
                        device.key.size() == 2 * KEY_BYTES;
  return is_whole ? device : DeviceRecord();
}

}  // namespace

std::string new_device_key() { return engine::to_hex(engine::random_bytes(KEY_BYTES)); }

void DeviceRecord::renew() {
  device = engine::to_hex(engine::random_bytes(DEVICE_BYTES));
  key = new_device_key();
  next_key.clear();
}

std::string key_digest(const std::string& key) { return engine::to_hex(engine::sha256(key)); }

std::string key_proof(const std::string& digest, const std::string& question, const std::string& service_id) {
  return engine::to_hex(engine::hmac_sha256(digest, question + service_id));
}

AccountFile::AccountFile(std::string path, std::string shared_path)
    : _path(std::move(path)), _shared_path(std::move(shared_path)) {
  const engine::KeyFile file = engine::KeyFile::load(_path);
  _device = read_device(file.section(DEVICE));
  _notes = file.section(NOTES);
  if (_device.state != DeviceRecord::State::NONE) return;
  const DeviceRecord shared = read_device(engine::KeyFile::load(_shared_path).section(DEVICE));
  if (shared.state != DeviceRecord::State::NONE) _shared = shared;
}

void AccountFile::settle_shared(const std::string& question, const std::string& proof, const std::string& service_id) {
  const auto is_known = [&](const std::string& key) {
    return !key.empty() && proof == key_proof(key_digest(key), question, service_id);
  };
  std::error_code none;
  if ((is_known(_shared->key) || is_known(_shared->next_key)) && set_device(*_shared)) {
    std::filesystem::remove(_shared_path, none);
  }
  _shared.reset();
}

bool AccountFile::set_device(const DeviceRecord& device) {
  if (device == _device) return true;
  if (device.state == DeviceRecord::State::NONE) {
    std::error_code none;
    std::filesystem::remove(_path, none);
  } else {
    engine::Value keys = engine::to_value(device);
    keys.set("v", VERSION);
    if (!write(DEVICE, keys)) return false;
  }
  _device = device;
  return true;
}

void AccountFile::set_note(std::string_view name, engine::Value note) {
  _notes.set(name, std::move(note));
  if (_device.state != DeviceRecord::State::NONE) write(NOTES, _notes);
}

bool AccountFile::write(std::string_view section, const engine::Value& keys) const {
  const auto set = [&](engine::KeyFile& file) { file.set(section, keys); };
  return _path.empty() || engine::KeyFile::change(_path, set, engine::Readers::OWNER);
}

}  // namespace kav
