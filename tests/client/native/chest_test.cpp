// Two players move things between their bags and one chest, over slow lines that break: nothing is lost or doubled.
#include "client/things/chests.h"
#include "core/random.h"
#include "real_realm.h"
#include "slow_line.h"

namespace {

// Lets two players move random amounts between their bags and one chest for twelve seconds while
// their lines are slow and get cut in turn, and then counts. Each mover keeps its own picture of
// chest and bag, fed only by what the realm reports through the signals. At the end both reopen
// the chest, and the two pictures have to agree with each other and with the amounts dealt out at
// the start.
constexpr const char* OAK = "carry-oak";
constexpr int KINDS = 4, OF_EACH = 30;  // elements 1 to 4, in each bag

using Held = std::map<int, int>;  // by element

class Mover final : public Guest {
public:
    using Guest::Guest;
    // The client goes first, because its signals and its line factory write to fields of this
    // class, which would otherwise be destroyed before the client in the base class.
    ~Mover() override { client.reset(); }

    void come_in() {
        // Runs for each connection the client opens, so after a cut _line points to the new line.
        client = std::make_unique<ClientMain>(session, ClientSettings{}, [this](const std::string& url) {
            auto line = std::make_unique<SlowLine>(open_socket(url), SlowLine::Delay{75, 75});
            // The client owns the line; this is only a way to reach it for cutting.
            _line = line.get();
            return line;
        });
        Chests& chests = *client->chests;
        chests.chest_opened.connect(
            [this](const EntityId&, const Chests::Piles& items, const Chests::Piles& inside_bag) {
                is_open = true;
                _take(items, chest);
                _take(inside_bag, bag);
            });
        chests.chest_contents_changed.connect(
            [this](const EntityId&, const Chests::Piles& items) { _take(items, chest); });
        chests.chest_moved.connect([this](const EntityId&, bool ok, int kw, int in_bag, const Chests::Piles& items) {
            // A refused move leaves both piles as they were. A move is counted only when the realm
            // confirms it, not when it is asked for.
            if (!ok) return;
            ++moves;
            // The answer tells only how much of this one element is now in the bag, but the whole
            // content of the chest.
            bag[kw] = in_bag;
            _take(items, chest);
        });
        chests.chest_closed.connect([this](const EntityId&) { is_open = false; });
        client->start();
    }
    void cut() { _line->close(); }
    void move_something(Random& chance) {
        if (!is_open) {
            constexpr std::int64_t PATIENCE_MS = 400;
            // A request can be lost with its line, so it is repeated, but only on a live line and
            // after 400 ms without an answer.
            if (!client->game.channel.is_live() || Clock::now_ms() < _asked_ms + PATIENCE_MS) return;
            _asked_ms = Clock::now_ms();
            return void(client->chests->open_chest(OAK));
        }
        // Amounts go up to 9 whether or not so many are there, so some requests may ask for more
        // than a pile holds.
        client->chests->chest_move(OAK, static_cast<int>(chance.whole(1, KINDS)), static_cast<int>(chance.whole(1, 9)),
                                   chance.whole(0, 1) == 0 ? "bag" : "chest");
    }

