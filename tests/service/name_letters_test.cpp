#include "service/name_letters.h"

#include <gtest/gtest.h>

#include "engine/text.h"

namespace kav::service {
namespace {

std::string fault(std::string_view name) { return std::string(fault_of_letters(engine::composed(name))); }

TEST(NameLetters, AreThoseThatPeopleWriteAtHome) {
  constexpr std::string_view NAMES =
      "Đorđe Øre|Nguyễn Thảo|Əli|Ọ̀láolúwa|Kɔfi|Ирина|Νίκος|Սևակ|"
      "გიორგი|ᲒᲘᲝᲠᲒᲘ|שירה|שָׂרָה|أحمد ٧|علی‌رضا|"
      "محـــمد|अनन्या|র‍্যাব|தமிழ்|ශ්‍රී|น้ำฝน|"
      "လျှို့ဝှက်|ខ្មែរ|አበበ|佐々木 2|さくら|ローラ|ゆきchan|"
      "김민준|ㅋㅋㅋ|ㄅㄆㄇ";
  for (const std::string_view name : engine::split(NAMES, '|')) {
    EXPECT_EQ(fault(name), "") << name;
  }
}

TEST(NameLetters, AreEnoughAndNotTooMany) {
  for (const char* name : {"Ann", "李", "김", "גל", "ฝน", "مي", "Sixteen letters8"}) EXPECT_EQ(fault(name), "") << name;
  for (const char* name : {"", "An", "Vũ", "A B", "An\u200C", "7", "ー", "Seventeen letters"}) {
    EXPECT_EQ(fault(name), "name_length") << name;
  }
}

TEST(NameLetters, RefuseWhatIsntANameOrHidesOne) {
  for (const auto& [name, why] : {std::pair{"Anne_B", "name_chars"},
                                  {"O'Brien", "name_chars"},
                                  {"Anne🔥", "name_chars"},
                                  {"김민준이서연박도현최지우_", "name_chars"},    // within a moment, or all would wait
                                  {"\u0301\u0302\u0303", "name_length"},          // marks alone
                                  {"Anne \u0301", "name_chars"},                  // and on a blank
                                  {"Ann\u0301\u0302\u0303\u0304", "name_chars"},  // more than fit
                                  {"ก่่่ข", "name_bad"},
                                  {"\u3164\u3164\u3164", "name_bad"},  // which nobody sees
                                  {"Anne\u202E", "name_chars"},
                                  {"ـــ", "name_bad"},
                                  {"ǀanne", "name_bad"},
                                  {"𠮷野家", "name_bad"},  // which the game's fonts lack
                                  {"Аnne", "name_mixed"},
                                  {"Tom ทอม", "name_mixed"},
                                  {"אanne", "name_mixed"},
                                  {"Guest 1234", "name_bad"},
                                  {"gυεѕт", "name_mixed"},
                                  {"GUE5TS", "name_bad"},
                                  {"Gʋest", "name_bad"},
                                  {"Ali\u0307", "name_bad"}}) {
    EXPECT_EQ(fault(name), why) << name;
  }
}

bool are_alike(std::string_view one, std::string_view other) {
  const Likeness its = likeness(one), another = likeness(other);
  return its.written == another.written || its.capitals == another.capitals;
}

TEST(NameLetters, LookAlikeWhoeverWritesThem) {
  for (const auto& [name, other] : {std::pair{"Anne Bonny", "ANNEB0NNY"},
                                    {"Bill", "BiII"},
                                    {"Big Sail 5", "B1g-Sa1ls"},
                                    {"Cameron", "Carneron"},
                                    {"Wendy", "VVendy"},
                                    {"Bill", "Biㅣㅣ"},
                                    {"Émile", "E\u0301MILE"},
                                    {"Größe", "GRÖSSE"},
                                    {"İlker", "ilker"},
                                    {"Işıl", "IŞIL"},
                                    {"AHHA", "Анна"},
                                    {"Maë", "МАЁ"},
                                    {"Kɔ\u0306fi", "Kɔ\u030Cfi"},
                                    {"vova", "νονα"},
                                    {"Алёна", "АЛЕНА"},
                                    {"Νίκος", "ΝΙΚΟΣ"},
                                    {"გიორგი", "ᲒᲘᲝᲠᲒᲘ"},
                                    {"علی", "عـلي"},
                                    {"علی‌رضا", "علیرضا"},
                                    {"أحمد ٧", "احمد ۷"},
                                    {"أحمد ٤", "احمد 4"},
                                    {"فاطمة", "فاطمه"},
                                    {"فاطمة", "ڧاطمة"},
                                    {"שָׂרָה", "שרה"},
                                    {"แดง", "เเดง"},
                                    {"கௌரி", "கெளரி"},
                                    {"கமல்", "௧மல்"},
                                    {"അരുൺ", "അരുണ്\u200D"},
                                    {"ফরিদ", "ফব়িদ"},
                                    {"が", "か\u3099"},
                                    {"ガラ", "ｶﾞﾗ"},
                                    {"ヘレン", "へレン"},
                                    {"ロー", "口一"},
                                    {"カニ", "力二"},
                                    {"김", "\u1100\u1175\u11B7"}}) {
    EXPECT_TRUE(are_alike(name, other)) << name << ' ' << other;
  }
}

TEST(NameLetters, TellPeopleApartAsTheyDoAtHome) {
  for (const auto& [name, other] : {std::pair{"Hùng", "Hưng"},
                                    {"Anne", "Änne"},
                                    {"ثریا", "پریا"},
                                    {"คิว", "ดิว"},
                                    {"が", "か"},
                                    {"किरण", "करण"},
                                    {"రామ", "రావు"},
                                    {"שירה", "שרה"},
                                    {"土", "士"},
                                    {"Anne", "Anna"}}) {
    EXPECT_FALSE(are_alike(name, other)) << name << ' ' << other;
  }
}

}  // namespace
}  // namespace kav::service
