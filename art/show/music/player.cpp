/*
 * Writes a score as a MIDI file with one track. Building a Player already plays the whole piece:
 * section by section, each line is turned into raw messages stamped with a time in milliseconds
 * from the start. These gather unsorted in one list, and file() then sorts them and writes the
 * gaps between them. The instruments' channels and settings are worked out on first use and shared
 * by all lines, while the random numbers start afresh with each time through.
 */
#include "art/show/music/player.h"

#include <algorithm>

#include "engine/log.h"
#include "engine/maths.h"
#include "engine/random.h"

namespace art {
namespace {

using engine::clamp;

constexpr int KIT_CHANNEL = 9;
// The numbers are those of the MIDI controllers; they go into the messages as they are.
enum Controller { BANK = 0, LEVEL = 7, PAN = 10, EXPRESSION = 11, ROOM = 91 };

struct Event {
  int at_ms;
  int order;  // of those at one moment: what ends, what is set, what begins
  std::string bytes;
};

std::string bytes(std::initializer_list<int> values) {
  std::string out;
  for (const int value : values) out += static_cast<char>(value);
  return out;
}

// Highest byte first, as MIDI wants it: number(1000, 2) gives 03 e8.
std::string number(std::uint32_t value, int size) {
  std::string out;
  for (int i = size; i-- > 0;) out += static_cast<char>(value >> (8 * i));
  return out;
}

// The last byte has its top bit clear and those before it have it set: 200 becomes 81 48, and 0 is
// a single zero byte.
std::string length(std::uint32_t value) {  // seven bits to a byte
  std::string out(1, static_cast<char>(value & 0x7f));
  while (value >>= 7) out.insert(out.begin(), static_cast<char>(0x80 | (value & 0x7f)));
  return out;
}

class Player {
 public:
  // The round after the last is the one that fills more_s. With 30 s, two times and 0.1 s more,
  // rounds begin at 0, 30000 and 60000 ms and all is cut at 60100.
  Player(const Score& score, int times, double more_s)
      : _score(score), _end_ms(1000.0 * (times * score.seconds() + more_s)) {
    for (int time = 0; time <= times; ++time) play_through(1000.0 * time * score.seconds());
  }

  std::string file() {
    // Ends go before beginnings, or a key struck again in the same millisecond would be silenced
    // at once. The sort must be stable, because tune() relies on its bank staying ahead of its
    // program.
    std::ranges::stable_sort(_events, {}, [](const Event& event) { return std::pair(event.at_ms, event.order); });
    std::string track = bytes({0, 0xff, 0x51, 3}) + number(1000000, 3);  // a beat is a second
    int now = 0;
    // The file wants the time since the event before, so events at 500 and 700 are written as 500
    // and 200.
    for (const Event& event : _events) track += length(event.at_ms - std::exchange(now, event.at_ms)) + event.bytes;
    track += bytes({0, 0xff, 0x2f, 0});
    // A header of six bytes: format 0, one track, 1000 ticks to a beat. With a beat of one second
    // a tick is a millisecond, so at_ms needs no conversion.
    return "MThd" + number(6, 4) + number(0, 2) + number(1, 2) + number(1000, 2) + "MTrk" +
           number(static_cast<std::uint32_t>(track.size()), 4) + track;
  }

 private:
  void play_through(double from_ms) {
    if (from_ms >= _end_ms) return;
    // The same seed each round gives every note the same small errors again, so the rounds match.
    _random = engine::Random(1);
    for (const std::string& name : _score.form) {
      const Section& section = _score.sections.at(name);
      for (const Line& line : section.lines) {
        // Lines count their steps from the beginning of their section; swell() and sound() add
        // this to them.
        _from_ms = from_ms;
        switch (line.kind) {
          case Line::Kind::SINGS:
            sing(line);
            break;
          case Line::Kind::PLAYS:
            play_pattern(section, line);
            break;
          case Line::Kind::HOLDS:
            hold(section, line);
            break;
          case Line::Kind::BEATS:
            beat(section, line);
            break;
        }
      }
      // The harmony's bars alone decide how long a section is, whatever its lines hold.
      from_ms += static_cast<double>(section.bars.size()) * _score.bar * _score.step_ms;
    }
  }

  // --- the four ways to play ---

  void sing(const Line& line) {
    for (const Note& note : melody(line)) {
      // Once for the note and not for each key, since expression belongs to the whole channel.
      swell(line, note.at, note.length, 0.86, 1.0, 0.9);
      for (const int key : note.keys) sound(line, key, note.at, 0.96 * note.length, weight(note.at));
    }
  }

  // A digit is a chord tone counted from the instrument's lowest key, 0 the chord's bass, a dot holds, a dash rests.
  void play_pattern(const Section& section, const Line& line) {
    // No length means a single point, here full expression, in case another line of the same
    // instrument left it lower.
    swell(line, 0.0, 0.0, 1.0, 1.0, 1.0);
    each_step(section, line, [&](double at, std::string_view rest, const Chord& chord) {
      if (rest[0] < '0' || rest[0] > '9') return;
      // The note lasts through the dots behind it: "1..-" sounds for three steps. It can't reach
      // beyond its own word, so it ends with the bar at the latest.
      const auto held = rest.find_first_not_of('.', 1);
      sound(line, tone(chord, line.who->lowest, rest[0] - '0'), at,
            static_cast<double>(held == rest.npos ? rest.size() : held), weight(at));
    });
  }

