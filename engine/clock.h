// Time, handed in to whoever needs it, so that a test can set it and jump.
#pragma once

#include <cstdint>

namespace engine {

class Clock {
 public:
  virtual ~Clock() = default;

  virtual std::int64_t micros() const = 0;  // monotonic, from an arbitrary start
  std::int64_t millis() const { return micros() / 1000; }
  double ms_since(std::int64_t start_micros) const { return static_cast<double>(micros() - start_micros) / 1000.0; }
  virtual double unix_seconds() const = 0;  // wall clock
};

// The machine's own.
class SystemClock final : public Clock {
 public:
  std::int64_t micros() const override;
  double unix_seconds() const override;
};

// Stands until it is moved.
class ManualClock final : public Clock {
 public:
  std::int64_t micros() const override { return _micros; }
  double unix_seconds() const override { return _unix_seconds; }

  void advance(double seconds);
  void set_unix_seconds(double seconds) { _unix_seconds = seconds; }

 private:
  std::int64_t _micros = 0;
  double _unix_seconds = 0.0;
};

}  // namespace engine