    bool is_open = false;
    Held chest, bag;
    int moves = 0;

private:
    static void _take(const Chests::Piles& piles, Held& into) {
        into.clear();
        // Kinds that are absent from the piles count as 0, so two pictures compare equal without
        // regard to which piles were listed.
        for (int kw = 1; kw <= KINDS; ++kw) into[kw] = 0;
        for (const ElementPile& pile : piles) into[pile.kw] = pile.quantity;
    }
    SlowLine* _line = nullptr;
    std::int64_t _asked_ms = 0;
};

struct SharedChest : RealRealm {
    Mover ada{director()}, ben{director()};
};

TEST_F(SharedChest, LosesNothingAndDoublesNothing) {
    guests = {&ada, &ben};
    sign_up(ada, "ada");
    sign_up(ben, "ben");
    rewrite_records([](Value& records) {
        Value bag = Value::array();
        for (int kw = 1; kw <= KINDS; ++kw) bag.push(Value::object({{"kw", kw}, {"quantity", OF_EACH}}));
        int x = 24;
        for (Value& account : records.set("accounts", records["accounts"]).items()) {
            // Both accounts start with the same bag, which makes 60 of each element in the realm.
            account.set("areaId", "village-of-tev");
            account.set("bag", bag);
            account.set("body", Value::object({{"entityId", account["bodyId"]},
                                               {"accountId", account["id"]},
                                               {"x", std::exchange(x, x + 2)},
                                               {"y", 27},
                                               {"hp", 20}}));
        }
        // The record calls the chest oak, while the client asks for it as carry-oak.
        records.set("carryables", Value::array({Value::object({{"id", "oak"},
                                                               {"kind", "chest"},
                                                               {"areaId", "village-of-tev"},
                                                               {"x", 25},
                                                               {"y", 27},
                                                               {"layer", 0}})}));
    });
    ada.come_in();
    ben.come_in();
    ASSERT_TRUE(until([&] { return ada.is_in("The Village of Tev") && ben.is_in("The Village of Tev"); }));

    constexpr std::int64_t SECONDS = 12, EVERY_MS = 60, CUT_EVERY_MS = 2500;
    // A fixed seed repeats the same choices, though not their timing.
    Random chance(11);
    const std::int64_t end_ms = Clock::now_ms() + SECONDS * 1000;
    std::int64_t next_ms = 0, cut_ms = Clock::now_ms() + CUT_EVERY_MS;
    Mover* unlucky = &ada;
    until(
        [&] {
            const std::int64_t now_ms = Clock::now_ms();
            if (now_ms >= cut_ms) {
                cut_ms += CUT_EVERY_MS;
                // Cuts the one whose turn it is and hands the turn to the other, so the cuts at
                // 2.5, 5, 7.5 and 10 seconds alternate between them.
                std::exchange(unlucky, unlucky == &ada ? &ben : &ada)->cut();
            }
            if (now_ms >= next_ms) {
                next_ms = now_ms + EVERY_MS;
                for (Mover* mover : {&ada, &ben}) mover->move_something(chance);
            }
            return now_ms >= end_ms;
        },
        SECONDS * 2000);
    // Guards against a run in which hardly anything moved and the counts were right for that
    // reason.
    EXPECT_GT(ada.moves + ben.moves, 50);

    // What is still on its way arrives, and then both look in anew.
    const std::int64_t calm_ms = Clock::now_ms() + 1500;
    until([&] { return Clock::now_ms() > calm_ms; });
    for (Mover* mover : {&ada, &ben}) {
        // What each believed before looking again. It is compared with the fresh answer below, to
        // show that the running reports had kept the picture true.
        const Held seen_chest = mover->chest, seen_bag = mover->bag;
        const bool was_open = mover->is_open;
        if (was_open) mover->client->chests->close_chest();
        // Set by hand, so the wait below asks again and ends only with a new answer.
        mover->is_open = false;
        ASSERT_TRUE(until([&] {
            // Called only while the chest is closed, so it asks to open it and moves nothing.
            if (!mover->is_open) mover->move_something(chance);
            return mover->is_open;
        }));
        // Somebody whose chest was shut got no reports of the other's moves, so the old picture
        // may rightly differ.
        if (!was_open) continue;
        EXPECT_EQ(mover->chest, seen_chest);
        EXPECT_EQ(mover->bag, seen_bag);
    }
    EXPECT_EQ(ada.chest, ben.chest);
    // The chest is counted once, from one picture, as both were just found equal. The sum has to
    // be the 2 * 30 that were dealt out.
    for (int kw = 1; kw <= KINDS; ++kw)
        EXPECT_EQ(ada.bag[kw] + ben.bag[kw] + ada.chest[kw], 2 * OF_EACH) << "of element " << kw;
}

}  // namespace
