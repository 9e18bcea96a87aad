// How the quantities of a match travel: places, headings and helms in steps fine enough for the eye, ships by number.
//
// Everything that leaves the session's own messages is made of these. Numbers are written low byte first.
#pragma once

#include "engine/fields.h"
#include "engine/maths.h"
#include "game/rules/match_setup.h"

namespace kav::wire {

// The first byte of a packet tells what it is.
inline constexpr engine::Always MT_SNAP{1}, MT_EVENTS{2}, MT_INPUT{3};

inline constexpr std::uint8_t NO_ID = 255;

// Whether number a of a count that starts again after its highest comes after b.
template <std::unsigned_integral Count>
constexpr bool seq_newer(Count a, Count b) {
  const auto ahead = static_cast<Count>(a - b);
  return ahead != 0 && ahead <= std::numeric_limits<Count>::max() / 2;
}

// --- places, over the square of ±POS_OFS metres -------------------------------------------------------------
inline constexpr double POS_OFS = 4300.0;
inline constexpr double POS_Q = 2.0 * POS_OFS / 0xFFFF;    // 0.131 m
inline constexpr double OWN_Q = 2.0 * POS_OFS / 0xFFFFFF;  // half a millimetre: the camera hangs on it

constexpr std::uint16_t q_pos(double v) { return engine::nearest<std::uint16_t>((v + POS_OFS) / POS_Q); }
constexpr double dq_pos(std::uint16_t q) { return q * POS_Q - POS_OFS; }
constexpr std::uint32_t q_own(double v) { return engine::nearest<std::uint32_t>((v + POS_OFS) / OWN_Q, 0, 0xFFFFFF); }
constexpr double dq_own(std::uint32_t q) { return q * OWN_Q - POS_OFS; }

// --- headings and helms ---------------------------------------------------------------------------------------
inline std::uint16_t q_yaw(double yaw) {
  constexpr double STEPS = 65536.0;
  const double turn = (engine::wrap_angle(yaw) + engine::PI) / engine::TAU;
  return static_cast<std::uint16_t>(engine::nearest<std::uint32_t>(turn * STEPS));
}
constexpr double dq_yaw(std::uint16_t q) { return q / 65536.0 * engine::TAU - engine::PI; }

struct Helm {
  int throttle = 0;     // −1 to 3
  double rudder = 0.0;  // −1 to 1
};
std::uint8_t q_helm(const Helm& helm);
Helm dq_helm(std::uint8_t q);

// --- kinds of fields ---------------------------------------------------------------------------------------------
struct ShipId {  // −1 for none
  void write(engine::ByteWriter& out, int id) const { out.put<std::uint8_t>(static_cast<std::uint8_t>(id)); }
  bool read(engine::ByteReader& in, int& id) const {
    const auto byte = in.take<std::uint8_t>();
    id = byte == NO_ID ? -1 : byte;
    return true;
  }
};
inline constexpr ShipId SHIP;

struct Place {
  void write(engine::ByteWriter& out, double v) const { out.put<std::uint16_t>(q_pos(v)); }
  bool read(engine::ByteReader& in, float& v) const {
    v = static_cast<float>(dq_pos(in.take<std::uint16_t>()));
    return true;
  }
};
inline constexpr Place PLACE;

inline constexpr engine::Scaled<std::uint16_t> TENTHS{10.0};      // hit points and whatever else stays below 6554
inline constexpr engine::Scaled<std::int16_t> HUNDREDTHS{100.0};  // up to ±327
inline constexpr engine::Scaled<std::uint8_t> SHARE{255.0};       // 0 to 1
// Where a ship, or something else on the sea, is.
inline constexpr auto SPOT = engine::Group([](auto& io, auto& pos) {
  io("x", pos.x, PLACE);
  io("z", pos.y, PLACE);
});
inline constexpr engine::Within LEVEL{1, 4};
inline constexpr engine::Within LAUNCHER{0, 3};
inline constexpr engine::OneOf SUPPLY = engine::one_of(SUPPLY_WORDS);

}  // namespace kav::wire
