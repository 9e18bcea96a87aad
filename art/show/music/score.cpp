/*
 * Reads the orchestra and the scores from plain text and checks them. Text is cut into lines of
 * words, and the first word of a line decides what the rest means. The orchestra must be read
 * first and outlive the scores, because each line of a score points to its instrument there.
 * Mistakes that would put the music out of joint end the program while reading; check_melodies()
 * only logs what may sound bad. melody() turns a sung line's words into notes, for the checks and
 * for the player alike.
 */
#include "art/show/music/score.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>

#include "engine/log.h"
#include "engine/text.h"

namespace art {
namespace {

// It never returns, so callers may use the value they have just tested without another branch.
template <class... Args>
[[noreturn]] void give_up(fmt::format_string<Args...> format, Args&&... args) {
  engine::log_error("{}", fmt::format(format, std::forward<Args>(args)...));
  std::exit(1);
}

// Empty words are dropped, so columns can be lined up with several spaces.
std::vector<std::string> words(std::string_view line) {
  std::vector<std::string> out;
  for (const std::string_view word : engine::split(line, ' ')) {
    if (!word.empty()) out.emplace_back(word);
  }
  return out;
}

std::vector<std::vector<std::string>> lines(std::string_view text) {
  std::vector<std::vector<std::string>> out;
  for (const std::string_view line : engine::split(text, '\n')) {
    // No line comes out empty, so line[0] can be read without asking. A # counts as a remark only
    // at the beginning of the first word, which leaves F# alone.
    if (auto found = words(line); !found.empty() && !found[0].starts_with('#')) out.push_back(std::move(found));
  }
  return out;
}

// The whole word must be a number; "4x" is none. This is how a length is told from the next note.
std::optional<double> number(std::string_view word) {
  double value = 0.0;
  const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value);
  if (error != std::errc() || end != word.data() + word.size()) return {};
  return value;
}

double need_number(std::string_view word) {
  const auto value = number(word);
  if (!value) give_up("{} should be a number", word);
  return *value;
}

// C, F# or Bb at the beginning of a word, which loses it.
int take_tone(std::string_view& word) {
  // A letter's place is its distance from C in semitones, and the dots keep the places of the
  // black keys: F is at 5.
  constexpr std::string_view LETTERS = "C.D.EF.G.A.B";
  const auto letter = word.empty() ? word.npos : LETTERS.find(word[0]);
  if (letter == word.npos || word[0] == '.') give_up("{} should begin with a tone", word);
  word.remove_prefix(1);
  int tone = static_cast<int>(letter);
  if (word.starts_with('#')) ++tone, word.remove_prefix(1);
  if (word.starts_with('b')) --tone, word.remove_prefix(1);
  // Brings Cb round to 11 and B# to 0.
  return (tone + 12) % 12;
}

// C4 is 60 and Bb3 is 12 * 4 + 10 = 58, the keys as MIDI numbers them.
int read_key(std::string_view word) {
  const std::string_view whole = word;
  const int tone = take_tone(word);
  const auto octave = number(word);
  if (!octave) give_up("{} should end with its octave", whole);
  return 12 * (static_cast<int>(*octave) + 1) + tone;
}

// F#m7/E has the tones 6, 9, 1 and 4 and the bass 4. The root stays first in tones, which the
// player's choice of voices relies on; the bass after the slash need not be one of them.
Chord read_chord(const std::string& name) {
  static const std::map<std::string_view, std::vector<int>> KINDS{
      {"", {0, 4, 7}},         {"m", {0, 3, 7}},    {"7", {0, 4, 7, 10}},    {"m7", {0, 3, 7, 10}},
      {"maj7", {0, 4, 7, 11}}, {"sus4", {0, 5, 7}}, {"sus2", {0, 2, 7}},     {"add9", {0, 2, 4, 7}},
      {"5", {0, 7}},           {"dim", {0, 3, 6}},  {"7sus4", {0, 5, 7, 10}}};
  const auto slash = name.find('/');
  std::string_view word = std::string_view(name).substr(0, slash);
  const int root = take_tone(word);
  const auto kind = KINDS.find(word);
  if (kind == KINDS.end()) give_up("Nobody knows the chord {}", name);
  Chord chord{.name = name, .bass = root};
  for (const int tone : kind->second) chord.tones.push_back((root + tone) % 12);
  if (slash != name.npos) {
    std::string_view bass = std::string_view(name).substr(slash + 1);
    chord.bass = take_tone(bass);
  }
  return chord;
}

// Strokes stand between bars: "harmony C | F G" makes two, the second with two chords.
std::vector<std::vector<Chord>> read_harmony(const std::vector<std::string>& line) {
  std::vector<std::vector<Chord>> bars(1);
  for (std::size_t i = 1; i < line.size(); ++i) {
    if (line[i] == "|") {
      bars.emplace_back();
    } else {
      bars.back().push_back(read_chord(line[i]));
    }
  }
  return bars;
}

Line read_line(const std::vector<std::string>& line, const Orchestra& orchestra) {
  static const std::map<std::string_view, Line::Kind> KINDS{{"sings", Line::Kind::SINGS},
                                                            {"plays", Line::Kind::PLAYS},
                                                            {"holds", Line::Kind::HOLDS},
                                                            {"beats", Line::Kind::BEATS}};
  const auto who = orchestra.find(line[0]);
  // The length is tested before line[2] is read. It also makes sure that at least one word follows
  // the verb, which the player takes for granted.
  if (who == orchestra.end() || line.size() < 4 || !KINDS.contains(line[2])) give_up("What does {} do?", line[0]);
  return {&who->second, static_cast<int>(need_number(line[1])), KINDS.at(line[2]), {line.begin() + 3, line.end()}};
}

// A melody must fill its bars exactly, or everything after a slip would be out of place.
void check_bars(const Score& score, const std::string& name, const Section& section) {
  for (const Line& line : section.lines) {
    if (line.kind != Line::Kind::SINGS) continue;
    double at = 0.0;
    int bar = 1;
    // Goes one past the last word, so that the end closes the last bar as a stroke would.
    for (std::size_t i = 0; i <= line.words.size(); ++i) {
      if (i < line.words.size() && line.words[i] != "|") {
        const bool has_length = i + 1 < line.words.size() && number(line.words[i + 1]);
        at += has_length ? *number(line.words[++i]) : 1.0;
        continue;
      }
      // Compared exactly, which suits lengths such as 0.5 or 0.25 that binary fractions hold
      // without error. With 8 steps to a bar, the strokes must come at 8, 16, 24.
      if (at != bar * score.bar)
        give_up("{} {} bar {}: {} is {} steps off", score.name, name, bar, line.who->name, at - bar * score.bar);
      ++bar;
    }
    // Needed too because chords are looked up by the melody's bars, and one too many would reach
    // past the harmony.
    if (bar - 1 != static_cast<int>(section.bars.size()))
      give_up("{} {}: {} has {} bars", score.name, name, line.who->name, bar - 1);
  }
}

}  // namespace

