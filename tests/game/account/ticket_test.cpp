#include "game/account/ticket.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <fstream>

#include "engine/hash.h"
#include "engine/text.h"

namespace kav {
namespace {

constexpr std::int64_t NOW = 1'800'000'000;

class Tickets : public testing::Test {
 protected:
  std::string check(const std::string& text) {
    const auto checked = check_ticket(text, keys, std::array{Mode::QUICK, Mode::BR}, NOW, NOW - 30, used);
    if (checked) read = *checked;
    return checked ? "" : std::string(checked.error());
  }
  // With other claims than a service of ours would make, but signed all the same.
  std::string sign(std::string_view claims) const {
    const std::string head = fmt::format("v1.{}.{}", keys.current, engine::to_base64url(claims));
    return fmt::format("{}.{}", head, engine::to_base64url(engine::hmac_sha256(keys.tickets.at(keys.current), head)));
  }

  const TicketKeys keys = ticket_keys(std::string(32, 'k'));
  Ticket ticket{.account = "17",
                .name = "Anne",
                .mode = Mode::BR,
                .issued = NOW,
                .expires = NOW + 60,
                .once = std::string(32, 'a'),
                .party = "go",
                .party_size = 3,
                .look = {1, 0, 2},
                .wear = std::vector{WearShare{{0, 2, 0}, 400}}};
  UsedTickets used;
  Ticket read;
};

TEST_F(Tickets, TellWhoACaptainIsOnce) {
  const std::string text = sign_ticket(ticket, keys);
  EXPECT_EQ(check(text), "");
  EXPECT_EQ(read.account + read.name + read.party, "17Annego");
  EXPECT_EQ(read.mode, Mode::BR);
  EXPECT_EQ(read.party_size, 3);
  EXPECT_EQ(read.look, (Looks{1, 0, 2}));
  EXPECT_EQ(read.wear, ticket.wear);
  EXPECT_EQ(check(text), "replay");
  used.forget_expired(NOW + 60);
  EXPECT_EQ(check(text), "replay");
  used.forget_expired(NOW + 61);
  EXPECT_EQ(check(text), "");
}

TEST_F(Tickets, CountForAMinuteOnly) {
  const auto with = [&](std::int64_t issued, std::int64_t expires) {
    ticket.issued = NOW + issued;
    ticket.expires = NOW + expires;
    ticket.once[0] = static_cast<char>(ticket.once[0] == 'f' ? '0' : ticket.once[0] + 1);
    return check(sign_ticket(ticket, keys));
  };
  EXPECT_EQ(with(0, 60), "");
  EXPECT_EQ(with(0, 61), "life");
  EXPECT_EQ(with(1, 0), "life");
  EXPECT_EQ(with(2, 62), "");
  EXPECT_EQ(with(3, 63), "future");
  EXPECT_EQ(with(-30, 0), "");
  EXPECT_EQ(with(-31, 20), "early");
  EXPECT_EQ(with(-20, -1), "expired");
  ticket.mode = Mode::PRACTICE;
  EXPECT_EQ(with(0, 60), "unit");
}

TEST_F(Tickets, CantBeForged) {
  const std::string text = sign_ticket(ticket, keys);
  EXPECT_EQ(check(text + "="), "mac");
  EXPECT_EQ(check(text.substr(0, text.size() - 1)), "mac");
  std::string changed = text;
  changed[20] = changed[20] == 'A' ? 'B' : 'A';
  EXPECT_EQ(check(changed), "mac");
  EXPECT_EQ(check(sign_ticket(ticket, ticket_keys(std::string(32, 'x')))), "kid");
  for (const std::string none : {"", "v1.a.b", "v2.a.b.c"}) EXPECT_EQ(check(none), "format");
  EXPECT_EQ(check("v1." + std::string(598, 'a')), "format");
}

TEST_F(Tickets, AreCheckedFieldByField) {
  const std::string good =
      fmt::format(R"("a":"17","n":"Anne","u":"br","i":{},"x":{}.0,"j":"{}")", NOW, NOW + 9, ticket.once);
  for (const auto& [claims, why] : {std::pair<std::string, std::string>{"[]", "json"},
                                    {"{" + good.substr(9) + "}", "json"},
                                    {"{" + good + R"(,"g":"go"})", "json"},
                                    {"{" + good + R"(,"g":"go","s":65})", "json"},
                                    {"{" + good + R"(,"k":[1,2],"w":[1,0,0,600,0,2,0,500]})", ""}}) {
    EXPECT_EQ(check(sign(claims)), why) << claims;
  }
  EXPECT_EQ(read.look, Looks{});
  EXPECT_FALSE(read.wear);  // more than everybody
  ticket.once[0] = 'b';
  ticket.wear = std::vector{WearShare{{0, 0, 0}, 100}};
  EXPECT_EQ(check(sign_ticket(ticket, keys)), "");
  EXPECT_FALSE(read.wear);
}

TEST(TicketKeys, ComeFromAFileAndTheOneBeforeIt) {
  const std::string folder = fmt::format("{}keys_{}/", testing::TempDir(), getpid());
  std::filesystem::create_directories(folder);
  const auto write = [&](const std::string& name, const std::string& bytes) { std::ofstream(folder + name) << bytes; };
  write("ticket.key", std::string(31, 'k'));
  EXPECT_FALSE(load_ticket_keys(folder + "ticket.key"));
  EXPECT_FALSE(load_ticket_keys(folder + "nothing"));
  write("ticket.key", std::string(32, 'k'));
  write("ticket.prev.key", std::string(32, 'p'));
  const TicketKeys keys = load_ticket_keys(folder + "ticket.key").value();
  EXPECT_EQ(keys.current, ticket_keys(std::string(32, 'k')).current);
  EXPECT_TRUE(keys.tickets.contains(ticket_keys(std::string(32, 'p')).current));
  std::filesystem::remove_all(folder);
}

}  // namespace
}  // namespace kav
