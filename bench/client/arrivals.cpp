// What an arrival costs in its longest frame, of processor time and without a graphics card: the whole client goes from
// area to area, as in the game.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <optional>
#include <vector>

#include "client/area/arrival.h"
#include "client/area/entities.h"
#include "client/played_client.h"
#include "client/travel/travel.h"
#include "core/memory.h"
#include "core/random.h"

namespace {

// Plays a realm to a whole client and sends it from area to area, noting the longest frame of each
// arrival. Free functions make up the messages: the ground, the things, the people and the islands
// around. Traveller tells them in the order of the game, runs frames until the area has stood for
// a while, and prints the middle of many rounds. Its first arrival differs from the later ones: it
// has no area to leave, no door and no islands, so it must come first and without a flight.
constexpr int PEOPLE = 40, THINGS = 300, ISLANDS = 6, ISLAND_SIDE = 64;
constexpr const char* NEXT = "Next";  // the island where every flight ends
constexpr const char* KINDS[] = {"large-tree", "heart-leaf-bush", "round-bush", "rock-outcrop",
                                 "chest",      "table",           "lamp"};

// Meadows with lakes, plateaus, ranges and a volcano.
Value ground_of(int side, std::uint64_t seed) {
    // The seed alone decides the ground, so a measurement can be repeated. A side of 48 gets 2304
    // / 400 = 5 patches and one of 64 gets 10. Each is a square of 13 x 13 that starts at side -
    // 16 at the furthest and so ends inside the grid; a later patch covers an earlier one.
    Random chance(seed);
    AreaGrid grid(side, side);
    for (int i = 0; i < side * side / 400; ++i) {
        const int x = static_cast<int>(chance.whole(2, side - 16)), y = static_cast<int>(chance.whole(2, side - 16));
        const int kw = std::array{19, 26, 52, 15, 7, 56}[static_cast<std::size_t>(i) % 6];
        for (int at = 0; at < 169; ++at) grid.set_ground({x + at % 13, y + at / 13}, kw);
    }
    Value ground = Value::array();
    for (const std::uint8_t kw : grid.ground) ground.push(kw);
    return ground;
}

// Who arrives stands on a door.
std::string arrival_in(const std::string& id, int side, bool live, bool has_door) {
    Random chance(4);
    // The door lies on the very cell where the player is put, and its name is the one that
    // islands_around gives to its first island.
    const Value door =
        Value::object({{"x", side / 2}, {"y", side / 2}, {"name", NEXT}, {"arriveX", side / 2}, {"arriveY", side / 2}});
    Value placed = Value::array();
    // The same seed puts the things on the same cells in each round. Their ids carry the area's
    // id, so those of two areas are never equal.
    for (int i = 0; i < THINGS; ++i)
        placed.push(Value::object({{"entityId", Text::format("%s-thing-%d", id, i)},
                                   {"kind", KINDS[i % 7]},
                                   {"x", chance.whole(0, side - 1)},
                                   {"y", chance.whole(0, side - 1)},
                                   {"layer", 0}}));
    return Protocol::encode(
        "hello_ack", "news",
        Value::object({{"entityId", "me"},
                       {"x", side / 2},
                       {"y", side / 2},
                       {"layer", 0},
                       {"placed", placed},
                       {"area", Value::object({{"areaId", id},
                                               {"name", id},
                                               {"width", side},
                                               {"height", side},
                                               {"groundLive", live},
                                               {"portals", has_door ? Value::array({door}) : Value::array()},
                                               {"ground", ground_of(side, 3)}})}}));
}

std::string people_of(int side) {
    Random chance(5);
    Value rows = Value::array();
    for (int i = 0; i < PEOPLE; ++i)
        rows.push(Value::object({{"entityId", Text::format("person-%d", i)},
                                 {"kind", "player"},
                                 {"seed", Text::format("seed-%d", i)},
                                 {"x", chance.whole(0, side - 1)},
                                 {"y", chance.whole(0, side - 1)},
                                 {"layer", 0}}));
    return Protocol::encode("area_update", "news", Value::object({{"entities", rows}}));
}

// All around an area, and each time others.
Value islands_around(const std::string& area_id) {
    // Counts on through all calls, so no island comes twice: the first call makes 11 to 16, the
    // next one 17 to 22. As the number is also the digest and the seed of the ground, the client
    // can't take an island for one that it has met before.
    static std::uint64_t count = 10;
    Value islands = Value::array();
    for (int i = 0; i < ISLANDS; ++i) {
        const std::string id = std::to_string(++count);
        islands.push(Value::object({{"areaId", id},
                                    {"name", i == 0 ? NEXT : id},
                                    {"digest", id},
                                    {"gridWidth", ISLAND_SIDE},
                                    {"gridHeight", ISLAND_SIDE},
                                    {"mapX", 200 * std::cos(i)},
                                    {"mapY", 200 * std::sin(i)},
                                    {"ground", ground_of(ISLAND_SIDE, count)}}));
    }
    return Value::object({{"areaId", area_id}, {"mapX", 0}, {"mapY", 0}, {"neighbours", islands}});
}

class Traveller {
public:
    Traveller() {
        // The client enters and runs some frames before any arrival, so that its start is not part
        // of the first measurement.
        _played.realm.enter();
        _played.realm.client->scene->show_in(_played.scene.root());
        for (int i = 0; i < 20; ++i) _frame();
    }

