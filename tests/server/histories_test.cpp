// Players find things, carry them about, go through doors and come back, and brew, while the ground changes under them,
// and the line to the director breaks and he is slow at times: once all is quiet, both sides know the same of each
// thing, portals to lands among them, all was paid for, and nobody's arms or pot stay shut.
#include <gtest/gtest.h>

#include <array>
#include <deque>
#include <map>
#include <set>

#include "core/random.h"
#include "rules/spells/spells.h"
#include "server/door/player_channel.h"
#include "server/ground/live_ground.h"
#include "server/player.h"
#include "server/realm/control_link.h"
#include "server/spells/arms_casts.h"
#include "server/spells/payments.h"
#include "server/things/arms.h"
#include "server/things/carryables.h"
#include "server/things/floats.h"

namespace {

// The director's book, and what is on its way to him and back.
class Book {
public:
    struct Record {
        std::string kind;
        AccountId holder;  // nobody: it stands or floats in the area
    };
    std::map<std::string, Record> book;
    int paid = 0, found = 0;   // in elements, and in things
    std::set<AccountId> away;  // behind a door
    int trips = 0;

    explicit Book(bool is_slow) : _is_slow(is_slow) {}

    void hear(Message question, Random& random) {
        const std::int64_t thinks_ms = _is_slow && random.chance(0.1) ? random.whole(3000, 12'000) : 300;
        _questions.push_back({Clock::now_ms() + thinks_ms, std::move(question)});
    }
    // What he has to say by now, in the order of the questions.
    std::vector<Message> answers() {
        std::vector<Message> due;
        for (; !_questions.empty() && _questions.front().at_ms <= Clock::now_ms(); _questions.pop_front())
            due.push_back(_answer_to(_questions.front().message));
        return due;
    }
    // He has still read some of it, but nobody hears his answers.
    void hang_up(Random& random) {
        for (std::int64_t read = random.whole(0, std::ssize(_questions)); read > 0; --read, _questions.pop_front())
            _answer_to(_questions.front().message);
        _questions.clear();
    }
    Value held_by(const AccountId& who) const {
        for (const auto& [id, record] : book)
            if (record.holder == who) return Value::object({{"id", id}, {"kind", record.kind}});
        return {};
    }

private:
    struct Waiting {
        std::int64_t at_ms;
        Message message;
    };

    // A question that is asked twice is answered as it was the first time.
    const Message& _answer_to(const Message& question) {
        const auto [answer, is_new] = _answered.try_emplace(question.id);
        if (is_new) answer->second = _decide(question);
        return answer->second;
    }
    Message _decide(const Message& question) {
        const AccountId& who = text_of(question.payload, "accountId");
        if (question.type == "inventory_grant" && !question.payload.has("from")) --paid;  // else it was gathered
        if (question.type.starts_with("inventory_")) {
            paid += static_cast<int>(question.payload["items"].size());
            return {question.type + "_result", Value::object({{"entityId", "p-" + who}, {"ok", true}}), question.id, 0};
        }
        if (question.type == "carry_new") return _find(who, question);
        if (question.type == "portal_transfer_request") return _open_door(who, question);
        const auto thing = book.find(text_of(question.payload, "carryableId"));
        const bool is_free = thing != book.end() && thing->second.holder.empty();
        const bool is_own = thing != book.end() && thing->second.holder == who;
        const bool picks_up = question.type == "carry_pick_up";
        const bool ok = picks_up ? is_free && held_by(who).is_null() : is_own;
        if (ok && picks_up) thing->second.holder = who;
        if (ok && question.type == "carry_put_down") thing->second.holder.clear();
        const bool is_lost = question.type == "carry_burn" || (question.type == "carry_destroy" && is_free);
        if (is_lost && thing != book.end()) book.erase(thing);
        Message answer{question.type + "_result", question.payload, question.id, 0};
        answer.payload.set("ok", ok);
        answer.payload.set("carrying", held_by(who));
        return answer;
    }
    // Some doors stay shut.
    Message _open_door(const AccountId& who, const Message& question) {
        Value answer = Value::object({{"entityId", "p-" + who}, {"transferId", question.payload["transferId"]}});
        if (++trips % 3 == 0) return {"portal_transfer_rejected", std::move(answer), question.id, 0};
        away.insert(who);
        answer.set("destAreaId", "marsh");
        answer.set("destGamePort", 4001);
        answer.set("joinGrant", "onward");
        return {"portal_transfer_confirmed", std::move(answer), question.id, 0};
    }
    Message _find(const AccountId& who, const Message& question) {
        const bool ok = held_by(who).is_null();
        if (ok) book["found-" + std::to_string(++found)] = {text_of(question.payload, "kind"), who};
        Value answer = Value::object({{"accountId", who}, {"entityId", "p-" + who}, {"ok", ok}});
        if (ok) answer.set("carrying", held_by(who));
        return {"carry_new_result", std::move(answer), question.id, 0};
    }

    const bool _is_slow;
    std::deque<Waiting> _questions;
    std::map<std::string, Message> _answered;
};

struct History : Meadow {
    static constexpr int FLOWERS = 20;  // three of them go off, and hurt nobody

