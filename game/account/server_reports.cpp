/*
 * Writes and reads reports as a line with the HMAC in hex, followed by the JSON it was reckoned
 * from. The reader checks the proof over the text exactly as it stands in the file, and parses it
 * only afterwards.
 */
#include "game/account/server_reports.h"

#include "engine/hash.h"
#include "engine/secrets.h"
#include "engine/text.h"
#include "engine/user_file.h"

namespace kav {

std::string report_folder(const std::string& key_file) {
  return std::filesystem::path(key_file).replace_filename("reports").string();
}

// The proof stands in the first line.
bool write_report(const std::string& path, const engine::Value& report, const TicketKeys& keys) {
  const std::string text = engine::to_json(report);
  // The first key signs, while read_report() accepts any of them, so files signed with an older
  // key can be read as long as it stays in the list.
  return engine::write_user_file(path, engine::to_hex(engine::hmac_sha256(keys.results.front(), text)) + '\n' + text,
                                 engine::Readers::OWNER);
}

std::optional<engine::Value> read_report(const std::string& path, const TicketKeys& keys) {
  const auto file = engine::read_user_file(path);
  if (!file || !*file) return std::nullopt;
  const std::string_view all = **file, proof = all.substr(0, all.find('\n'));
  // Without a line break the proof is the whole file; the min keeps substr from throwing then.
  const std::string_view text = all.substr(std::min(proof.size() + 1, all.size()));
  const auto signed_it = [&](const std::string& key) {
    return engine::is_same_secret(proof, engine::to_hex(engine::hmac_sha256(key, text)));
  };
  if (std::ranges::none_of(keys.results, signed_it)) return std::nullopt;
  auto report = engine::parse_json(text);
  return report ? std::optional(std::move(*report)) : std::nullopt;
}

}  // namespace kav
