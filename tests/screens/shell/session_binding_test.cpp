// What the account has, between the realm and the player's state.
#include "screens/shell/session_binding.h"

#include <gtest/gtest.h>

#include "client/link/test_realm.h"
#include "json.h"
#include "screens/player_state.h"

TEST(SessionBinding, KeepsABarThatWasArrangedWhileTheRealmWasAway) {
    TestRealm realm;
    PlayerState state;
    const SessionBinding binding(realm.session, state);
    Value kept = Value::object({{"ids", json(R"(["gust", "fireball"])")}});
    realm.answers["get_spells"] = [&kept](const Value&) { return Reply{"spells", kept}; };
    realm.answers["set_spell_bar"] = [&kept](const Value& payload) {
        kept.set("bar", payload["slots"]);
        kept.set("barTouched", payload["touched"]);
        return Reply{"spell_bar", payload};
    };
    realm.sign_in();
    realm.run_ms(1000);
    ASSERT_EQ(state.spell_bar()[3], "gust");

    realm.go_away();
    realm.run_ms(5000);
    state.request_spell_bar({"fireball"}, true);
    realm.run_ms(5000);
    realm.come_back();
    realm.run_until([&] { return realm.session.state() == AccountSession::SIGNED_IN; });
    realm.run_ms(5000);
    EXPECT_EQ(state.spell_bar()[0], "fireball");
    EXPECT_EQ(kept["bar"].items()[0], Value("fireball"));
    EXPECT_EQ(realm.count("set_spell_bar"), 1) << "nothing more to say";
}
