// A piece of music as it is written down in art/scores/, where `orchestra` tells about the notation.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace art {

struct Instrument {
  std::string name;
  int bank = 0, program = 0;  // of the sound font
  int level = 100, pan = 0, room = 40;
  int lowest = 60;  // where its chord tones begin, as a MIDI key. For one drum of a kit: its key
};

struct Chord {
  std::string name;
  int bass = 0;            // semitones above C
  std::vector<int> tones;  // the root first

  bool has(int key) const;
};

struct Line {
  enum class Kind { SINGS, PLAYS, HOLDS, BEATS };
  const Instrument* who;
  int force;
  Kind kind;
  std::vector<std::string> words;
};

struct Section {
  std::vector<std::vector<Chord>> bars;
  std::vector<Line> lines;

  const Chord& chord(int bar, double share) const;  // 0 is where the bar begins, 1 where it ends
};

struct Score {
  std::string name;
  int bar = 0;           // steps
  double step_ms = 0.0;  // how long each is
  bool loops = true;
  double lasts_on_s = 0.0;  // after the last bar, of a piece that doesn't loop
  std::vector<std::string> form;
  std::map<std::string, Section> sections;

  int bars() const;
  double seconds() const { return bars() * bar * step_ms / 1000.0 + lasts_on_s; }
};

struct Note {
  double at = 0.0, length = 0.0;  // steps
  std::vector<int> keys;
};
std::vector<Note> melody(const Line& line);  // what a line that SINGS says

using Orchestra = std::map<std::string, Instrument, std::less<>>;
Orchestra read_orchestra(std::string_view text);
// Complains in the log, and ends the program, about anything that can't be played as it stands.
Score read_score(std::string_view name, std::string_view text, const Orchestra& orchestra);

// What an ear would stumble over: strong beats against the harmony, leaps that nobody sings, melody and bass that run
// in parallel fifths or octaves.
void check_melodies(const Score& score);

}  // namespace art
