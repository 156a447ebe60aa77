// Which addresses, file names and packs of the game's site are trusted, and the links that lead to it.
#include <gtest/gtest.h>

#include "client/models/face_catalogue.h"
#include "client/site/character_pack.h"
#include "client/site/game_site.h"
#include "client/site/share.h"
#include "client/site/store_links.h"
#include "json.h"
#include "rules/things/kinds.h"

namespace {

TEST(GameSite, KnowsItsOwnAddresses) {
    const std::string page = "http://127.0.0.1:8081/index.html?x";
    const struct {
        const char* url;
        bool ours;
    } cases[] = {
        {"https://quillhaven.example/download/films.json", true},
        {"https://Play.QUILLHAVEN.example", true},
        {"http://127.0.0.1:8081/pack?x", true},  // beside the page
        {"http://127.0.0.1:8082/pack", false},
        {"http://quillhaven.example/", false},
        {"https://quillhaven.example:443/", false},
        {"https://quillhaven.example.evil.example/", false},
        {"https://notquillhaven.example/", false},
        {"https://quillhaven.example@evil.example/", false},
        {"https://evil.example\\.quillhaven.example/", false},
        {"https://evil.example#.quillhaven.example", false},
        {" https://quillhaven.example/", false},
        {"https://.quillhaven.example/", false},
        {"https://[::1]/", false},
        {"//quillhaven.example/", false},
        {"javascript:alert(1)", false},
        {"file:///etc/passwd", false},
        {"films.json", false},
        {"", false},
    };
    for (const auto& c : cases) EXPECT_EQ(GameSite::is_ours(c.url, page), c.ours) << c.url;
}

TEST(GameSite, IsWhereTheDirectorIsInDevelopmentAlone) {
    const auto address = [](std::string_view director, bool debug) {
        return GameSite::address_of("/x", director, debug);
    };
    EXPECT_EQ(address("ws://127.0.0.1:8082", true), "http://127.0.0.1:8082/x");
    EXPECT_EQ(address("ws://127.0.0.1:8082", false), "https://quillhaven.example/x");
    EXPECT_EQ(address("wss://staging.quillhaven.example/director/", true), "https://quillhaven.example/x");
}

TEST(GameSite, NamesFilesBesideItsLists) {
    const std::string list = "https://quillhaven.example/films/films.json";
    EXPECT_EQ(GameSite::address_beside(list, "opening film.ogv"),
              "https://quillhaven.example/films/opening%20film.ogv");
    for (const char* name : {"", "../x.ogv", "a..b", "sub/x.ogv", "//x", "data:video/mp4,x", "..\\x", ".hidden", "x ",
                             "x?y", "https://evil.example/x"})
        EXPECT_EQ(GameSite::address_beside(list, name), "") << name;
}

TEST(CharacterPack, KnowsWhatItMustHold) {
    const FaceCatalogue::Instead faces(
        json(R"({"characters": [{"id": "a", "set": "moth"}, {"id": "b"}, {"id": "c", "set": "oba"}]})"));
    const Kinds::Instead kinds(json(R"({"kinds": {"w": {"bodySet": "moth"}, "x": {"bodySet": "wasp"}}})"));
    EXPECT_EQ(CharacterPack::required_sets(), (std::vector<std::string>{"moth", "oba", "wasp"}));
    EXPECT_FALSE(CharacterPack::bodies_available());

    EXPECT_EQ(CharacterPack::pin("f9c11 ", "f.pack", -1), (CharacterPack::Manifest{"f9c11", "f.pack", 0}));
    EXPECT_TRUE(CharacterPack::pin("f9c11", " ", 1).empty());
    for (const auto& [attempt, seconds] : {std::pair{0, 5}, {1, 5}, {2, 10}, {3, 20}, {4, 30}, {2000, 30}})
        EXPECT_EQ(CharacterPack::retry_delay(attempt), seconds);
    EXPECT_EQ(CharacterPack::megabytes(16'391'368) + CharacterPack::megabytes(0), "17 MB0 MB");
}

TEST(Links, LeadToTheRightPlace) {
    EXPECT_EQ(StoreLinks::update_url("Android"), StoreLinks::PLAY_STORE_URL);
    EXPECT_EQ(StoreLinks::update_url("iOS"), StoreLinks::APP_STORE_URL);
    EXPECT_EQ(StoreLinks::update_url("Web"), StoreLinks::DOWNLOAD_URL);
    EXPECT_EQ(StoreLinks::update_footer("Linux"),
              "This build is out of date — get the new one at\nquillhaven.example/download");

    struct Clipboard final : Platform {
        Clipboard() { _become_current(); }
        ~Clipboard() override { _stop_being_current(); }
        void set_clipboard(std::string_view text) override { copied = text; }
        std::string copied;
    };
    for (const char* system : {"Linux", "Android", "iOS"}) {  // phones without a sheet
        Clipboard clipboard;
        EXPECT_EQ(Share::share_app(system).result(), Share::COPIED);
        EXPECT_EQ(clipboard.copied, Share::SHARE_URL);
    }
    EXPECT_TRUE(Share::share_text().ends_with(Share::SHARE_URL));
}

}  // namespace
