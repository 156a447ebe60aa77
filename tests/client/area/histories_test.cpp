// Whatever has happened meanwhile, a player sees what somebody sees who has just come.
#include <gmock/gmock.h>

#include <map>

#include "client/area/visitor.h"
#include "client/ground/lying_things.h"
#include "core/random.h"
#include "scene/scene.h"

namespace {

// An area as it really is, and all that can happen there.
class TrueArea {
public:
    // All chance here is drawn from _chance, so one seed stands for one run of events and a
    // failing history can be played again by its number.
    explicit TrueArea(std::uint64_t seed) : _chance(seed) {
        // Cells are numbered row by row, column plus SIDE times row. Columns 0 to 4 get deep water
        // and 5 to 9 grass, so cell 23 (column 3) is deep and cell 27 (column 7) is grass.
        for (int i = 0; i < SIDE * SIDE; ++i) _authored.push_back(i % SIDE < SIDE / 2 ? DEEP : GRASS);
    }

    // The whole state as a greeting carries it. The ground is told as it was first authored, with
    // the edits beside it as one flat list of four numbers a cell: cell 37 turned to mud gives 0,
    // 7, 3, 48.
    Value area() const {
        Value items = Value::array(), edits = Value::array();
        for (const auto& [id, item] : _items) items.push(item);
        for (const auto& [cell, kw] : _edits)
            for (const int number : {0, cell % SIDE, cell / SIDE, kw}) edits.push(number);
        return Value::object({{"areaId", "pond"},
                              {"width", SIDE},
                              {"height", SIDE},
                              {"ground", Value::array(_authored)},
                              {"groundLive", true},
                              {"groundItems", items},
                              {"groundEdits", edits}});
    }
    Value rafts() const {
        Value rows = Value::array();
        for (const auto& [id, raft] : _rafts) rows.push(raft);
        return rows;
    }

    // What players hear of it, in order.
    using News = std::vector<std::pair<const char*, Value>>;
    // Each event changes the truth first and then returns the news of it; where nothing can happen
    // the news is empty. Of ten equal draws, three throw and only one picks up, so things tend to
    // gather. Draw 4 wipes the edits one time in four and otherwise makes some more.
    News go_on() {
        switch (_chance.whole(0, 9)) {
            case 0:
                return _launch();
            case 1:
                return _sink_raft();
            case 2:
            case 3:
                return _edit();
            case 4:
                return _chance.whole(0, 3) == 0 ? _reset() : _edit();
            case 5:
                return _pick_up();
            case 6:
                return _sink_pile();
            default:
                return _throw();
        }
    }

private:
    static constexpr int SIDE = 10, GRASS = 2, MUD = 48, LAVA = 30, DEEP = 19;
    // Deep water stands here twice, so an edited cell gets it two times in five.
    static constexpr int GROUNDS[] = {GRASS, MUD, LAVA, DEEP, DEEP};

    Value _place() { return Value::object({{"x", _side()}, {"y", _side()}, {"layer", 0}}); }
    int _side() { return _chance.whole(0, SIDE - 1); }

    // The number in the id comes from _count, which rafts use as well and which only rises, so no
    // id comes back after its thing has gone.
    News _throw() {
        Value item = _place();
        item.set("id", Text::format("g%d", ++_count));
        item.set("kw", _chance.whole(1, 3));
        _items[text_of(item, "id")] = item;
        Value told = item;
        // Two separate draws: the same kind of news comes with or without a place it was thrown
        // from, and with or without having fallen. None of that may matter to where the thing lies
        // in the end.
        if (_chance.whole(0, 1) == 0) told.set("from", _place());
        if (_chance.whole(0, 1) == 0) told.set("fell", true);
        return {{"ground_item_spawned", told}};
    }
    News _pick_up() {
        if (_items.empty()) return {};
        // The highest draw is one less than the size, which is why an empty map has to be turned
        // away first.
        const auto taken = std::next(_items.begin(), _chance.whole(0, static_cast<int>(_items.size()) - 1));
        // The id is read before the erase, for the iterator is no longer valid after it.
        const News news = {{"ground_item_removed", Value::object({{"id", taken->first}})}};
        _items.erase(taken);
        return news;
    }
    // All of one element on one cell.
    News _sink_pile() {
        if (_items.empty()) return {};
        // Held by value, as the erasing below also removes the entry it was taken from.
        const Value one = _items.begin()->second;
        News news;
        // The test for erasing also writes the news, one removal for each thing that goes. The
        // first thing always matches itself, so at least one goes.
        std::erase_if(_items, [&](const auto& entry) {
            for (const char* key : {"x", "y", "kw"})
                if (entry.second[key] != one[key]) return false;
            news.emplace_back("ground_item_removed", Value::object({{"id", entry.first}}));
            return true;
        });
        Value sank = one;
        sank.set("loot", true);
        // Counted before the sinking itself joins the news: a pile of three gives three removals
        // and a count of 3.
        sank.set("count", news.size());
        // The sinking is told before all the removals or after them, so the player has to end up
        // with the same picture either way.
        news.insert(_chance.whole(0, 1) == 0 ? news.begin() : news.end(), {"sank", sank});
        return news;
    }
    // A new raft keeps three cells away from the others in at least one direction. With one at 4,
    // 4, a place at 6, 5 is given up, as 2 and 1 are both below 3, while 7, 4 will do. When the
    // place is given up nothing is launched and no number is used.
    News _launch() {
        Value raft = _place();
        for (const auto& [id, other] : _rafts)
            if (std::abs(int_of(other, "x") - int_of(raft, "x")) < 3 &&
                std::abs(int_of(other, "y") - int_of(raft, "y")) < 3)
                return {};
        const std::string id = Text::format("float-%d", ++_count);
        // The raft is stored with the same 20000 it is told with, and nothing here counts that
        // down: a newcomer hears the full time however long it has floated. It goes only when
        // _sink_raft takes it.
        for (const auto& [key, value] : {std::pair<const char*, Value>{"entityId", id},
                                         {"kind", "table"},
                                         {"facing", "east"},
                                         {"afloat", true},
                                         {"sinkInMs", 20000}})
            raft.set(key, value);
        _rafts[id] = raft;
        return {{"placed_spawned", Value::object({{"entities", Value::array({raft})}})}};
    }
    News _sink_raft() {
        if (_rafts.empty()) return {};
        // The first in the order of the text, so float-10 goes before float-9. The id is copied,
        // because the entry that holds it is erased next.
        const std::string id = _rafts.begin()->first;
        _rafts.erase(id);
        return {{"placed_removed", Value::object({{"entityIds", Value::array({id})}, {"died", Value::array()}})}};
    }
    // One message may name the same cell more than once. The last one counts, since each pass
    // first forgets what the cell had before.
    News _edit() {
        Value cells = Value::array();
        for (int count = _chance.whole(1, 6); count > 0; --count) {
            const int cell = _side() * SIDE + _side(), kw = GROUNDS[_chance.whole(0, 4)];
            _edits.erase(cell);
            // Only what differs from the authored ground is kept. Turning cell 23 back to 19
            // leaves no edit behind, yet the news still tells 0, 3, 2, 19, for the player may be
            // showing something else there.
            if (kw != _authored[static_cast<std::size_t>(cell)]) _edits[cell] = kw;
            for (const int number : {0, cell % SIDE, cell / SIDE, kw}) cells.push(number);
        }
        return {{"ground_changed", Value::object({{"cells", cells}})}};
    }
    News _reset() {
        _edits.clear();
        return {{"ground_changed", Value::object({{"reset", true}})}};
    }

