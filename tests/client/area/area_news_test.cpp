// What the area tells of the player's own things, as the screens hear it.
#include <gtest/gtest.h>

#include <utility>

#include "client/link/test_realm.h"
#include "client/rounds/rounds.h"
#include "client/spells/spell_news.h"
#include "client/things/brewing.h"
#include "client/things/knocking.h"

namespace {

// One string collects what the signals say, so it shows both which news came and in what order. A
// spell update is told as fills, brewed, slot and then the spell learned.
TEST(AreaNews, ReachesTheScreensInOrder) {
    TestRealm realm;
    realm.join();
    std::string told;
    const ClientMain& client = *realm.client;
    client.spells->spell_fills_updated.connect(
        [&](const std::string&, const Value&, const Value&) { told += "fills "; });
    client.spells->brewed_spell_added.connect([&](const std::string&) { told += "brewed "; });
    client.spells->spell_slotted.connect(
        [&](const std::string&, int slot) { told += "slot" + std::to_string(slot) + " "; });
    client.spells->spell_learned.connect([&](const std::string& spell, bool) { told += spell + " "; });
    // From here on the bare words are added, so the cases compare the sentence and not the signal
    // that carried it.
    client.brewing->cauldron_keep_refused.connect(
        [&](const std::string& reason, const std::string&) { told += reason; });
    client.knocking->house_notice.connect([&](const std::string& words) { told += words; });
    client.rounds->mini_game_over.connect([&](const std::string& words) { told += words; });
    client.rounds->mini_game_notice.connect([&](const std::string& words, bool) { told += words; });
    // A first spell without a slot is told with slot -2, and the case that tells of a brewed one
    // names the cauldron as its source. A house reason without words of its own gets a general
    // sentence, a keep that went well says nothing, and an unknown type is passed over. The 245
    // seconds are 4 * 60 + 5, hence 4:05.
    const struct {
        const char* type;
        Value payload;
        std::string told;
    } cases[] = {
        {"spell_update", Value::object({{"spellId", "ember"}, {"fills", Value::object()}}), "fills "},
        {"spell_update", Value::object({{"spellId", "ember"}, {"first", true}}), "slot-2 ember "},
        {"spell_update",
         Value::object(
             {{"spellId", "ember"}, {"first", true}, {"slot", 3}, {"source", "cauldron"}, {"fills", Value::object()}}),
         "fills brewed slot3 ember "},
        {"cauldron_keep_result", Value::object({{"ok", true}}), ""},
        {"cauldron_keep_result", Value::object({{"reason", "FULL"}}), "FULL"},
        {"house_refused", Value::object({{"reason", "NO_PASS"}}), "Knock first"},
        {"house_refused", Value::object({{"reason", "ODD"}}), "The door won't open right now"},
        {"mini_game_over", Value::object(), "The golems broke through — this place starts again"},
        {"mini_game_won", Value::object(), "The hollow is safe"},
        {"mini_game_won", Value::object({{"boss", true}, {"name", "Old Ember"}, {"resetInSec", 245}}),
         "Old Ember is dead — it wakes again in 4:05"},
        {"nobody_knows", Value::object(), ""},
    };
    for (const auto& c : cases) {
        realm.tell_client(c.type, c.payload);
        realm.frame();
        // The exchange empties the string as it is read, so the words of one case cannot run into
        // the next.
        EXPECT_EQ(std::exchange(told, ""), c.told) << c.type;
    }
}

}  // namespace
