#include "engine/fields.h"

#include <gtest/gtest.h>

#include <set>

namespace engine {
namespace {

enum class Flag { RED, BLACK };

struct Boat {
  int guns = 0;
  double speed = 0.0;
  Flag flag = Flag::RED;
  std::vector<int> crew;
  std::array<double, 2> masts{};
  std::optional<Flag> prize;
};

struct Metres {
  double step;

  bool read(ByteReader& in, std::array<double, 2>& both) const {
    for (double& one : both) one = in.take<std::uint8_t>() * step;
    return true;
  }
};

struct Prize {
  int none;

  bool read(ByteReader& in, std::optional<Flag>& flag) const {
    const auto byte = in.take<std::uint8_t>();
    if (byte != none) flag = static_cast<Flag>(byte % 2);
    return true;
  }
};

constexpr std::array<std::string_view, 2> FLAGS{"red", "black"}, BANNERS{"black", "red"};

std::string form_of(const auto& list) {
  FieldForm form;
  list(form, Boat());
  return form.text();
}

// Two programs whose lists differ must not take each other's bytes for their own.
TEST(Fields, HaveAnotherFormAfterAnyChange) {
  const std::vector<std::string> forms{
      form_of([](auto& io, const Boat& boat) {
        io("guns", boat.guns, U8);
        io("speed", boat.speed, Scaled<std::uint8_t>{10.0});
      }),
      form_of([](auto& io, const Boat& boat) { io("guns", boat.guns, U8); }),
      form_of([](auto& io, const Boat& boat) {
        io("speed", boat.speed, Scaled<std::uint8_t>{10.0});
        io("guns", boat.guns, U8);
      }),
      form_of([](auto& io, const Boat& boat) {
        io("guns", boat.guns, U16);
        io("speed", boat.speed, Scaled<std::uint8_t>{10.0});
      }),
      form_of([](auto& io, const Boat& boat) {
        io("guns", boat.guns, Within{0, 255});
        io("speed", boat.speed, Scaled<std::uint8_t>{4.0});
      }),
      form_of([](auto& io, const Boat& boat) {
        io("guns", boat.guns, Within{0, 9});
      }),
      form_of([](auto& io, const Boat& boat) {
        io("guns", boat.guns, Within{0, 10});
      }),
      form_of([](auto& io, const Boat& boat) { io("flag", boat.flag, one_of(FLAGS)); }),
      form_of([](auto& io, const Boat& boat) { io("flag", boat.flag, one_of(BANNERS)); }),
      form_of([](auto& io, const Boat& boat) { io("crew", boat.crew, ListOf(U8)); }),
      form_of([](auto& io, const Boat& boat) {
        io("crew", boat.crew, ListOf(Within{0, 9}));
      }),
      form_of([](auto& io, const Boat& boat) { io("masts", boat.masts, Metres{0.5}); }),
      form_of([](auto& io, const Boat& boat) { io("masts", boat.masts, Metres{0.25}); }),
      form_of([](auto& io, const Boat& boat) { io("prize", boat.prize, Prize{0}); }),
      form_of([](auto& io, const Boat& boat) { io("prize", boat.prize, Prize{255}); }),
  };
  const std::set<std::string> different(forms.begin(), forms.end());
  EXPECT_EQ(different.size(), forms.size());
  // The same from every compiler and on every machine, or friends could never meet.
  const std::string all = std::accumulate(forms.begin(), forms.end(), std::string());
  EXPECT_EQ(fnv1a(all), 3406340490u) << all;
}

struct Crew {
  int hands = 0, cooks = 0;
};

TEST(Fields, AListKnowsWhetherItIsComplete) {
  constexpr auto HANDS = [](auto& io, auto& crew) { io("hands", crew.hands, U8); };
  constexpr auto ALL = [](auto& io, auto& crew) {
    io("kind", crew, Always{7});  // no member
    io("hands", crew.hands, U8);
    io.leave_out(crew.cooks);
  };
  static_assert(!names_all_members<Crew>(HANDS));
  static_assert(names_all_members<Crew>(ALL));
}

}  // namespace
}  // namespace engine
