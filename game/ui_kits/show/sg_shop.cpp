#include "game/ui_kits/show/sg_shop.h"

#include "engine/show/color.h"
#include "game/rules/kav_config.h"

namespace kav {

using engine::Canvas;
using engine::Color;
using engine::Curve;
using engine::Lie;
using engine::Property;
using engine::Rect;
using engine::Row;
using engine::Sides;
using engine::Vec2;
using engine::with_alpha;

const Color NIGHT_TINT = with_alpha(engine::rgb(0x030812), 0.86), NIGHT_HEMP = engine::rgb(0xad9370),
            LANTERN = engine::rgb(0xff9d7a), COIN = engine::rgb(0xc2884a);

namespace {

constexpr Color COIN_ON_GO = engine::rgb(0x6a4a22), MOON = engine::rgb(0xcfe0f0);
const Color NIGHT_WATER = with_alpha(engine::rgb(0x020710), 0.78), NIGHT_TAG = with_alpha(engine::rgb(0x01040a), 0.84),
            NIGHT_WELL = with_alpha(engine::rgb(0x00030a), 0.58);

engine::StyleRef padded(const SG& sg, engine::FlatStyle face, const Sides& pad_pt) {
  face.content = sg.sides(pad_pt);
  return std::make_shared<engine::FlatStyle>(std::move(face));
}

}  // namespace

const NightColors& night_colors(Look theme) {
  static constexpr ByLook<NightColors> COLORS{{{engine::rgb(0xad9370), engine::rgb(0xcfe0f0)},
                                               {engine::rgb(0x14d7e0), engine::rgb(0x7ff4f7)},
                                               {engine::rgb(0xbdf7ee), engine::rgb(0xe6fffb)}}};
  return COLORS[theme];
}

CardLook night_look(CardLook look, Look theme, bool glows) {
  if (!look.tint) look.tint = NIGHT_TINT;
  look.rope = night_colors(theme).rope;
  if (glows) look.glow = with_alpha(night_colors(theme).light, 0.5);
  look.halo = true;
  return look;
}

// --- coins ----------------------------------------------------------------------------------------------------------

SgPrice::SgPrice(SG& sg, std::int64_t coins, TextRole role, const Color& color)
    : Row(sg.whole(std::max(3.0, std::round(0.2 * SG::points(role)))), "SgPrice") {
  set_lie(Lie::CENTER, Lie::CENTER);
  make<SgGlyph>(sg, "coin", std::round(0.86 * SG::points(role)), color == SG::INK ? COIN_ON_GO : COIN);
  _number = &make<SgLabel>(sg, fmt_int(coins), role, color, TextLook{.tabular = true});
}

void SgPrice::set(std::int64_t coins) { _number->set_text(fmt_int(coins)); }

SgPriceTag::SgPriceTag(SG& sg, std::int64_t coins, Look theme, bool owned)
    : Panel(nullptr, "SgPriceTag"), _sg(sg), _rope(night_colors(theme).rope) {
  set_lie(Lie::CENTER, Lie::CENTER);
  set_style(padded(sg, sg.flat(NIGHT_TAG, 9.0, with_alpha(_rope, 0.85), Sides::all(1.5f)), {23.0f, 6.0f, 12.0f, 6.0f}));
  set_min_size({0.0f, static_cast<float>(sg.ipx(40.0))});
  _price = &make<SgPrice>(sg, coins, TextRole::TITLE);
  auto& words = make<Row>(sg.whole(5.0));
  words.set_lie(Lie::CENTER, Lie::CENTER);
  words.make<SgGlyph>(sg, "check", 15.0, SG::CREAM);
  words.make<SgLabel>(sg, "OWNED", TextRole::SMALL, SG::CREAM);
  _owned = &words;
  set(coins, owned);
}

void SgPriceTag::set(std::int64_t coins, bool owned) {
  static_cast<SgPrice*>(_price)->set(coins);
  _price->set_visible(!owned);
  _owned->set_visible(owned);
}

void SgPriceTag::draw(Canvas& canvas) {
  Panel::draw(canvas);
  const Vec2 hole(_sg.px(12.0), size().y / 2.0f);
  const double line = std::max(1.0, _sg.px(1.5)), radius = _sg.px(4.5);
  canvas.draw_circle(hole, radius, engine::rgb(0x02050b), true, -1.0, true);
  canvas.draw_circle(hole, radius, with_alpha(_rope, 0.9), false, line, true);
  canvas.draw_line({hole.x, -_sg.px(10.0)}, {hole.x, hole.y - radius}, with_alpha(_rope, 0.9), line, true);
}

SgBalance::SgBalance(SG& sg, std::int64_t coins) : Panel(nullptr, "SgBalance"), _coins(coins) {
  set_lie(Lie::CENTER, Lie::CENTER);
  set_style(padded(sg, sg.flat(NIGHT_WATER, 17.0, SG::EDGE_TAB, Sides::all(1.5f)), {13.0f, 0.0f, 14.0f, 0.0f}));
  set_min_size(Vec2(sg.ipx(48.0)));
  auto& row = make<Row>(sg.whole(8.0));
  row.set_lie(Lie::CENTER, Lie::CENTER);
  row.make<SgGlyph>(sg, "coin", 18.0, COIN);
  _number = &row.make<SgLabel>(sg, fmt_int(coins), TextRole::HEAD, SG::TXT, TextLook{.tabular = true});
}

void SgBalance::set(std::int64_t coins) {
  const std::int64_t from = std::exchange(_coins, coins);
  if (!ui()) return _number->set_text(fmt_int(coins));
  if (from != coins) count_to(*ui(), *_number, from, coins, 0.4);
}

SgNeedLine::SgNeedLine(SG& sg, std::int64_t total, std::int64_t need) : Panel(nullptr, "SgNeedLine") {
  set_style(padded(sg, sg.flat(NIGHT_WELL, 10.0), {12.0f, 0.0f, 12.0f, 0.0f}));
  set_min_size({0.0f, static_cast<float>(sg.ipx(40.0))});
  auto& row = make<Row>(sg.whole(8.0));
  row.make<SgPrice>(sg, total);
  row.make<engine::Control>().set_expand(1.0, 0.0);
  row.make<SgLabel>(sg, "NEED", TextRole::SUB, LANTERN);
  row.make<SgPrice>(sg, need, TextRole::HEAD, LANTERN);
}

SgBuyButton::SgBuyButton(SG& sg, std::string_view word, std::int64_t coins, ButtonLook look)
    : SgButton(sg, "", look, "SgBuyButton") {
  const bool bright = look.kind == ButtonKind::PRIMARY || look.kind == ButtonKind::FOAM;
  const Color ink = bright ? SG::INK : SG::TXT;
  auto& words = make<Row>(sg.whole(9.0), "Words");
  words.make<SgLabel>(sg, word, TextRole::HEAD, ink);
  words.make<SgPrice>(sg, coins, TextRole::HEAD, ink);
  words.fill_parent();
  words.set_align(Lie::CENTER);
  _words = &words;
}

Vec2 SgBuyButton::content_size() const {
  const Vec2 least = SgButton::content_size();
  return _words ? Vec2(std::max(least.x, _words->min_size().x + 0.75f * least.y), least.y) : least;
}

void SgBuyButton::draw(Canvas& canvas) {
  SgButton::draw(canvas);
  _words->shift.y = std::round(words_shift());
  _words->modulate.a = quiet() ? SG::QUIET_A : 1.0f;
}

SgNewMark::SgNewMark(SG& sg) : Control("SgNewMark") {
  make<SgDot>(sg, SG::CREAM, 24.0).fill_parent();
  auto& sparkle = make<SgGlyph>(sg, "sparkle", 14.0, SG::INK);
  sparkle.set_anchors(Sides::all(0.5f), {});
  sparkle.set_grow({0.0f, 0.0f});
  set_min_size(Vec2(sg.whole(24.0)));
  set_lie(Lie::CENTER, Lie::CENTER);
}

SgLevelButton::SgLevelButton(SG& sg, int level, bool selected)
    : SgCardButton(sg, CardLook{.selected = selected, .cell = true, .pad = Sides::all(0.0f), .size = Vec2(48.0f)},
                   fmt::format("SgLevelChip{}", clamp_level(level))) {
  auto& chip = body().make<engine::Panel>(
      padded(
          sg,
          sg.flat(engine::rgb(0x0a1a22), 9.0, SG::LV[static_cast<std::size_t>(clamp_level(level))], Sides::all(2.0f)),
          {}),
      "Chip");
  chip.set_min_size(Vec2(sg.whole(34.0)));
  chip.set_lie(Lie::CENTER, Lie::CENTER);
  chip.make<SgDots>(sg, level).set_lie(Lie::CENTER, Lie::CENTER);
}

// --- the hunt -------------------------------------------------------------------------------------------------------

SgHuntChip::SgHuntChip(SG& sg, std::string_view text, std::string_view name)
    : SgChip(sg,
             {{.glyph = "hunt", .text = name, .role = TextRole::LAB, .color = SG::TXT},
              {.text = text, .role = TextRole::SMALL, .color = SG::TXT}},
             ChipLook{.height = 24.0}, "SgHuntChip"),
      _sg(sg) {}

void SgHuntChip::draw(Canvas& canvas) {
  canvas.draw_style_box(_sg.flat(NIGHT_TAG, height() / 2.0, night_colors(Look::KRAKEN).rope, Sides::all(1.5f)),
                        {Vec2(0.0f), size()});
}

// --- stages ---------------------------------------------------------------------------------------------------------

engine::SpriteRef SgShopArt::get(std::string_view name) {
  std::weak_ptr<engine::Texture>& known = _pictures[std::string(name)];
  engine::TextureRef picture = known.lock();
  if (!picture) known = picture = _sg.load_picture(fmt::format("shop/{}", name));
  return picture ? std::make_shared<engine::Sprite>(picture) : nullptr;
}

engine::SpriteRef SgShopArt::close(std::string_view name) {
  const engine::SpriteRef whole = get(name);
  if (!whole) return nullptr;
  const engine::Image& image = whole->page->image();
  constexpr int FAINT = 24;  // of 255
  int left = image.width, top = image.height, right = 0, bottom = 0;
  for (int y = 0; y < image.height; ++y) {
    for (int x = 0; x < image.width; ++x) {
      if (image.at(x, y)[3] < FAINT) continue;
      left = std::min(left, x), right = std::max(right, x + 1);
      top = std::min(top, y), bottom = y + 1;
    }
  }
  if (right == 0) return whole;
  return std::make_shared<engine::Sprite>(whole->page, Rect{{left, top}, {right - left, bottom - top}});
}

namespace {

constexpr double LIT = 0.9, FADE_S = 0.25, FLY_S = 0.3;

// Where a pictured thing stands: shares of its picture, and the picture's width in widths of the plinth. Around a ship
// much of it is empty.
struct Standing {
  double across, down, width;
};
constexpr Standing SHIP{0.58, 0.84, 1.3}, PROP{0.5, 0.9, 1.05}, FEET{0.5, 0.94, 1.33};
constexpr double WIDEST = 0.9;  // of the room, for a plinth

engine::TextureRef page_of(const engine::SpriteRef& sprite) { return sprite ? sprite->page : nullptr; }

}  // namespace

SgStage::SgStage(SgShopArt& art, const Look& look, std::string stage_name)
    : Container(std::move(stage_name)), _art(art) {
  set_look(look);
}

void SgStage::set_look(const Look& look) {
  const Look before = std::exchange(_look, look);
  const auto count = [](const Look& its) {
    return engine::clamp<std::size_t>(std::max(its.themes.size(), its.pictures.size()), 1, 2);
  };
  const auto picture = [&](std::size_t i) { return i < look.pictures.size() ? look.pictures[i] : nullptr; };
  if (!_pictures.empty() && look.themes == before.themes && look.small == before.small &&
      count(look) == count(before)) {
    for (std::size_t i = 0; i < _pictures.size(); ++i) {
      engine::Picture& shown = *_pictures[i];
      if (page_of(shown.sprite()) == page_of(picture(i))) continue;
      if (ui() && ui()->tweens.motion && shown.sprite()) {
        auto& old = make<engine::Picture>(shown.sprite(), engine::Stretch::FILL, "Old");
        old.set_free_standing(true);
        old.place(shown.pos(), shown.size());
        old.move_to(shown.index() + 1);
        ui()->tweens.start(old).to(Property::ALPHA, 0.0, FADE_S).then([gone = engine::Handle<>(old)] {
          if (gone) gone->free();
        });
      }
      shown.set_sprite(picture(i));
    }
    return rearrange();
  }

  clear();
  _beams.clear(), _pools.clear(), _pictures.clear();
  const auto theme = [&](std::size_t i) {
    return look.themes.empty() ? kav::Look::CLASSIC : look.themes[std::min(i, look.themes.size() - 1)];
  };
  const auto add = [&](const char* file, std::string part, const Color& tint) {
    auto& added = make<engine::Picture>(_art.get(file), engine::Stretch::FILL, std::move(part));
    added.set_tint(tint);
    return &added;
  };
  for (std::size_t i = 0; i < count(look); ++i) {
    const bool plain = theme(i) == kav::Look::CLASSIC;
    _beams.push_back(add("beam.png", fmt::format("Beam{}", i), plain ? MOON : night_colors(theme(i)).rope));
    _beams.back()->modulate.a = LIT;
  }
  _back = add("plinth.png", "Back", {});
  for (std::size_t i = 0; i < count(look); ++i) {
    _pools.push_back(add("pool.png", fmt::format("Pool{}", i), with_alpha(night_colors(theme(i)).light, LIT)));
  }
  for (std::size_t i = 0; i < count(look); ++i) {
    _pictures.push_back(&make<engine::Picture>(picture(i), engine::Stretch::FILL, fmt::format("Pic{}", i)));
  }
  _front = add("plinth_front.png", "Front", {});
}

void SgStage::arrange() {
  const double width = size().x, height = size().y;
  if (width < 2.0 || height < 2.0) return;
  const bool two = _pictures.size() == 2;
  double aspect = _look.small ? 1.6667 : 0.8333;
  if (const engine::SpriteRef& shown = _pictures.front()->sprite(); shown && shown->size().x > 0.0f) {
    aspect = shown->size().y / shown->size().x;
  }
  const Standing stands = aspect > 1.05 ? FEET : aspect > 0.95 ? PROP : SHIP;
  const double pad = std::round(0.03 * height), share = two ? 0.7 : stands.width;
  double plinth = two ? 0.98 * width : WIDEST * width;
  plinth = std::max(1.0, std::min(plinth, (height - pad) / (0.2 + share * aspect * stands.down)));
  const double line = height - pad - 0.2 * plinth, picture = share * plinth;
  const double middle = width / 2.0;
  const auto rect = [](double x, double y, double w, double h) { return Rect{{x, y}, {w, h}}; };

  for (engine::Control* part : {_back, _front}) {
    put(*part, rect(middle - plinth / 2.0, line - 0.0778 * plinth, plinth, 0.2778 * plinth));
  }
  for (std::size_t i = 0; i < _pictures.size(); ++i) {
    const double center = middle + (two ? (i == 0 ? -0.25 : 0.25) * plinth : 0.0), light = (two ? 0.46 : 0.88) * plinth;
    put(*_beams[i], rect(center - light / 2.0, 0.0, light, line));
    put(*_pools[i], rect(center - light / 2.0, line - 0.1333 * light, light, 0.2667 * light));
    put(*_pictures[i],
        rect(center - picture * stands.across, line - picture * aspect * stands.down, picture, picture * aspect));
  }
  fly();
}

void SgStage::fly_from(const Rect& place) {
  _flies_from = place;
  rearrange();
}

void SgStage::fly() {
  const std::optional<Rect> from = std::exchange(_flies_from, std::nullopt);
  if (!from || !ui()) return;
  engine::Picture& picture = *_pictures.front();
  const Rect to = picture.canvas_rect();
  const Vec2 by = from->center() - to.center();
  ui()->tweens.start(picture)
      .from(Property::SHIFT_X, by.x)
      .from(Property::SHIFT_Y, by.y)
      .from(Property::SCALE, std::min(from->size.x / to.size.x, from->size.y / to.size.y))
      .to(Property::SHIFT_X, 0.0, FLY_S, Curve::CUBIC_OUT)
      .beside()
      .to(Property::SHIFT_Y, 0.0, FLY_S, Curve::CUBIC_OUT)
      .beside()
      .to(Property::SCALE, 1.0, FLY_S, Curve::CUBIC_OUT);
}

void SgStage::light(engine::Ui& ui, double delay_s) {
  for (engine::Picture* beam : _beams) {
    ui.tweens.start(*beam).from(Property::ALPHA, 0.0).wait(delay_s).to(Property::ALPHA, LIT, 0.12);
  }
}

void SgStage::breathe(engine::Ui& ui) {
  for (engine::Picture* pool : _pools) {
    ui.tweens.start(*pool)
        .to(Property::SCALE, 1.03, 2.0, Curve::SINE_IN_OUT)
        .to(Property::SCALE, 1.0, 2.0, Curve::SINE_IN_OUT)
        .forever();
  }
}

SgDoorWindow::SgDoorWindow(SG& sg, SgShopArt& art, engine::SpriteRef picture, Look theme) : Control("SgDoorWindow") {
  clips = true;
  make<engine::Picture>(art.get("door.jpg"), engine::Stretch::COVER, "Night").fill_parent();
  if (!picture) return;
  auto& stage = make<SgStage>(art, SgStage::Look{.themes = {theme}, .pictures = {std::move(picture)}});
  stage.fill_parent({0.0f, static_cast<float>(sg.whole(3.0)), 0.0f, 0.0f});
}

SgLanterns::SgLanterns(SG& sg, SgShopArt& art) : Control("SgLanterns") {
  const engine::SpriteRef picture = art.get("lanterns.png");
  painter = [&sg, picture](Control& all, Canvas& canvas) {
    if (!picture) return;
    const double scale = sg.px(WIDTH_PT) / picture->size().x, width = all.size().x;
    for (double x = 0.0; x < width; x += sg.px(WIDTH_PT)) {
      const double part = std::min(sg.px(WIDTH_PT), width - x);
      const engine::Sprite shown(picture->page, {Vec2(0.0f), {part / scale, picture->size().y}});
      canvas.draw_texture_rect(shown, {{x, 0.0}, {part, picture->size().y * scale}});
    }
  };
}

// --- flourishes -----------------------------------------------------------------------------------------------------

void treasure_burst(engine::Ui& ui, SG& sg, engine::Control& over) {
  if (!ui.tweens.motion) return;
  constexpr std::array<std::array<double, 3>, 4> SPARKLES{
      {{0.08, 0.18, 18.0}, {0.92, 0.1, 24.0}, {0.86, 0.8, 15.0}, {0.16, 0.86, 20.0}}};  // across, down, pt
  for (std::size_t i = 0; i < SPARKLES.size(); ++i) {
    const auto& [across, down, size] = SPARKLES[i];
    auto& sparkle = over.make<SgGlyph>(sg, "sparkle", size, SG::CREAM);
    sparkle.set_free_standing(true);
    sparkle.place_at({across, down}, Vec2(-sg.px(size) / 2.0), Vec2(sg.px(size)));
    ui.tweens.start(sparkle)
        .from(Property::SCALE, 0.0)
        .wait(0.08 * static_cast<double>(i))
        .to(Property::SCALE, 1.0, 0.22, Curve::BACK_OUT)
        .beside()
        .to(Property::TURN, engine::radians(25.0), 0.6)
        .to(Property::SCALE, 0.0, 0.38, Curve::SINE_IN)
        .then([gone = engine::Handle<>(sparkle)] {
          if (gone) gone->free();
        });
  }
}

void rope_run(engine::Ui& ui, SG& sg, engine::Control& card) {
  if (!ui.tweens.motion) return;
  auto& run = card.make<engine::Control>("SgRopeRun");
  run.set_free_standing(true);
  run.fill_parent();
  const auto share = std::make_shared<double>(0.0);  // of the way around
  run.painter = [&sg, share](engine::Control& all, Canvas& canvas) {
    const Vec2 size = all.size();
    const double radius = std::min<double>(sg.px(15.0), std::min(size.x, size.y) / 2.0);
    constexpr int STEPS = 8;
    std::vector<Vec2> outline;
    double length = 0.0;
    for (int i = 0; i <= 4 * (STEPS + 1); ++i) {
      const int corner = i / (STEPS + 1) % 4, step = i % (STEPS + 1);  // 0: the upper right one
      const Vec2 center(corner < 2 ? size.x - radius : radius, corner == 0 || corner == 3 ? radius : size.y - radius);
      const double turn = engine::PI / 2.0 * (corner - 1 + 1.0 * step / STEPS);
      outline.push_back(center + Vec2(std::cos(turn), std::sin(turn)) * static_cast<float>(radius));
      if (i > 0) length += engine::distance(outline[i - 1], outline[i]);
    }
    double left = *share * length;
    std::vector<Vec2> drawn{outline.front()};
    for (std::size_t i = 1; i < outline.size() && left > 0.0; ++i) {
      const double way = engine::distance(outline[i - 1], outline[i]);
      if (way > 0.0)
        drawn.push_back(glm::mix(outline[i - 1], outline[i], static_cast<float>(std::min(1.0, left / way))));
      left -= way;
    }
    canvas.draw_polyline(drawn, SG::CREAM, sg.px(4.0), true);
  };
  ui.tweens.start(run)
      .count("run", 0.0, 1.0, 0.25, Curve::SINE_IN_OUT,
             [share, &run](double done) {
               *share = done;
               run.repaint();
             })
      .to(Property::ALPHA, 0.0, 0.12)
      .then([gone = engine::Handle<>(run)] {
        if (gone) gone->free();
      });
}

void dusk(engine::Ui& ui, engine::Control& host, std::function<void()> then) {
  if (!ui.tweens.motion || !host.shown()) return then();
  auto& sheet = host.make<engine::Control>("SgDusk");
  sheet.fill_parent();
  sheet.pointer = engine::Pointer::STOP;
  sheet.painter = [](engine::Control& all, Canvas& canvas) {
    canvas.draw_rect({Vec2(0.0f), all.size()}, engine::rgb(0x010307));
  };
  // It runs on the host, so that it comes even if the sheet is gone by then.
  ui.tweens.start(host).wait(0.2).then(std::move(then));
  ui.tweens.start(sheet)
      .from(Property::ALPHA, 0.0)
      .to(Property::ALPHA, 1.0, 0.2)
      .to(Property::ALPHA, 0.0, 0.2)
      .then([gone = engine::Handle<>(sheet)] {
        if (gone) gone->free();
      });
}

}  // namespace kav
