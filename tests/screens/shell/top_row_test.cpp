// The row at the top right, beside what stands at the top middle.
#include "screens/shell/top_row.h"

#include "client/link/test_realm.h"
#include "engine/ui/screen_fixture.h"

namespace {

struct AtTheTop : ScreenTest {
    ~AtTheTop() override { layer.free_now(); }  // it reads the session

    TestRealm realm;
};

TEST_F(AtTheTop, EndsLongWordsBeforeTheMiddle) {
    TopRow& row = layer.make<TopRow>(realm.session);
    row.say("Can't reach the realm — retrying (Bartholomew)");
    frame();
    const Button& words = *row.first<Button>();
    const float begin = words.screen_rect().at.x, middle = begin + 40;
    row.give_way(middle);
    frame();
    EXPECT_GE(words.screen_rect().at.x, middle);
    row.give_way(0);
    frame();
    EXPECT_EQ(words.screen_rect().at.x, begin);
}

TEST_F(AtTheTop, LetsItsMenuGoWithEscapeAndBeforeWhateverHidesIt) {
    TopRow& row = layer.make<TopRow>(realm.session);
    row.set_menu({{"World Map", [] {}}});
    const std::function<void()> ways[] = {[this] { key(Key::ESCAPE); }, [&row] { row.fade(false, 0); }};
    for (const auto& way : ways) {
        frame();
        row.first<Button>()->pressed();
        frame();
        EXPECT_TRUE(showing<Button>("World Map"));
        way();
        frame();
        EXPECT_FALSE(showing<Button>("World Map")) << &way - ways;
    }
}

// Two play on one device, each in a window, and the device remembers whoever signed in last.
TEST_F(AtTheTop, TriesAgainAsWhoeverPlaysInThisWindow) {
    realm.answers["whoami"] = [](const Value& payload) {
        const std::string& who = text_of(payload, "sessionToken");
        return Reply{"account_info", Value::object({{"accountId", who}, {"displayName", who}})};
    };
    const auto player = [](const std::string& name) {
        PlayerAccount account;
        account.id = account.session_token = account.display_name = name;
        return account;
    };
    layer.make<TopRow>(realm.session);
    for (const std::string here : {"Ada", ""})
        for (const std::string remembered : {"Ben", ""}) {
            here.empty() ? realm.session.forget() : realm.session.adopt(player(here));
            remembered.empty() ? realm.session.records().forget_session()
                               : void(realm.session.records().save_session(player(remembered)));
            realm.go_away();
            realm.run_ms(100);
            frame();
            Button* const retry = showing<Button>("Retry");
            ASSERT_TRUE(retry);
            realm.come_back();
            tap(retry->screen_rect().centre());
            realm.run_ms(200);
            EXPECT_TRUE(showing<Button>(here.empty() ? "Not signed in" : "Signed in as " + here)) << remembered;
            EXPECT_EQ(realm.session.account().session_token, here) << remembered;
        }
}

}  // namespace
