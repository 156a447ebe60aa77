/*
 * Checks how a face is put together from what was picked and what a seed deals. The first test
 * lays a small table over the game's own and pins down what default_id deals from it. The others
 * work on the game's table: resolve fills the gaps of an appearance with default_id, and each id
 * that can be dealt needs its texture, rect or colour.
 */
#include "client/models/face_catalogue.h"

#include <gmock/gmock.h>

#include <set>

namespace {

using testing::ElementsAre;

// Reads the entries as an appearance that arrives as a Value, so a null can be given too; resolve
// treats it as not picked.
Appearance picks(std::initializer_list<std::pair<std::string_view, Value>> entries) {
    Appearance appearance;
    appearance.read(Value::object(entries));
    return appearance;
}

// So many ids, "0" and up, in a group.
Value numbered(int count) {
    // The id is also the place in the list, so the numbers expected below show directly which row
    // was dealt.
    Value rows = Value::array();
    for (int i = 0; i < count; ++i) rows.push(Value::object({{"id", std::to_string(i)}}));
    return rows;
}

}  // namespace

TEST(FaceCatalogue, DealsAsEveryOtherClientDoes) {
    // The object has to stay in scope, as its table is to be in force for the cases below.
    const FaceCatalogue::Instead table(Value::object({{"eyes", numbered(7)}, {"mouths", numbered(1000)}}));
    // The numbers are fixed, because another way of dealing would give people other faces. "mouth"
    // and "mouths" name the same group and must deal alike, an empty seed gets the first row, and
    // an unknown group an empty id.
    const struct {
        const char* group;
        const char* seed;
        const char* id;
    } cases[] = {
        {"eyes", "abc", "6"},
        {"eyes", "0011223344556677", "3"},
        {"mouth", "a1b2c3d4e5f60718", "902"},
        {"mouths", "a1b2c3d4e5f60718", "902"},
        {"eyes", "", "0"},
        {"hair", "abc", ""},  // there is none to deal
    };
    for (const auto& c : cases) EXPECT_EQ(FaceCatalogue::default_id(c.group, c.seed), c.id) << c.group << ' ' << c.seed;
}

TEST(FaceCatalogue, FillsWhatWasNotPicked) {
    const std::string seed = "0011223344556677";
    const Appearance dealt = FaceCatalogue::resolve({}, seed);
    for (const std::string_view key : FaceCatalogue::KEYS)
        EXPECT_EQ(dealt.of(key), FaceCatalogue::default_id(key, seed));

    const Appearance some =
        FaceCatalogue::resolve(picks({{"hair", "bun"}, {"eyes", "kaleidoscope"}, {"nose", nullptr}}), seed);
    EXPECT_EQ(some.of("hair"), "bun");
    EXPECT_EQ(some.of("eyes"), dealt.of("eyes")) << "only a newer game knows that pick";
    EXPECT_EQ(some.of("nose"), dealt.of("nose"));

    // Everything is picked here, so nothing may be dealt over it. "none" is a pick like the others
    // and not a gap.
    const Appearance whole = picks({{"eyes", "teary"},
                                    {"nose", "plain"},
                                    {"mouth", "grin"},
                                    {"hair", "none"},
                                    {"shirt", "teal"},
                                    {"pants", "sand"},
                                    {"character", "oba"}});
    EXPECT_EQ(FaceCatalogue::resolve(whole, seed), whole) << "also what is given, and a bald head";
}

TEST(FaceCatalogue, TheGamesOwnTableIsWhole) {
    std::map<std::string, std::set<std::string>> dealt;
    for (std::uint64_t i = 0; i < 200; ++i) {
        std::string seed;
        // Writes a number as 16 hex digits, the lowest first and each next one in front; once it
        // is used up, zeros follow. For i = 0 it is 12345, which gives 0000000000003039.
        for (std::uint64_t rest = i * 2654435761 + 12345; seed.size() < 16; rest /= 16)
            seed.insert(seed.begin(), "0123456789abcdef"[rest % 16]);
        for (const std::string_view key : FaceCatalogue::KEYS)
            dealt[std::string(key)].insert(FaceCatalogue::default_id(key, seed));
    }
    for (const std::string_view key : FaceCatalogue::KEYS) {
        std::set<std::string> offered;
        // "none" may be picked but not dealt. Since the sets must be equal, a seed that dealt it
        // would fail the test, and so would an id that none of the 200 seeds reach.
        for (const std::string& id : FaceCatalogue::offered(key))
            if (id != "none") offered.insert(id);
        EXPECT_EQ(dealt[std::string(key)], offered) << key;
    }
    for (const std::string_view part : FaceCatalogue::PART_KEYS)
        for (const std::string& id : FaceCatalogue::ids(part)) {
            // "none" is the one id without a picture: it has no texture and a rect with 0 in z.
            // For all others both must be there.
            const bool bald = id == "none";
            EXPECT_EQ(FaceCatalogue::texture_for(part, id) == nullptr, bald) << part << ' ' << id;
            EXPECT_EQ(FaceCatalogue::rect_of(part, id).z == 0, bald) << part << ' ' << id;
        }
    for (const std::string_view palette : FaceCatalogue::COLOUR_KEYS)
        for (const FaceCatalogue::Entry& one : FaceCatalogue::entries(palette))
            EXPECT_TRUE(Colour::from_hex(one.hex)) << palette << ' ' << one.id;
    // An unknown id gives a middle grey, so a colour from elsewhere can still be drawn.
    EXPECT_EQ(FaceCatalogue::colour_of("shirt", "nobody's"), (Colour{0.5f, 0.5f, 0.5f}));
    EXPECT_EQ(FaceCatalogue::texture_for("hairs", "bun"), FaceCatalogue::texture_for("hair", "bun")) << "loaded once";
}
