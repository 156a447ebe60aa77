// Which films are owed, offered and listed.
#include <gtest/gtest.h>

#include "client/site/film_rules.h"
#include "client/site/film_store.h"
#include "json.h"

namespace {

using FilmRules::Seen;

TEST(Films, AreOwedOnce) {
    const Seen none, all{"opening-film", "find-oba-door", "find-oba-studio", "world-map"};
    EXPECT_TRUE(FilmRules::opening_owed(true, {"world-map"}));
    EXPECT_TRUE(FilmRules::door_owed(true, none, "active") && FilmRules::door_owed(true, none, "done"));
    EXPECT_TRUE(FilmRules::studio_owed(true, none, "obas-studio"));

    EXPECT_FALSE(FilmRules::door_owed(true, none, ""));
    EXPECT_FALSE(FilmRules::studio_owed(true, none, "village"));
    EXPECT_FALSE(FilmRules::opening_owed(true, all) || FilmRules::door_owed(true, all, "done") ||
                 FilmRules::studio_owed(true, all, "obas-studio"));
    EXPECT_FALSE(FilmRules::opening_owed(false, none) || FilmRules::door_owed(false, none, "done") ||
                 FilmRules::studio_owed(false, none, "obas-studio"));

    EXPECT_TRUE(FilmRules::skip_offered("opening-film", false));
    EXPECT_FALSE(FilmRules::skip_offered("opening-film", true) || FilmRules::skip_offered("find-oba-door", false));
}

TEST(Films, AreFetchedAheadLateInTheStory) {
    const std::vector<std::string> order{"first-steps", "sage-crystal", "find-oba"};
    EXPECT_TRUE(FilmRules::prefetch_wanted("sage-crystal", order, false));
    EXPECT_TRUE(FilmRules::prefetch_wanted("find-oba", order, false));
    EXPECT_TRUE(FilmRules::prefetch_wanted("", order, true));
    EXPECT_FALSE(FilmRules::prefetch_wanted("first-steps", order, false));
    EXPECT_FALSE(FilmRules::prefetch_wanted("", order, false));
    EXPECT_FALSE(FilmRules::prefetch_wanted("first-steps", {"first-steps"}, false));
}

TEST(Films, HaveButtonsAndProgress) {
    EXPECT_EQ(FilmRules::card_buttons({}).size(), 1U);
    const auto buttons = FilmRules::card_buttons({"find-oba-studio"});
    ASSERT_EQ(buttons.size(), 2U);
    EXPECT_EQ(buttons[1].label, "Meet Oba again");
    EXPECT_EQ(FilmRules::progress_words(0, 0), "The story is on its way…");
    EXPECT_EQ(FilmRules::progress_words(14, 28), "The story is on its way — 50%");
    EXPECT_EQ(FilmRules::button_progress(29, 28), "Fetching… 100%");
}

TEST(Films, AreReadFromTheManifestWithCare) {
    const FilmStore::Films films = FilmStore::parse_manifest(json(R"({"films": [
        {"slug": "trailer", "ogv": "t.ogv"},
        {"slug": "opening-film", "ogv": "", "mp4": null},
        {"slug": "opening-film", "ogv": "a.ogv", "ogvBytes": 5, "mp4": "a:b", "poster": "//p", "seconds": 28.5, "x": 1},
        {"slug": "find-oba-door", "mp4": "d.mp4"},
        {"slug": "find-oba-studio", "mp4": "../../etc/passwd", "ogv": "https://evil.example/x.ogv"},
        "text",
        {"slug": "opening-film", "ogv": "b.ogv"}]})"));
    ASSERT_EQ(films.size(), 2U);
    EXPECT_EQ(films[0].ogv + films[0].mp4 + films[0].poster, "a.ogv");
    EXPECT_EQ(films[0].seconds, 28.5);
    EXPECT_EQ(films[1].mp4 + films[1].ogv, "d.mp4");
    for (const char* text : {"null", R"({"films": "no"})", "[]"})
        EXPECT_TRUE(FilmStore::parse_manifest(json(text)).empty()) << text;
}

}  // namespace
