// The line to the area is lost just as it tells what it tells only once, or as the player answers.
#include "client/area/houses.h"
#include "client/area/local_body.h"
#include "client/native/cut_line.h"
#include "client/native/real_realm.h"
#include "client/things/brewing.h"
#include "client/things/knocking.h"
#include "engine/ui/screen_fixture.h"
#include "rules/spells/spells.h"
#include "screens/panels/cauldron_panel.h"
#include "screens/player_state.h"
#include "screens/shell/area_host.h"
#include "screens/shell/session_binding.h"
#include "screens/shell/title_warmup.h"

namespace {

// With all that lies over the area.
class Player final : public Guest {
public:
    // Hangs the session and the area on the scene's sockets_due, so that running the scene's
    // frames drives the whole client. Each is given the real time since its last turn:
    // std::exchange returns the old microseconds while it stores the new ones, and 1e6 turns the
    // difference into seconds.
    explicit Player(const std::string& director) : Guest(director) {
        scene.root().set_size(844, 390);
        scene.draws = false;
        scene.sockets_due.connect([this] {
            const std::int64_t now_us = Clock::now_us();
            session.frame();
            area.frame(static_cast<double>(now_us - std::exchange(last_us, now_us)) / 1e6);
        });
    }
    // The area and what lies in the layer refer to the members declared above them, so both are
    // closed down while all of these still exist.
    ~Player() override {
        area.close();
        layer.free_now();
    }
    // Keeps its own time apart from last_us, which the handler of sockets_due sets; with one
    // shared value, each would take time away from the other.
    void frame() override {
        const std::int64_t now_us = Clock::now_us();
        scene.frame(static_cast<double>(now_us - std::exchange(_framed_us, now_us)) / 1e6);
    }
    ClientMain& client() { return *area.client(); }
    // The pointer is checked first, as client() dereferences it unchecked. Call this before
    // client() wherever the area may not be open yet.
    bool plays() { return area.client() && client().game.channel.is_live() && area.hud_gate.shows(); }
    // Passes over buttons that are on their way out, so one that was just pressed isn't found and
    // pressed again.
    Button* button(const std::string& text) {
        Button* found = nullptr;
        layer.walk([&](Node& node) {
            auto* const one = dynamic_cast<Button*>(&node);
            if (one && one->shown() && !one->going() && one->text() == text) found = one;
            return true;
        });
        return found;
    }

    CutLine::Cut cut;
    Scene scene;
    Screen screen{scene};
    Layer& layer = scene.root().make<Layer>(10);
    PlayerState state;
    SessionBinding binding{session, state};
    TitleWarmup warmup{session, "", scene.root()};
    // Wraps the lines that the area opens, including those after a loss. They share the one cut,
    // so a test can set it while a line is already open and read from it afterwards what happened.
    const OpenLine open_cut = [this](const std::string& url) {
        return std::make_unique<CutLine>(open_socket(url), cut);
    };
    AreaHost area{session, state, warmup, layer, {}, open_cut};

private:
    std::int64_t _framed_us = Clock::now_us();
};

struct LostNews : RealRealm {
    // With all elements, and no film to come.
    void come(std::initializer_list<std::pair<Player*, const char*>> players) {
        for (const auto& [player, name] : players) {
            guests.push_back(player);
            sign_up(*player, name);
        }
        // Done after signing up, when the accounts exist, and before any area opens, so that the
        // players come in with full bags and with the opening film behind them.
        rewrite_accounts([](Value& account) {
            Value bag = Value::array();
            for (int kw = 1; kw <= 64; ++kw) bag.push(Value::object({{"kw", kw}, {"quantity", 99}}));
            account.set("bag", bag);
            account.set("seen", Value::array({"opening-film"}));
        });
        for (const auto& [player, name] : players) player->area.open();
        for (const auto& [player, name] : players) ASSERT_TRUE(until([&] { return player->plays(); }, 60'000)) << name;
    }
    void brew(Player& player, const std::string& spell) {
        const auto panel = [&player] { return player.layer.first<CauldronPanel>(); };
        bool is_refused = false;
        // Ends the connection below when brew() returns, as its handler writes to a local
        // variable.
        Lifetime asking;
        player.client().brewing->cauldron_open_refused.connect(
            asking, [&](const std::string&, const std::string&) { is_refused = true; });
        // Tries once from each cell it gets to, with a step in another direction after a refusal.
        // The result of the wait for that step is left unused: if the way is blocked, the next
        // round simply tries again from the same cell.
        for (const Way aside : WAYS) {
            player.layer.first<Hud>()->buttons.pressed("cauldron");
            ASSERT_TRUE(until([&] { return panel() || is_refused; }));
            if (panel()) break;
            is_refused = false;  // a villager stands there
            const Cell here = player.client().me.cell;
            player.client().body->step(aside);
            until([&] { return player.client().me.cell != here; }, 2000);
        }
        ASSERT_TRUE(panel());
        // Drops one ingredient at a time and waits until the cauldron counts it, so that they go
        // in in the spell's order.
        for (std::size_t in = 0; const int kw : Spells::spell_of(spell).ingredients) {
            panel()->drop_requested(kw);
            ++in;
            ASSERT_TRUE(until([&] { return player.client().brewing->cauldron_seq().size() == in; })) << spell;
        }
    }
};

TEST_F(LostNews, LeaveBrewersTheirSpell) {
    Player ada(director());
    come({{&ada, "wrenny"}});
    const struct {
        const char* lost;
        const char* spell;
    } cases[] = {{"brew_result", "fireball"}, {"cauldron_keep", "freeze"}, {"spell_update", "gale"}};
    for (const auto& [lost, spell] : cases) {
        brew(ada, spell);
        // Set only after the brewing, so the line holds until the message named here, and then
        // hangs up.
        ada.cut = {.at = lost, .hangs_up = true};
        int answers = 0;
        // Presses the button whenever it appears and counts, until the spell is there and the
        // player is back in play. Having to answer a second time would show in the count below.
        EXPECT_TRUE(until([&] {
            if (Button* const yes = ada.button("Add it")) yes->press(), ++answers;
            return ada.state.has_spell(spell) && ada.plays();
        })) << lost;
        EXPECT_EQ(answers, 1) << lost;
        // The cut clears its name once it has struck; otherwise the spell would have arrived over
        // an unbroken line and proved nothing.
        EXPECT_EQ(ada.cut.at, "") << "it never came to that";
    }
}

// The area doesn't notice that it speaks to nobody.
TEST_F(LostNews, LeaveNobodyAtTheDoor) {
    Player ada(director()), ben(director());
    come({{&ada, "wrenny"}, {&ben, "rowan"}});
    std::optional<Cell> house;
    // The house's owner must be online as well, so that there is somebody to answer the knock.
    ASSERT_TRUE(until([&] {
        for (const auto& [at, one] : ben.client().houses->all)
            if (text_of(one.owner, "entityId") == ada.client().me.id && flag_of(one.owner, "online")) house = at;
        return house.has_value();
    }));
    // Without hangs_up the line only falls silent and stays open, so no end of it shows. The
    // request has to reach her all the same.
    ada.cut.at = "knock_request";
    ben.client().knocking->knock_at(house->x, house->y);
    ASSERT_TRUE(until([&] { return ada.button("Let in") != nullptr; }));
    ada.cut.at = "knock_answer";
    ada.button("Let in")->press();  // once
    EXPECT_TRUE(until([&] { return ben.client().area.is_home; }));
    // One silent line for the request and one for the answer: both cuts did strike.
    EXPECT_EQ(ada.cut.silent.size(), 2U);
}

}  // namespace