    Random _chance;
    std::vector<int> _authored;
    // By cell number; a cell that is as authored has no entry.
    std::map<int, int> _edits;
    std::map<std::string, Value> _items, _rafts;
    int _count = 0;
};

struct OldHand : Visitor {
    // The truth has to be in the greeting before the player comes, as the greeting is all that a
    // newcomer gets to know.
    explicit OldHand(const TrueArea& truth) {
        learn(truth);
        come();
        client().scene->show_in(seen.root());
    }
    // Only changes what the next greeting will say. A player who is already there learns nothing
    // from it until hello_again.
    void learn(const TrueArea& truth) {
        ack.set("area", truth.area());
        ack.set("placed", truth.rafts());
    }
    void wait_ms(std::int64_t ms) { run_ms(seen, ms); }

    // All that lies and floats there, and the ground below it.
    std::vector<std::string> sees() {
        // Time for whatever is still flying, fading or sinking to come to rest. drawn() also names
        // those on their way out, so one that never leaves would show up as a difference.
        wait_ms(3000);
        std::vector<std::string> all = drawn();
        const Node& lying = *client().scene->view()->child("ground_items");
        for (const auto& child : lying.children()) {
            const auto& thing = dynamic_cast<const Node3D&>(*child);
            const glm::vec3& at = thing.position();
            const bool floats = dynamic_cast<const LyingThings&>(lying).floats(thing);
            // Whatever floats goes up and down.
            all.push_back(Text::format("%s %.3f %.3f %s", thing.name(), at.x, at.z,
                                       floats ? "floats" : Text::format("%.3f", at.y)));
        }
        // The order of the nodes depends on the order in which things came, which differs between
        // an old hand and a newcomer. The ground is added after the sorting and so stays last.
        std::sort(all.begin(), all.end());
        std::string ground;
        for (const int kw : client().area.grid->ground) ground += Text::format("%d ", kw);
        all.push_back(ground);
        return all;
    }

    Scene seen;
};

TEST(Histories, EndAsAFreshArrivalSeesThem) {
    AreaView::threads_override = false;
    for (std::uint64_t seed = 1; seed <= 12; ++seed) {
        TrueArea truth(seed);
        // The player's absences and waits have their own chance, so they do not shift what happens
        // in the area.
        Random chance(seed + 100);
        std::vector<std::string> seen;
        {
            OldHand player(truth);
            for (int i = 0; i < 120; ++i) {
                const bool is_away = chance.whole(0, 15) == 0;
                // About one time in sixteen the player misses one to eight events altogether and
                // gets only the new greeting, laid over what is still shown from before.
                for (int missed = is_away ? chance.whole(1, 8) : 0; missed > 0; --missed) truth.go_on();
                if (is_away) {
                    player.learn(truth);
                    player.hello_again();
                }
                for (const auto& [type, news] : truth.go_on()) player.realm.tell_client(type, news);
                // From none to 600 ms, so news often arrives while the last is still being shown.
                player.wait_ms(chance.whole(0, 3) * 200);
            }
            // Taken down inside the block, so that the old player is gone before the newcomer
            // arrives.
            seen = player.sees();
        }
        OldHand newcomer(truth);
        EXPECT_THAT(seen, testing::ElementsAreArray(newcomer.sees())) << "history " << seed;
    }
    // The override is static and would otherwise reach into tests that run after this one.
    AreaView::threads_override.reset();
}

}  // namespace
