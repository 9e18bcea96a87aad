/*
 * Offers the gallery three pages of a captain's career, two of them filled from what
 * sample_profile returns and one from an almost empty Career, each laid over the whole page area
 * by add_page.
 */
#include "art/show/gallery/career_samples.h"

#include "game/account/badge_words.h"
#include "game/menus/show/badges_page.h"
#include "game/menus/show/career_page.h"

namespace kav {
namespace {

template <class Page>
Page& add_page(SG& sg, engine::Control& screen) {
  auto& page = screen.make<Page>(sg);
  page.place(sg.page().pos, sg.page().size);
  return page;
}

constexpr std::array PAGES{
    GalleryPage{"CAREER",
                [](SG& sg, engine::Control& screen) { add_page<CareerPage>(sg, screen).fill(sample_career()); }},
    GalleryPage{"NEWCOMER",
                [](SG& sg, engine::Control& screen) {
                  // Only the standing is given, so the rest of the Career keeps its defaults.
                  add_page<CareerPage>(sg, screen).fill({.standing = Standing{.need = 10, .of = 10}});
                }},
    GalleryPage{"BADGES",
                [](SG& sg, engine::Control& screen) { add_page<BadgesPage>(sg, screen).fill(sample_badges()); }},
};

}  // namespace

// PAGES lasts as long as the program, so the span stays valid.
std::span<const GalleryPage> career_pages() { return PAGES; }

Career sample_career() {
  const Profile profile = sample_profile();
  return {profile.br, profile.quick, profile.standing, profile.rivals};
}

std::vector<Badge> sample_badges() {
  const Profile profile = sample_profile();
  return badges_of(profile, profile.badges->list, {"top_of_party"});
}

}  // namespace kav