bool Chord::has(int key) const { return std::ranges::find(tones, key % 12) != tones.end() || key % 12 == bass; }

// With two chords, a share below 0.5 gives the first and 0.5 the second. The small addition helps
// a share that rounding left just under a boundary, and the minimum keeps it from going past the
// last. The bar must have a chord.
const Chord& Section::chord(int bar, double share) const {
  const auto& chords = bars[static_cast<std::size_t>(bar)];
  return chords[std::min(chords.size() - 1,
                         static_cast<std::size_t>(share * static_cast<double>(chords.size()) + 1e-6))];
}

// A section counts as often as the form names it.
int Score::bars() const {
  int count = 0;
  for (const std::string& name : form) count += static_cast<int>(sections.at(name).bars.size());
  return count;
}

// "C4 2 - E4+G4" gives C4 at 0 for two steps and both other keys at 3 for one; the rest only moves
// time on. Without a number a note or rest lasts one step. It reads lengths as check_bars() does,
// and the two must stay alike.
std::vector<Note> melody(const Line& line) {
  std::vector<Note> notes;
  double at = 0.0;
  for (std::size_t i = 0; i < line.words.size(); ++i) {
    const std::string& word = line.words[i];
    if (word == "|") continue;
    const auto length = i + 1 < line.words.size() ? number(line.words[i + 1]) : std::nullopt;
    if (length) ++i;
    if (word != "-") {
      notes.push_back({.at = at, .length = length.value_or(1.0)});
      for (const std::string_view key : engine::split(word, '+')) notes.back().keys.push_back(read_key(key));
    }
    at += length.value_or(1.0);
  }
  return notes;
}

