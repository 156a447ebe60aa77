// Which realms the player may choose from, and what the invites open that they type.
#include <gtest/gtest.h>

#include "client/build_settings.h"
#include "screens/front/invite_code.h"
#include "screens/front/realm_rows.h"

namespace {

// Checks the rules behind the realm screen without a screen: which rows a player gets, and how a
// typed invite is tidied, read or refused. Each test walks a table of inputs and expected results.
// Rows are first written out as one line of text by `told`, so that a single comparison covers
// their order, names, marks and sections.
const std::string OPEN_REALM(BuildSettings::LIVE_DIRECTOR_URL), STAGING_REALM(BuildSettings::STAGING_DIRECTOR_URL),
    LOCAL_REALM(BuildSettings::LOCAL_DIRECTOR_URL),
    OTHER_LOCAL = "ws://localhost:9000", OAK = "wss://oak.quillhaven.example/director/",
    FERN = "wss://fern.quillhaven.example/director/";

// "Oak+ (yours)": a plus for those that a refusal has named, a star for the build's own.
std::string told(const std::vector<RealmChoice>& rows) {
    // Indexed by the number of the row's section, so the order here must be that of the
    // enumerators, and a new section needs its word here, or the lookup reads past the end.
    constexpr const char* SECTIONS[] = {"list", "yours", "dev", "here"};
    std::string text;
    for (const RealmChoice& row : rows) {
        if (!text.empty()) text += ", ";
        text += row.name + (row.lit ? "+" : "") + (row.is_default ? "*" : "") + " (" +
                SECTIONS[static_cast<int>(row.section)] + ")";
    }
    return text;
}

// The record holds an address and no name, so "Oak" in the expected rows can't have been read from
// it.
Value::Array index_of(const std::string& director) { return {Value::object({{"director", director}})}; }

TEST(RealmRows, ListsEachRealmOnceAndAlwaysThePlayersOwn) {
    const auto named = [](const std::string& director) { return Value::object({{"url", director}}); };
    // A realm that comes from several sources still gets one row: the open realm, named again by a
    // refusal, gains a plus where it stands. What is no realm of ours, such as the evil.example
    // address or the bare word "junk", adds no row and doesn't stop those after it.
    const struct {
        RealmRows::About about;
        const char* rows;
    } cases[] = {
        {{.index = index_of(OAK), .current = OPEN_REALM}, "Quillhaven (list), Oak (yours)"},
        {{.alternatives = {named(FERN), named("wss://evil.example/director/"), "junk", named(OPEN_REALM)},
          .current = OAK},
         "Quillhaven+ (list), Fern+ (list), Oak (yours)"},
        {{.dev = true, .debug = true, .build_default = STAGING_REALM, .current = OPEN_REALM},
         "Quillhaven (list), Staging* (dev), Local director (dev)"},
        {{.dev = true, .build_default = OPEN_REALM, .current = OPEN_REALM}, "Quillhaven* (list), Staging (dev)"},
        {{.index = index_of(STAGING_REALM), .dev = true, .build_default = FERN, .current = OAK},
         "Quillhaven (list), Oak (yours), Staging (dev), Fern* (dev)"},
        {{.debug = true, .build_default = STAGING_REALM, .current = STAGING_REALM},
         "Quillhaven (list), Staging (here)"},
        {{.debug = true, .own = LOCAL_REALM, .current = LOCAL_REALM}, "Quillhaven (list), Local director (here)"},
        {{.debug = true, .own = LOCAL_REALM, .current = OAK}, "Quillhaven (list), Oak (yours), Local director (yours)"},
        {{.debug = true, .build_default = LOCAL_REALM, .own = OTHER_LOCAL, .current = OTHER_LOCAL},
         "Quillhaven (list), Local director (here)"},  // where nobody answers, nobody is sent
        {{.own = FERN, .current = OPEN_REALM}, "Quillhaven (list), Fern (yours)"},
        {{.dev = true, .build_default = LOCAL_REALM, .current = OTHER_LOCAL},
         "Quillhaven (list), Staging (dev), Local director (dev)"},
    };
    for (const auto& c : cases) {
        // The cases are const, so the baked list is put into a copy.
        RealmRows::About about = c.about;
        about.listed = RealmList::baked();
        EXPECT_EQ(told(RealmRows::rows_for(about)), c.rows);
    }
}

TEST(InviteCode, IsTidiedUpWhileItIsTyped) {
    // The hyphen comes with the fifth character, not after the fourth. That is why "TREE-" loses
    // it again: whoever deletes the 7 from "TREE-7" would otherwise be left with a hyphen. Of the
    // ten letters and digits in "tr-ee7fkbxx" the last two are dropped.
    const std::pair<const char*, const char*> cases[] = {{"tree", "TREE"},           {"tree7", "TREE-7"},
                                                         {"tree 7fkb", "TREE-7FKB"}, {"tr-ee7fkbxx", "TREE-7FKB"},
                                                         {"TREE-", "TREE"},          {"", ""}};
    for (const auto& [typed, tidy] : cases) EXPECT_EQ(InviteCode::format_code_typing(typed), tidy) << typed;
}

TEST(InviteCode, IsReadOrRefusedBeforeAnybodyIsAsked) {
    EXPECT_EQ(InviteCode::parse_code(" tree-7fkb").code, "TREE-7FKB");
    EXPECT_EQ(InviteCode::parse_code("GROVE7").error, "An invite code has eight letters and numbers, like TREE-7FKB.");
    // Both have eight characters, so the complaint must be about the odd one and not about the
    // length, even though É takes two bytes in UTF-8.
    for (const char* odd : {"TR0E7FKB", "TRÉE7FKB"})
        EXPECT_TRUE(InviteCode::parse_code(odd).error.starts_with("That code has a letter")) << odd;

    // A bare name, a host or a full address leads to the same director. In "Fox's  Den!" the
    // apostrophe and the exclamation mark go and the two spaces become one hyphen; a lone
    // apostrophe leaves no name at all and is refused.
    const std::pair<const char*, const char*> realms[] = {
        {"oak", "wss://oak.quillhaven.example/director/"},
        {" Oak.quillhaven.example/", "wss://oak.quillhaven.example/director/"},
        {"Fox's  Den!", "wss://foxs-den.quillhaven.example/director/"},
        {"wss://oak.quillhaven.example/director/", "wss://oak.quillhaven.example/director/"},
        {"oak.evil.example", ""},
        {"ws://127.0.0.1:8081", ""},
        {"'", ""},
        {"", ""},
    };
    for (const auto& [realm, director] : realms) {
        const InviteCode::Read read = InviteCode::parse_invite(realm, "tree7fkb");
        EXPECT_EQ(read.director, director) << realm;
        // Exactly one of the two is filled, so a caller may test either.
        EXPECT_EQ(read.error.empty(), !read.director.empty()) << realm;
    }
    // A good realm doesn't make up for a code of four letters.
    EXPECT_EQ(InviteCode::parse_invite("oak", "tree").director, "");
}

}  // namespace
