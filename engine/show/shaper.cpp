#include "engine/show/shaper.h"

namespace engine {
namespace {

// They colour the hand or face before them, and by themselves would be boxes.
constexpr char32_t FIRST_SKIN = 0x1F3FB, LAST_SKIN = 0x1F3FF;

bool leftward(hb_script_t script) { return hb_script_get_horizontal_direction(script) == HB_DIRECTION_RTL; }

// Letters that touch one another: with room between them they would look torn.
bool joins(hb_script_t script) {
  constexpr std::array JOINED{HB_SCRIPT_ARABIC,  HB_SCRIPT_SYRIAC,     HB_SCRIPT_NKO,     HB_SCRIPT_MONGOLIAN,
                              HB_SCRIPT_BENGALI, HB_SCRIPT_DEVANAGARI, HB_SCRIPT_GURMUKHI};
  return std::ranges::count(JOINED, script) > 0;
}

hb_unicode_general_category_t kind_of(char32_t character) {
  return hb_unicode_general_category(hb_unicode_funcs_get_default(), character);
}

// Marks and joiners that belong to the letter before them.
bool clings(char32_t character) {
  switch (kind_of(character)) {
    case HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK:
    case HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK:
    case HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK:
    case HB_UNICODE_GENERAL_CATEGORY_FORMAT:
      return true;
    default:
      return false;
  }
}

}  // namespace

// Neighbouring characters of one face and one script.
struct Shaper::Run {
  const Face* face = nullptr;
  hb_script_t script = HB_SCRIPT_COMMON;
  bool leftward = false;           // a part of a text that runs leftward as a whole, such as a Hebrew name
  bool number = false;             // which runs rightward even there
  bool sign = false;               // of no script of its own
  std::uint32_t from = 0, to = 0;  // bytes

  bool goes_on(const Run& next) const {
    return to == next.from && face == next.face && script == next.script && leftward == next.leftward &&
           number == next.number;
  }
};

Shaper::Shaper(FT_Library library) : _library(library), _fallback(fallback_files()), _buffer(hb_buffer_create()) {}

const Face& Shaper::open(const FontFile& file) {
  const auto known = _faces.find(file.path);
  return known != _faces.end() ? known->second : _faces.try_emplace(file.path, _library, file).first->second;
}

const Face& Shaper::face(Typeface typeface) {
  const Face& wanted = open(font_file(typeface));
  if (wanted) return wanted;
  for (const FontFile& file : _fallback) {
    if (const Face& other = open(file)) return other;
  }
  return wanted;
}

const Face& Shaper::face_for(char32_t character, const Face& first) {
  if (first.has(character)) return first;
  for (const FontFile& file : _fallback) {
    const Face& other = open(file);
    if (other.has(character)) return other;
  }
  return first;  // a box
}

std::vector<Shaper::Run> Shaper::runs_of(std::string_view text, const Face& first) {
  hb_buffer_t* const buffer = _buffer.get();
  hb_buffer_reset(buffer);
  const int length = static_cast<int>(text.size());
  hb_buffer_add_utf8(buffer, text.data(), length, 0, length);
  unsigned int count = 0;
  const hb_glyph_info_t* const characters = hb_buffer_get_glyph_infos(buffer, &count);

  std::vector<Run> runs;  // of a character each, at first
  for (unsigned int i = 0; i < count; ++i) {
    const char32_t character = characters[i].codepoint;
    if (character >= FIRST_SKIN && character <= LAST_SKIN) continue;
    Run run{.from = characters[i].cluster,
            .to = i + 1 < count ? characters[i + 1].cluster : static_cast<std::uint32_t>(length)};
    run.script = hb_unicode_script(hb_unicode_funcs_get_default(), character);
    run.sign = run.script == HB_SCRIPT_COMMON || run.script == HB_SCRIPT_INHERITED;
    if (run.sign && !runs.empty()) run.script = runs.back().script;
    run.leftward = leftward(run.script);
    run.number = kind_of(character) == HB_UNICODE_GENERAL_CATEGORY_DECIMAL_NUMBER;
    run.face = !runs.empty() && clings(character) && runs.back().face->has(character) ? runs.back().face
                                                                                      : &face_for(character, first);
    runs.push_back(run);
  }
  // Blanks and signs around leftward letters belong to them in a text without others, such as a name, and else to the
  // text around.
  const bool is_leftward = std::ranges::any_of(runs, &Run::leftward) &&
                           std::ranges::all_of(runs, [](const Run& run) { return run.sign || run.leftward; });
  for (std::size_t i = runs.size(); i-- > 0;) {
    if (runs[i].sign && (i + 1 == runs.size() || !runs[i + 1].leftward)) runs[i].leftward = false;
    runs[i].leftward |= is_leftward;
    runs[i].number &= runs[i].leftward;
  }
  std::size_t last = 0;
  for (std::size_t i = 1; i < runs.size(); ++i) {
    if (runs[last].goes_on(runs[i])) {
      runs[last].to = runs[i].to;
    } else {
      runs[++last] = runs[i];
    }
  }
  runs.resize(std::min(runs.size(), last + 1));
  for (auto from = runs.begin(); from != runs.end();) {
    const auto to = std::find_if(from, runs.end(), [&](const Run& run) { return run.leftward != from->leftward; });
    if (from->leftward) std::reverse(from, to);
    from = to;
  }
  return runs;
}

ShapedText Shaper::shape(std::string_view text, const Face& first, const Font::Spacing& spacing) {
  ShapedText shaped;
  if (!first) return shaped;
  const std::vector<Run> runs = runs_of(text, first);
  for (const Run& run : runs) shape_run(text, run, spacing, shaped);
  shaped.leftward = !runs.empty() && std::ranges::all_of(runs, &Run::leftward);
  return shaped;
}

void Shaper::shape_run(std::string_view text, const Run& run, const Font::Spacing& spacing, ShapedText& shaped) {
  hb_buffer_t* const buffer = _buffer.get();
  hb_buffer_reset(buffer);
  hb_buffer_add_utf8(buffer, text.data(), static_cast<int>(text.size()), run.from, static_cast<int>(run.to - run.from));
  hb_buffer_set_direction(buffer, run.leftward && !run.number ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
  hb_buffer_set_script(buffer, run.script);
  hb_buffer_set_language(buffer, hb_language_from_string("en", -1));  // or it would be the system's
  // Letters that are set apart can't be joined.
  const hb_feature_t apart{HB_TAG('l', 'i', 'g', 'a'), 0, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END};
  hb_shape(run.face->shaper(), buffer, &apart, spacing.glyph != 0 ? 1 : 0);

  unsigned int count = 0;
  const hb_glyph_info_t* const glyphs = hb_buffer_get_glyph_infos(buffer, &count);
  const hb_glyph_position_t* const positions = hb_buffer_get_glyph_positions(buffer, &count);
  const double units = run.face->units();
  for (unsigned int i = 0; i < count; ++i) {
    double advance = positions[i].x_advance / units;
    Vec2 place(shaped.width + positions[i].x_offset / units, -positions[i].y_offset / units);
    if (const char first = text[glyphs[i].cluster]; spacing.tabular && first >= '0' && first <= '9') {
      place.x += static_cast<float>((run.face->digit_width() - advance) / 2.0);
      advance = run.face->digit_width();
    }
    const bool is_apart = advance > 0.0 && !joins(run.script);
    shaped.letters.push_back(
        {run.face, glyphs[i].codepoint, glyphs[i].cluster, shaped.count, is_apart, place, static_cast<float>(advance)});
    shaped.width += advance;
    shaped.count += is_apart;
  }
}

}  // namespace engine