Orchestra read_orchestra(std::string_view text) {
  Orchestra orchestra;
  for (const auto& line : lines(text)) {
    if (line.size() != 7)
      give_up("{}: an instrument is a name, bank, program, level, pan, room and lowest key", line[0]);
    const auto whole = [&](std::size_t i) { return static_cast<int>(need_number(line[i])); };
    // An instrument named twice keeps its last line.
    orchestra[line[0]] = {line[0], whole(1), whole(2), whole(3), whole(4), whole(5), read_key(line[6])};
  }
  return orchestra;
}

Score read_score(std::string_view name, std::string_view text, const Orchestra& orchestra) {
  Score score{.name = std::string(name)};
  Section* section = nullptr;
  for (const auto& line : lines(text)) {
    if (line[0] == "bar") {
      score.bar = static_cast<int>(need_number(line.at(1)));
    } else if (line[0] == "speed") {
      // Speed is in steps a minute: 240 makes a step 250 ms long.
      score.step_ms = 60000.0 / need_number(line.at(1));
    } else if (line[0] == "ends") {
      score.loops = false;
      score.lasts_on_s = need_number(line.at(1));
    } else if (line[0] == "form") {
      score.form.assign(line.begin() + 1, line.end());
    } else if (line[0] == "section") {
      // Naming a section again goes on with it, and later lines are added to what it has.
      section = &score.sections[line.at(1)];
      // Copies harmony and lines from a section that must stand earlier in the text. A harmony
      // given afterwards replaces the copied one, while further instruments join the copied lines.
      if (line.size() == 4 && line[2] == "like") *section = score.sections.at(line[3]);
    } else if (!section) {
      give_up("{}: {} stands before any section", name, line[0]);
    } else if (line[0] == "harmony") {
      section->bars = read_harmony(line);
    } else {
      section->lines.push_back(read_line(line, orchestra));
    }
  }
  // Only now, as the form may name sections that come later in the text, and the length of a bar
  // may be given after them.
  for (const std::string& part : score.form) {
    if (!score.sections.contains(part)) give_up("{}: there is no section {}", name, part);
  }
  for (const auto& [part, content] : score.sections) check_bars(score, part, content);
  return score;
}

void check_melodies(const Score& score) {
  for (const auto& [name, section] : score.sections) {
    for (const Line& line : section.lines) {
      if (line.kind != Line::Kind::SINGS) continue;
      const Note* before = nullptr;
      struct Strong {
        double at;
        // Begins so far back that the first strong note has nothing to run in parallel with.
        int bass, interval;
      } last{-100.0, 0, 0};
      // Kept here because before points into it.
      const std::vector<Note> notes = melody(line);
      for (const Note& note : notes) {
        // Where several keys sound together, the one written last is taken as the melody.
        const int bar = static_cast<int>(note.at) / score.bar, key = note.keys.back();
        const double in_bar = note.at - bar * score.bar;
        const auto stumble = [&, &name = name](std::string_view what) {
          engine::log("{} {} bar {}: {} {}", score.name, name, bar + 1, line.who->name, what);
        };
        if (before && std::abs(key - before->keys.back()) > 12) stumble("leaps more than an octave");
        before = &note;
        // Only the beginning and the middle of a bar are held against the harmony, at 0 and 8 of
        // 16 steps; other notes may pass freely.
        if (std::fmod(in_bar, score.bar / 2.0) != 0.0) continue;
        const Chord& chord = section.chord(bar, in_bar / score.bar);
        if (!std::ranges::all_of(note.keys, [&](int each) { return chord.has(each); }))
          stumble(fmt::format("is against {} on a strong beat", chord.name));
        const Strong now{note.at, chord.bass, (key - chord.bass + 120) % 12};
        // G over C followed by A over D is a fifth both times while the bass moves, so it is
        // reported, if the two are no more than a bar apart.
        if (now.at - last.at <= score.bar && now.bass != last.bass && now.interval == last.interval &&
            (now.interval == 0 || now.interval == 7))
          stumble("runs in parallel with the bass");
        last = now;
      }
    }
  }
}

}  // namespace art
