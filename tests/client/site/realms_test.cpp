// Realms as the site lists them, as they say how they do, and as they refuse.
#include <gtest/gtest.h>

#include "client/link/realm_notice.h"
#include "client/site/realm_list.h"
#include "json.h"

namespace {

std::string names_of(const std::vector<RealmRow>& rows) {
    std::string names;
    for (const RealmRow& row : rows) names += row.name + "/" + row.kind + " ";
    return names;
}

const char* const LIST = R"({"version": 3, "realms": [
    {"slug": "tev", "name": " Tev ", "director": "wss://tev.quillhaven.example/director/", "kind": "public_free"},
    {"slug": "gold", "name": "Gold", "director": "wss://gold.quillhaven.example/director/", "kind": "paid",
     "products": {"ios": "x"}},
    {"slug": "evil", "name": "Evil", "director": "wss://evil.example/director/", "kind": "free"},
    {"slug": "here", "name": "Here", "director": "ws://127.0.0.1:8081", "kind": "free"},
    {"slug": "Bad Slug", "name": "Bad", "director": "wss://bad.quillhaven.example/director/", "kind": "free"},
    {"slug": "weird", "name": "Weird", "director": "wss://weird.quillhaven.example/director/", "kind": "dev"},
    {"slug": "again", "name": "Again", "director": "wss://tev.quillhaven.example/director/", "kind": "free"},
    "junk"]})";

TEST(RealmList, TakesWhatItCanUse) {
    const std::vector<RealmRow> rows = RealmList::parse_directory(LIST);
    EXPECT_EQ(names_of(rows), "Tev/free Gold/paid ");
    EXPECT_EQ(rows.at(1).products["ios"], Value("x"));
    EXPECT_EQ(names_of(RealmList::visible_rows(rows, false)), "Tev/free ");
    EXPECT_EQ(names_of(RealmList::visible_rows(rows, false, true)), "Tev/free Gold/paid ");
    EXPECT_EQ(names_of(RealmList::visible_rows(rows, true, true)), "Tev/free ");
    for (const char* text : {"<html>", "", R"({"realms": 3})", "[]"})
        EXPECT_TRUE(RealmList::parse_directory(text).empty()) << text;

    const Value index = json(R"([{"director": "wss://maple2nd.quillhaven.example/director/"},
        {"director": "wss://tev.quillhaven.example/director/"}, {"director": "ws://127.0.0.1:8082"}, {},
        {"director": "wss://staging.quillhaven.example/director/"}, {"director": "wss://evil.example/director/"}])");
    EXPECT_EQ(names_of(RealmList::private_rows(index.items(), rows)), "Maple 2 Nd/private ");
    EXPECT_EQ(RealmList::name_from_director("wss://maple-hill.quillhaven.example/director/"), "Maple-hill");
}

TEST(RealmList, TellsHowARealmDoes) {
    const struct {
        const char* info;
        const char* word;
        const char* label;
        bool has_room;
    } cases[] = {
        {R"({"players": 3, "maxPlayers": 40})", "open", "open", true},
        {R"({"players": 32, "maxPlayers": 40})", "busy", "busy", true},
        {R"({"players": 2147483647, "maxPlayers": 2147483647})", "full", "full right now", false},
        {R"({"players": 90, "maxPlayers": 0})", "open", "open", true},
        {R"({"online": false, "players": 3})", "closed", "closed for now", false},
        {"{}", "", "", false},
        {"<html>", "", "", false},
    };
    for (const auto& c : cases) {
        const std::string_view word = RealmList::word_for(RealmList::parse_info(c.info));
        EXPECT_EQ(word, c.word) << c.info;
        EXPECT_EQ(RealmList::word_label(word), c.label);
        EXPECT_EQ(RealmList::has_room(word), c.has_room);
    }
    EXPECT_EQ(RealmList::info_url(" wss://tev.example/director/"), "https://tev.example/director/info");
    EXPECT_EQ(RealmList::info_url("ws://127.0.0.1:8081"), "http://127.0.0.1:8081/info");
}

TEST(RealmList, FollowsInvites) {
    const struct {
        const char* answer;
        const char* led_to;
    } cases[] = {
        {R"({"slug": "m", "name": "Moth", "url": "wss://moth.quillhaven.example/director/"})", "Moth"},
        {R"({"director": "wss://moth3.quillhaven.example/director/"})", "Moth 3"},
        {R"({"url": 3, "director": "wss://moth.quillhaven.example/director/"})", ""},
        {R"({"name": "Evil", "url": "wss://evil.example/director/"})", ""},
        {R"({"name": "Here", "url": "ws://127.0.0.1:8082"})", ""},
        {"not json", ""},
    };
    for (const auto& c : cases) EXPECT_EQ(RealmList::parse_resolved(c.answer).name, c.led_to) << c.answer;
    EXPECT_EQ(RealmList::parse_resolved(cases[4].answer, true).director, "ws://127.0.0.1:8082");

    EXPECT_EQ(RealmList::parse_resolve_failure(404, R"({"message": " Used up. "})").message, "Used up.");
    const InvitedTo limited = RealmList::parse_resolve_failure(429, R"({"error": "rate"})");
    EXPECT_TRUE(limited.limited && limited.message.empty() && limited.director.empty());
}

JoinRefusal refusal(const char* code, const char* reason = "", int retry_after_sec = 0, const char* message = "") {
    return {code, reason, message, retry_after_sec, {}};
}

TEST(RealmNotice, SaysWhenItIsTriedAgain) {
    const struct {
        JoinRefusal from;
        std::int64_t since_first_ms;
        int jitter;
        const char* kind;
        int next_sec;
    } cases[] = {
        {refusal("REALM_FULL", "", 60), 0, 3, "full", 63},
        {refusal("REALM_FULL", "", 60), 299'000, -9, "full", 55},
        {refusal("REALM_FULL", "", 60), 300'000, 0, "full", -1},
        {refusal("SERVER_BUSY", "players", 1), 0, -5, "full", 10},
        {refusal("SERVER_BUSY"), 0, 0, "full", 60},
        {refusal("SERVER_BUSY", "offline"), 0, 0, "closed", -1},
        {refusal("REALM_OFFLINE", "", 60), 0, 0, "closed", -1},
        {refusal("TIMEOUT"), 0, 0, "", -1},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(RealmNotice::kind_of(c.from), c.kind) << c.from.code;
        EXPECT_EQ(RealmNotice::next_retry_sec(c.from, c.since_first_ms, c.jitter), c.next_sec) << c.from.code;
    }
    EXPECT_EQ(RealmNotice::countdown_line(14) + RealmNotice::countdown_line(0) + RealmNotice::countdown_line(-1),
              "Trying again in 14 sTrying again now");
    EXPECT_EQ(RealmNotice::words_for(refusal("REALM_FULL", "", 0, "Every path is crowded. ")),
              "Every path is crowded.");
    EXPECT_EQ(RealmNotice::words_for(refusal("REALM_OFFLINE")), "The realm is closed for now.");
}

}  // namespace