  void beat(const Section& section, const Line& line) {
    swell(line, 0.0, 0.0, 1.0, 1.0, 1.0);
    each_step(section, line, [&](double at, std::string_view rest, const Chord&) {
      // The letters carry the stress themselves, so weight() has no part in this; other characters
      // are silent.
      const double force = rest[0] == 'X' ? 1.0 : rest[0] == 'x' ? 0.78 : rest[0] == 'o' ? 0.55 : 0.0;
      if (force > 0.0) sound(line, line.who->lowest, at, 1.0, force);
    });
  }

  // As many voices as it says, each moving as little as it can from chord to chord.
  void hold(const Section& section, const Line& line) {
    const std::size_t voices = clamp<std::size_t>(static_cast<std::size_t>(line.words[0][0] - '0'), 1, 6);
    const bool grows = line.words.size() > 1 && line.words[1] == "grows";
    std::vector<int> keys;
    const Chord* before = nullptr;
    const int bars = static_cast<int>(section.bars.size());
    for (int bar = 0; bar < bars; ++bar) {
      const auto& chords = section.bars[static_cast<std::size_t>(bar)];
      // The chords of a bar share it evenly: two in a bar of 16 steps get 8 each.
      const double steps = static_cast<double>(_score.bar) / static_cast<double>(chords.size());
      for (std::size_t i = 0; i < chords.size(); ++i) {
        const double at = bar * _score.bar + static_cast<double>(i) * steps;
        // The first chord has no predecessor: keys is empty and before is null, and awkwardness()
        // looks at before only when there are last keys.
        keys = voicing(chords[i], before, keys, voices, line.who->lowest);
        before = &chords[i];
        // Growing goes from 0.45 to nearly 1 over the section, with 0.725 at its middle. Each
        // chord swells slightly on its way, and swell() clamps what goes beyond full.
        const double from = grows ? engine::lerp(0.45, 1.0, at / (bars * _score.bar)) : 0.8;
        swell(line, at, steps, from, grows ? from + 0.05 : 1.0, grows ? from + 0.06 : 0.8);
        for (const int key : keys) sound(line, key, at, steps, 0.85);
      }
    }
  }

  // --- what they have in common ---

  template <class Do>
  void each_step(const Section& section, const Line& line, const Do& action) {
    for (int bar = 0; bar < static_cast<int>(section.bars.size()); ++bar) {
      // Fewer words than bars start over, so one word serves for the whole section. read_line()
      // makes sure there is at least one.
      const std::string& pattern = line.words[static_cast<std::size_t>(bar) % line.words.size()];
      for (std::size_t i = 0; i < pattern.size(); ++i) {
        const double share = static_cast<double>(i) / static_cast<double>(pattern.size());
        action((bar + share) * _score.bar, std::string_view(pattern).substr(i), section.chord(bar, share));
      }
    }
  }

  // From lowest key 48, C major gives 48, 52, 55 and 60 for 1 to 4. With C/E, 0 gives 52.
  static int tone(const Chord& chord, int lowest, int which) {
    int key = lowest;
    if (which == 0) {
      while (key % 12 != chord.bass) ++key;
      return key;
    }
    for (;; ++key) {
      if (std::ranges::find(chord.tones, key % 12) != chord.tones.end() && --which == 0) return key;
    }
  }

  static std::vector<int> voicing(const Chord& chord, const Chord* before, const std::vector<int>& last,
                                  std::size_t voices, int lowest) {
    std::vector<int> tones;
    for (int key = lowest; key < lowest + 21; ++key) {
      if (std::ranges::find(chord.tones, key % 12) != chord.tones.end()) tones.push_back(key);
    }
    std::vector<int> best, now(voices);
    double least = engine::INF;
    // Tries every rising choice of different chord tones; of equally good ones the first found
    // stays. If there are fewer tones than voices, the result is empty.
    const auto choose = [&](const auto& self, std::size_t voice, std::size_t from) -> void {
      if (voice == voices) {
        const double cost = awkwardness(chord, before, last, now, lowest);
        if (cost < least) least = cost, best = now;
        return;
      }
      for (std::size_t i = from; i < tones.size(); ++i) now[voice] = tones[i], self(self, voice + 1, i + 1);
    };
    choose(choose, 0, 0);
    return best;
  }

