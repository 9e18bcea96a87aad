// How texts break into lines.
#include <unicode/brkiter.h>

#include "engine/show/font.h"
#include "engine/text.h"

namespace engine {
namespace {

constexpr std::string_view ELLIPSIS = "…";
// Added once to the width in the constructor, so that rounding in the summed edges breaks no line
// that just fits: at a width of 100, text measured at 100.004 stays whole.
constexpr double TOLERANCE_PX = 0.01;

// By byte: whether a line may end before it. The library takes whatever bytes there are, but each thread needs an
// iterator of its own, which takes long to make.
std::vector<bool> line_ends(std::string_view text) {
  UErrorCode fault = U_ZERO_ERROR;
  thread_local const std::unique_ptr<icu::BreakIterator> places(
      icu::BreakIterator::createLineInstance(icu::Locale::getEnglish(), fault));
  UText bytes = UTEXT_INITIALIZER;
  utext_openUTF8(&bytes, text.data(), std::ssize(text), &fault);
  places->setText(&bytes, fault);
  // One entry more than there are bytes, because the iterator also reports the end of the text.
  // Over UTF-8 its positions are byte offsets, so they serve as indices here.
  std::vector<bool> ends(text.size() + 1);
  for (int at = places->first(); at != icu::BreakIterator::DONE; at = places->next()) {
    ends[static_cast<std::size_t>(at)] = true;
  }
  utext_close(&bytes);
  return ends;
}

// Sets one paragraph after the other.
class Setter {
 public:
  Setter(const Font& font, int size, double width, Wrap wrap, Overrun overrun)
      : _font(font), _size(size), _width(width + TOLERANCE_PX), _wrap(wrap), _overrun(overrun) {}

  // Must run before line_end() and add_line(), which read what it sets. It keeps only a view, so
  // the text has to outlive the setting. Without wrapping, `_ends` keeps old values, but
  // line_end() returns before it reads them.
  void begin(std::string_view paragraph) {
    _text = paragraph;
    _edges = _font.edges(paragraph, _size);
    if (_wrap != Wrap::NONE) _ends = line_ends(paragraph);
  }

  // Where the line that begins at a byte ends, with the blanks after it; at least one character further.
  std::size_t line_end(std::size_t from) const {
    if (_wrap == Wrap::NONE || from == _text.size()) return _text.size();
    std::size_t last_word = from, last_letter = from;
    for (std::size_t at = next(from);; at = next(at)) {
      const bool may_break = _wrap == Wrap::LETTERS || _ends[at];
      // Blanks at the end don't count, so they may hang over the edge. With 10 px a letter and a
      // width of 80, "hello world" passes byte 6 with 50 px, is too long at byte 9 with 90, and
      // breaks at 6.
      if (_edges[without_blanks(from, at)] - _edges[from] > _width) {
        if (last_word > from) return last_word;
        // Under LETTERS each character that fits also moves `last_word`, so here not even the
        // first one fitted. It is taken all the same, or the caller would never advance.
        if (_wrap != Wrap::WORDS) return last_letter > from ? last_letter : at;
        if (may_break) return at;  // a word that is too long alone
      }
      if (at == _text.size()) return at;
      last_letter = at;
      if (may_break) last_word = at;
    }
  }

  // `more` of the text was to follow, but there is no room for it.
  void add_line(std::size_t from, std::size_t to, bool more, TextLayout& layout) const {
    // The last line takes in the rest of its paragraph, so that it is cut where the room ends and
    // not at the last break between words.
    if (more && _overrun != Overrun::NONE) to = _text.size();
    std::size_t end = without_blanks(from, to);
    const bool too_long = _overrun != Overrun::NONE && _edges[end] - _edges[from] > _width;
    const std::string_view mark = _overrun == Overrun::ELLIPSIS && (too_long || more) ? ELLIPSIS : "";
    if (too_long) {
      // Room for the mark is kept before letters are counted. At a width of 60 with a mark of 10,
      // "hello world" keeps five letters and becomes "hello…".
      const double room = _width - _font.width(mark, _size);
      end = from;
      while (end < to && _edges[next(end)] - _edges[from] <= room) end = next(end);
      end = without_blanks(from, end);
    }
    std::string text = fmt::format("{}{}", _text.substr(from, end - from), mark);
    const double width = _font.width(text, _size);
    layout.lines.push_back({std::move(text), width});
    layout.size.x = std::max(layout.size.x, static_cast<float>(width));
    layout.cut |= too_long || more;
  }

 private:
  std::size_t next(std::size_t at) const {
    if (at == _text.size()) return at;
    // Skips the bytes of the form 10xxxxxx, which continue a UTF-8 character, so no line ends
    // inside one.
    do ++at;
    while (at < _text.size() && (static_cast<unsigned char>(_text[at]) & 0xC0) == 0x80);
    return at;
  }
  std::size_t without_blanks(std::size_t from, std::size_t to) const {
    while (to > from && _text[to - 1] == ' ') --to;
    return to;
  }

  const Font& _font;
  const int _size;
  const double _width;
  const Wrap _wrap;
  const Overrun _overrun;
  std::string_view _text;
  std::vector<double> _edges;
  std::vector<bool> _ends;
};

TextLayout break_lines(std::string_view text, Setter setter, int max_lines) {
  TextLayout layout;
  const std::vector<std::string_view> paragraphs = split(text, '\n');
  for (const std::string_view& paragraph : paragraphs) {
    setter.begin(paragraph);
    std::size_t from = 0;
    do {
      const std::size_t end = setter.line_end(from);
      // With a `max_lines` of 0 or less this is never true, and the number of lines has no limit.
      const bool full = static_cast<int>(layout.lines.size()) + 1 == max_lines;
      // Compares addresses to know the last paragraph, so the loop variable must stay a reference
      // into the list.
      setter.add_line(from, end, full && (end < paragraph.size() || &paragraph != &paragraphs.back()), layout);
      if (full) return layout;
      from = end;
    } while (from < paragraph.size());
  }
  return layout;
}

}  // namespace

TextLayout layout_text(std::string_view text, const Font& font, int size, double width, Wrap wrap, int max_lines,
                       Overrun overrun) {
  TextLayout layout = break_lines(text, Setter(font, size, width, wrap, overrun), max_lines);
  layout.size.y = static_cast<float>(static_cast<double>(layout.lines.size()) * font.height(size));
  return layout;
}

}  // namespace engine