    History(std::uint64_t seed, bool is_slow)
        : Meadow({"............", "............", "....~~~.....", "....~~~.....", "...........D", "............"},
                 {1, 1}),
          director(is_slow),
          random(seed),
          players{{"ada", ada}, {"ben", join_at("ben", {9, 1})}} {
        int x = 0;
        for (const char* kind : {"chest", "kitchen-chair", "rug-golden-sun", "kitchen-table"}) {
            director.book[kind] = {kind, ""};
            area.carryables->stand(kind, kind, {x += 2, 4}, Way::NONE);
        }
        // Ada's way into her land, or, in that land, her way out.
        const bool is_land = seed % 2 == 0;
        if (is_land) area.config.land_of = "ada";
        const char* portal = is_land ? "land-portal-inside" : "land-portal";
        director.book[portal] = {portal, ""};
        area.carryables->note(Value::object({{"id", portal}, {"madeBy", "ada"}}));
        area.carryables->stand(portal, portal, {1, 4}, Way::NONE);
        for (const auto& [who, peer] : players) {
            area.channel->peers.find(peer)->account.learn("found-chest");
            area.channel->peers.find(peer)->account.unlocks.push("cauldron");
        }
        area.config.rise_here = true;
        forget();
    }

    void pass_a_tick() {
        tick();
        for (const Message& message : asked())
            if (message.type.starts_with("carry_") || message.type.starts_with("inventory_") ||
                message.type == "portal_transfer_request")
                director.hear(message, random);
        asked().clear();
        for (const Message& answer : director.answers()) tell_as(answer.id, answer.type, answer.payload);
    }
    // From behind the door, with what the director's book says.
    void come_back(const AccountId& who) {
        if (area.body_of(who) || !area.director->is_registered()) return;
        director.away.erase(who);
        const std::string name = Text::format("back-%d", ++returns);
        grant(name, who, Value::object({{"entityId", "p-" + who}, {"carrying", director.held_by(who)}}));
        const PeerId peer = connect();
        say(peer, "hello", Value::object({{"joinGrant", name}}));
        players[who] = peer;
        area.channel->peers.find(peer)->account.learn("found-chest");
        area.channel->peers.find(peer)->account.unlocks.push("cauldron");
    }
    void break_the_line() {
        director.hang_up(random);
        lose_director();
        run_ms(random.whole(0, 15'000));
        regain_director();
    }
    void change_the_ground() {
        if (random.chance(0.1)) return area.live_ground->reset();
        constexpr std::array GROUNDS = {2, 2, 2, 7, 19, 19, 30, 52};
        GroundEditRules::Want want{
            {static_cast<int>(random.whole(0, 11)), static_cast<int>(random.whole(0, 5))}, {}, {}};
        want.ground.to = random.pick(GROUNDS);
        want.ground.side = 3;
        area.live_ground->change(area.live_ground->plan(want, 0));
    }
    void act(const AccountId& who) {
        if (!area.body_of(who)) return;
        std::vector<EntityId> near;
        for (const auto& [id, thing] : area.entities)
            if (thing.account_id.empty() && Carryables::is_beside(body(who), thing)) near.push_back(id);
        if (random.chance(0.05))
            return say_raw(players[who],
                           Protocol::encode("cast_spell", "q", Value::object({{"spellId", "found-chest"}})));
        if (random.chance(0.05)) return say_raw(players[who], Protocol::encode("cauldron_open", "q", Value::object()));
        if (random.chance(0.2))
            return say_raw(players[who], Protocol::encode("cauldron_drop", "q", Value::object({{"kw", FLOWERS}})));
        const char* deeds[] = {"move_intent", "move_intent", "put_down_intent", "pick_up_intent"};
        const std::string deed = near.empty() ? "move_intent" : deeds[random.whole(0, 3)];
        const EntityId target = deed == "pick_up_intent" ? random.pick(near) : "p-" + who;
        const Value intent = Value::object({{"entityId", target}, {"direction", word_of(random.pick(WAYS))}});
        say_raw(players[who], Protocol::encode(deed, "q", intent));
    }

    // The things of which the two sides don't know the same.
    std::string apart() const {
        std::string things;
        for (const auto& [id, record] : director.book) {
            AccountId holder;
            for (const auto& [who, peer] : players)
                if (const Carried* held = area.arms->held_by(who); held && held->id == id) holder += who;
            const bool is_here = area.find(Carryables::thing_of(id)) || !area.floats->float_of(id).empty();
            if (holder != record.holder || is_here != record.holder.empty()) things += id + " ";
        }
        for (const auto& [who, peer] : players)
            if (const Carried* held = area.arms->held_by(who); held && !director.book.contains(held->id))
                things += held->id + " in nobody's book ";
        return things;
    }

    Book director;
    Random random;
    int returns = 0;
    std::map<AccountId, PeerId> players;
};

}  // namespace

TEST(Histories, EndInOneTruth) {
    int tossed_in_all = 0, found_in_all = 0, trips_in_all = 0;
    for (const bool is_slow : {false, true})
        for (std::uint64_t seed = 1; seed <= 60; ++seed) {
            History history(seed, is_slow);
            for (int i = 0; i < 1200; ++i) {
                for (const auto& [who, peer] : history.players)
                    if (history.random.chance(0.5)) history.act(who);
                if (history.random.chance(0.02)) history.change_the_ground();
                if (history.random.chance(0.004)) history.break_the_line();
                if (history.random.chance(0.02) && history.director.away.contains("ada")) history.come_back("ada");
                if (history.random.chance(0.02) && history.director.away.contains("ben")) history.come_back("ben");
                history.pass_a_tick();
            }
            for (int i = 0; i < 1200; ++i) history.pass_a_tick();
            for (const AccountId who : {"ada", "ben"}) history.come_back(who);
            for (int i = 0; i < 1200; ++i) history.pass_a_tick();
            EXPECT_EQ(history.apart(), "") << "after history " << seed << (is_slow ? " with a slow director" : "");
            const auto price = static_cast<int>(Spells::spell_of("found-chest").ingredients.size());
            const auto tossed = static_cast<int>(history.heard(history.ada).of("cauldron_dropped").size());
            if (history.area.config.land_of.empty())  // there Ada casts for nothing
                EXPECT_GE(history.director.paid, history.director.found * price + tossed) << "after history " << seed;
            tossed_in_all += tossed;
            found_in_all += history.director.found;
            trips_in_all += history.director.trips;
            for (const auto& [who, peer] : history.players)
                EXPECT_FALSE(history.area.arms_casts->is_waiting(who) || history.area.payments->is_waiting(who));
        }
    EXPECT_GT(tossed_in_all, 100);
    EXPECT_GT(found_in_all, 100);
    EXPECT_GT(trips_in_all, 100);
}
