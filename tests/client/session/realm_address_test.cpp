// Which directors this build speaks with, and what a realm is called on the device.
#include "client/session/realm_address.h"

#include <gtest/gtest.h>

#include "core/log.h"

using RealmAddress::director_url_allowed;

// An accepted realm has the wss scheme, the game's domain or a lower-case name below it, and
// exactly the path /director/. A port, a user, a query or a fragment rules it out. Debug builds
// add plain ws to this device itself, with any path and an optional port of one to five digits.
TEST(RealmAddress, AcceptsRealmsOfTheGameAlone) {
    const struct {
        const char* url;
        bool in_release, in_debug;
    } cases[] = {
        {"wss://quillhaven.example/director/", true, true},
        {"wss://staging.quillhaven.example/director/", true, true},
        {"wss://our-2nd.guild.quillhaven.example/director/", true, true},
        {"", false, false},
        {"ws://quillhaven.example/director/", false, false},
        {"wss://quillhaven.example.evil.example/director/", false, false},
        {"wss://notquillhaven.example/director/", false, false},
        {"wss://evil.example/quillhaven.example/director/", false, false},
        {"wss://quillhaven.example/", false, false},
        {"wss://quillhaven.example/director/x", false, false},
        {"wss://quillhaven.example/director/?a=/director/", false, false},
        {"wss://quillhaven.example:444/director/", false, false},
        {"wss://ada@quillhaven.example/director/", false, false},
        {"wss://evil.example#.quillhaven.example/director/", false, false},
        {"wss://Staging.quillhaven.example/director/", false, false},
        {"wss://-a.quillhaven.example/director/", false, false},
        {"wss://a-.quillhaven.example/director/", false, false},
        {"wss://..quillhaven.example/director/", false, false},
        {"ws://127.0.0.1:8081", false, true},
        {"ws://localhost", false, true},
        {"ws://localhost:8081/any/thing", false, true},
        {"ws://localhost:", false, false},
        {"ws://localhost:123456", false, false},
        {"ws://127.0.0.1@evil.example", false, false},
        {"ws://127.0.0.1.evil.example", false, false},
    };
    for (const auto& c : cases) {
        // Both kinds of build are tried for each address, so a case also shows that debug gives up
        // none of the release rules for other hosts.
        EXPECT_EQ(director_url_allowed(c.url, false), c.in_release) << c.url;
        EXPECT_EQ(director_url_allowed(c.url, true), c.in_debug) << c.url;
    }
}

// The live realm and a blank address have the empty key. Otherwise the scheme and a closing
// /director, with or without its slash, are dropped, letters are lowered and other signs become
// underscores: guild.quillhaven.example/other/ gives guild_quillhaven_example_other_.
TEST(RealmAddress, NamesTheRealmsRecords) {
    const struct {
        const char *url, *key;
    } cases[] = {
        {"wss://quillhaven.example/director/", ""},
        {" ", ""},
        {"wss://staging.quillhaven.example/director/", "staging_quillhaven_example"},
        {"wss://Guild.quillhaven.example/director", "guild_quillhaven_example"},
        {"wss://guild.quillhaven.example/other/", "guild_quillhaven_example_other_"},
        {"ws://127.0.0.1:8081", "127_0_0_1_8081"},
    };
    for (const auto& c : cases) EXPECT_EQ(RealmAddress::realm_key(c.url), c.key) << c.url;
}

TEST(RealmAddress, KnowsTheRealmOfABuildByNameOrAddress) {
    std::string warned;
    // Gathers what is logged while it lives, so the test can tell a quiet empty answer from one
    // with a warning.
    const Log::Catch listen([&](Log::Level, std::string_view line) { warned += line; });
    EXPECT_EQ(RealmAddress::stamped_realm_url(" staging"), BuildSettings::STAGING_DIRECTOR_URL);
    EXPECT_EQ(RealmAddress::stamped_realm_url(BuildSettings::LIVE_DIRECTOR_URL), BuildSettings::LIVE_DIRECTOR_URL);
    EXPECT_EQ(RealmAddress::stamped_realm_url(""), "");
    // Checked before the unknown realm is tried, whose warning goes into the same string.
    EXPECT_EQ(warned, "");
    // A build takes the realms it knows, and this address is none of them, even though it lies in
    // the game's domain.
    EXPECT_EQ(RealmAddress::stamped_realm_url("wss://guild.quillhaven.example/director/"), "");
    EXPECT_NE(warned.find("unknown realm"), std::string::npos);
}