    // The middle of many rounds, since other programs run beside this one.
    void arrive(const char* what, int side, bool live, int rounds = 15, bool flies = false) {
        std::vector<double> longest, unseen;
        for (int i = 0; i < rounds; ++i) {
            const Cost cost = _arrive(side, live, flies);
            longest.push_back(cost.longest_frame);
            unseen.push_back(cost.islands_come_in);
        }
        std::printf("%-44s %3d x %-3d %7.2f ms\n", what, side, side, _middle(longest));
        if (flies) std::printf("%-54s %7.2f s\n", "  until six islands stand (goal: 1)", _middle(unseen));
    }

private:
    struct Cost {
        double longest_frame = 0;    // ms
        double islands_come_in = 0;  // seconds after the landing
    };
    // Sorts the caller's list in place and needs at least one entry. Of 15 it takes the eighth,
    // and of a single round that one.
    static double _middle(std::vector<double>& all) {
        std::sort(all.begin(), all.end());
        return all[all.size() / 2];
    }
    Cost _arrive(int side, bool live, bool flies) {
        const bool is_first = _areas++ == 0;
        // All messages are made up before the first measured frame, since their making is the
        // realm's work and not the client's.
        const std::string ack = arrival_in(Text::format("area-%d", _areas), side, live, !is_first),
                          people = people_of(side);
        // Set before anything is told, so that the realm already answers with the new islands when
        // it is asked for them.
        if (!is_first) _islands = islands_around(Text::format("area-%d", _areas));
        Cost cost;
        if (flies)
            cost.longest_frame = _take_off();
        else if (!is_first)
            _played.realm.client->forget_area();
        // After a flight this answers the hello that ended _take_off. Without one the old area has
        // just been forgotten.
        _played.realm.tell_raw(ack);
        const ClientMain& client = *_played.realm.client;
        int frames = 0;
        // The end comes after 30 frames in which everything stood, not necessarily in a row. They
        // count for the longest frame too, and they make sure that the people, told before the
        // fourth frame, are part of it.
        for (int rest = 30; rest > 0; ++frames) {
            if (frames == 3) _played.realm.tell_raw(people);
            cost.longest_frame = std::max(cost.longest_frame, _frame());
            const bool stands = client.scene->shows_area() && client.scene->view()->settled() &&
                                client.arrival->jobs.empty() && !client.travel->flight().is_flying();
            const bool all_seen = !flies || client.travel->islands().standing() == ISLANDS;
            // Only frames in which the area itself is done count here, so this is how long the
            // player has landed and still misses islands. It adds up the realm's time for a frame,
            // not the processor's.
            if (stands && !all_seen) cost.islands_come_in += TestRealm::FRAME_MS / 1000.0;
            if (stands && all_seen) --rest;
        }
        return cost;
    }
    double _take_off() {
        _played.realm.tell_client(
            "portal_result",
            Value::object(
                {{"entityId", "me"}, {"destAreaId", "next"}, {"destGamePort", 9500}, {"joinGrant", "through"}}));
        double longest = 0;
        // The flight's first part lasts until the client sends something again, which is seen by
        // the number of messages that the realm has heard. Its frames belong to the arrival, hence
        // the longest of them is handed on.
        const std::size_t hellos = _played.realm.heard.size();
        while (_played.realm.heard.size() == hellos) longest = std::max(longest, _frame());
        return longest;
    }
    double _frame() { return _played.frame(4).all; }

    // Has to stand before _played, whose callback reads it: so it is made earlier and destroyed
    // later.
    Value _islands;  // as the realm will tell them
    PlayedClient _played{[this] { return _islands; }};
    int _areas = 0;
};

}  // namespace

int main() {
    keep_freed_memory();  // as the game does
    // The realm's clock stands still within a frame, and with it the time that the queue may take. When the hand that
    // held the clock before lets go of it, it runs by itself again.
    static std::optional<Clock::ByHand> hand(std::in_place);
    Traveller traveller;
    hand.reset();
    // One round, for only one arrival can be the first.
    traveller.arrive("the first arrival, longest frame (goal: 4)", 64, true, 1);
    traveller.arrive("on ground that stays", 48, false);
    traveller.arrive("through a door, in flight", 48, false, 15, true);
    for (const int side : {48, 128, 192}) traveller.arrive("on live ground", side, true);
    traveller.arrive("through a door, in flight", 128, true, 15, true);
}