  static double awkwardness(const Chord& chord, const Chord* before, const std::vector<int>& last,
                            const std::vector<int>& now, int lowest) {
    double cost = 0.0;
    for (const int tone : chord.tones) {
      const auto doubled = std::ranges::count_if(now, [&](int key) { return key % 12 == tone; });
      // A missing root or perfect fifth is forgiven more easily than a missing third or seventh,
      // which give the chord its character.
      if (doubled == 0) cost += tone == chord.tones[0] ? 3.0 : tone == (chord.tones[0] + 7) % 12 ? 2.0 : 9.0;
    }
    for (std::size_t i = 1; i < now.size(); ++i) cost += 2.0 * std::max(0, now[i] - now[i - 1] - 8);
    for (std::size_t i = 0; i < now.size(); ++i) {
      if (last.empty()) {
        // At the start there is nothing to move from, so the voices are drawn to 4, 8, 12 and so
        // on above the lowest key.
        cost += 0.5 * std::abs(now[i] - lowest - 4 - 4 * static_cast<int>(i));
        continue;
      }
      cost += std::abs(now[i] - last[i]);
      // True if a voice moves and stays a fifth or an octave from the lower one: 67 over bass 0,
      // then 74 over bass 7. Adding 120 keeps the remainder from being negative.
      const auto parallel = [&](int low, int low_last) {
        const int interval = (now[i] - low + 120) % 12;
        return now[i] != last[i] && (interval == 7 || interval == 0) && interval == (last[i] - low_last + 120) % 12;
      };
      if (parallel(chord.bass, before->bass)) cost += 5.0;
      for (std::size_t j = 0; j < i; ++j) cost += parallel(now[j], last[j]) ? 8.0 : 0.0;
    }
    return cost;
  }

  double weight(double at) const {  // of a beat
    const double in_bar = std::fmod(at, _score.bar);
    return in_bar == 0.0 ? 1.0 : std::fmod(in_bar, _score.bar / 2.0) == 0.0 ? 0.94 : 0.86;
  }

  int channel(const Instrument& who) {
    if (who.bank == 128) return KIT_CHANNEL;
    const auto known = std::ranges::find(_channels, &who);
    // Taken before push_back, which may leave the iterator dangling.
    const int index = static_cast<int>(known - _channels.begin());
    if (known == _channels.end()) _channels.push_back(&who);
    if (index >= 15) engine::log_error("{}: there is no place for {}", _score.name, who.name);
    // Steps over the kit's channel, so the tenth instrument gets channel 10, counted from 0.
    return index < KIT_CHANNEL ? index : index + 1;
  }

  void tune(const Instrument& who) {
    if (std::ranges::find(_tuned, &who) != _tuned.end()) return;
    _tuned.push_back(&who);
    const int on = channel(who);
    // All at time 0, however late the instrument comes in, so that it is ready before its first
    // note.
    const auto set = [&](int what, int value) { add(0.0, 0, bytes({0xb0 | on, what, clamp(value, 0, 127)})); };
    if (on != KIT_CHANNEL) set(BANK, who.bank);
    add(0.0, 0, bytes({0xc0 | on, who.program}));
    set(LEVEL, who.level);
    set(PAN, 64 + who.pan);
    set(ROOM, who.room);
  }

  // How a note lives, from its beginning over its height to its end.
  void swell(const Line& line, double at, double steps, double from, double height, double to) {
    tune(*line.who);
    const int on = channel(*line.who);
    const double start = _from_ms + at * _score.step_ms, ms = steps * _score.step_ms;
    // A short note gets one point at its full height, a longer one a point every 60 ms: 20 of them
    // in 1200 ms.
    const int points = ms < 600.0 ? 1 : static_cast<int>(ms / 60.0);
    for (int i = 0; i < points; ++i) {
      const double share = static_cast<double>(i) / points;
      const double value = points == 1   ? height
                           : share < 0.5 ? engine::lerp(from, height, engine::smoothstep(0.0, 0.5, share))
                                         : engine::lerp(height, to, engine::smoothstep(0.5, 1.0, share));
      add(start + share * ms, 1, bytes({0xb0 | on, EXPRESSION, clamp(static_cast<int>(127.0 * value), 0, 127)}));
    }
  }

  // Nobody plays like a clock.
  void sound(const Line& line, int key, double at, double steps, double weight) {
    tune(*line.who);
    const int on = channel(*line.who);
    const double start = _from_ms + at * _score.step_ms + _random.real(0.0, 14.0);
    const int force = static_cast<int>(line.force * weight + _random.real(-4.0, 4.0));
    // Only after both random numbers are drawn: in a round that is cut short, the lines that
    // follow still get the same ones as before.
    if (start >= _end_ms) return;
    // At least 1, because a beginning with force 0 means an end in MIDI.
    add(start, 2, bytes({0x90 | on, key, clamp(force, 1, 127)}));
    // Never later than the end of the piece, or add() would drop it and the note would hang.
    add(std::min(_end_ms, start + std::max(30.0, steps * _score.step_ms - 12.0)), 0, bytes({0x80 | on, key, 0}));
  }

  void add(double at_ms, int order, std::string what) {
    if (at_ms <= _end_ms) _events.push_back({static_cast<int>(at_ms), order, std::move(what)});
  }

  const Score& _score;
  const double _end_ms;
  double _from_ms = 0.0;
  engine::Random _random;
  // Instruments are told apart by address. The kit's appear only in _tuned, as they share one
  // channel.
  std::vector<const Instrument*> _channels, _tuned;
  std::vector<Event> _events;
};

}  // namespace

std::string play(const Score& score, int times, double more_s) { return Player(score, times, more_s).file(); }

}  // namespace art
