// What a tick takes of the processor while an owner builds, clears and shapes as fast as messages are let in, in a land
// with 2,000 things, 30 residents and four broods. Then how long such a land takes to wake.
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <deque>
#include <filesystem>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "core/files.h"
#include "core/json.h"
#include "core/log.h"
#include "guests.h"
#include "rules/spells/spells.h"
#include "rules/things/kinds.h"
#include "rules/wire/content.h"
#include "server/creatures/belonging.h"
#include "server/door/player_channel.h"
#include "server/realm/world_state.h"

namespace {

constexpr int SIDE = 80, THINGS = 2000, RESIDENTS = 30, POINTS = 4, SHAPED = 1000, TICKS = 600;

// The first cells, row by row, get 23 and the others 2. With 0, as estate asks, all 6400 are 2.
Value ground_of(int shaped) {
    Value ground = Value::array();
    for (int i = 0; i < SIDE * SIDE; ++i) ground.push(i < shaped ? 23 : 2);
    return ground;
}

// Needed twice: as the world that the land begins with, and laid over what it saved before the
// waking is measured. The rules get an entry for each spell's key, so that the casts in build are
// covered.
Value estate() {
    Value rules = Value::array({"harm", "jump"});
    for (const std::string& key : Spells::cast_keys()) rules.push("cast:" + key);
    return Value::object({{"area", Value::object({{"width", SIDE},
                                                  {"height", SIDE},
                                                  {"areaType", "land"},
                                                  {"landOf", "ada"},
                                                  {"entryX", 40},
                                                  {"entryY", 76},
                                                  {"rules", rules}})},
                          {"ground", ground_of(0)}});
}

// He knows the area, and keeps what it saves.
class Director final : public DirectorLine {
public:
    void poll() override {}
    // Open from the start, so there is no connecting to wait for.
    SocketClient::State state() const override { return SocketClient::OPEN; }
    // Hands out the answers in the order in which send queued them, and nothing when none is left.
    std::optional<std::string> next() override {
        if (_answers.empty()) return std::nullopt;
        std::string answer = std::move(_answers.front());
        _answers.pop_front();
        return answer;
    }
    Net::Error send(std::string frame) override {
        // Only the head is searched. A snapshot of 2,000 things is long, and looking through all
        // of it would be counted as time of the area's tick.
        const std::string_view head = std::string_view(frame).substr(0, 200);
        if (head.find("\"area_register\"") != head.npos)
            _answers.push_back(Protocol::encode("area_registered", "d", Value::object()));
        // The numbers begin at 1 and go up by one with each snapshot that is sent.
        if (head.find("\"area_snapshot\"") != head.npos)
            _answers.push_back(Protocol::encode("area_snapshot_ack", "d", Value::object({{"seq", ++_snapshots}})));
        return Net::Error::NONE;
    }
    void close(std::string_view) override {}
    Net::Error error() const override { return Net::Error::NONE; }
    std::string trouble() const override { return {}; }

private:
    std::deque<std::string> _answers;
    int _snapshots = 0;
};

Lines lines() {
    Lines lines = Lines::of_sockets();
    lines.to_director = [](const std::string&) { return std::make_unique<Director>(); };
    return lines;
}

struct Land : Guests {
    // At 50 ms a tick, the interval of 1000 ms is 20 ticks, so that saving has its part in the
    // measured time too.
    explicit Land(const std::string& world)
        : Guests({"--hydrate-path=" + world, "--control-url=ws://director", "--snapshot-interval-ms=1000"}, lines()) {
        // Sixty-six to a row, with a free column after every five: 4 stands at x = 5 and 5 at x =
        // 7. The last of a row, 65, comes to 65 + 13 + 1 = 79, the edge of the land. The last row
        // is y = 30 * 2 + 1 = 61, above the residents at 66.
        for (int i = 0; i < THINGS; ++i) {
            // In rows, with room to walk between them.
            const Cell cell{i % 66 + i % 66 / 5 + 1, i / 66 * 2 + 1};
            constexpr const char* KINDS[] = {"large-tree", "boulder", "fern-clump", "fireball-tower"};
            const char* kind = KINDS[i % 4];
            ComplexItem thing =
                ComplexItem::thing(Text::format("made-%d", i), cell, Kinds::has_kind(kind) ? kind : "tower");
            // build removes only what belongs to her, so a thing without this owner would stay.
            thing.owner_account_id = "ada";
            area.add(std::move(thing));
        }
        // At x = 10, 25, 40 and 55.
        for (int i = 0; i < POINTS; ++i) {
            ComplexItem point = ComplexItem::thing(Text::format("point-%d", i), {10 + i * 15, 70}, "cat-basket");
            point.owner_account_id = "ada";
            area.add(std::move(point));
        }
        for (int i = 0; i < RESIDENTS; ++i)
            Belonging::give(
                area, area.add(ComplexItem::creature(Text::format("ram-%d", i), {5 + i * 2, 66}, "fire-hound")), "ada");
        join("ada");
        join("ben");
        // Between the residents in row 66 and the baskets in row 70. One step from here leads to
        // rows 67 to 69, where nothing has been put yet, so the casts have room.
        area.body_of("ada")->grid_position = {40, 68};
        area.body_of("ben")->grid_position = {30, 68};
        // Can only be done after the join, since her account hangs on the peer.
        for (const SpellRow& spell : Spells::all()) area.channel->peer_of("ada")->account.learn(spell.id);
    }
    // Sends one message a call. Calls go in pairs on the same cell: an even one casts there, the
    // odd one after it clears the cell. 6 and 7 both halve to 3, so "bushes" are cast on the
    // fourth way and then removed.
    void build(int i) {
        constexpr const char* SPELLS[] = {"large-tree", "rocks", "raise-ground", "bushes", "lower-ground"};
        const Cell& at = area.body_of("ada")->grid_position;
        const Cell spot = at + step_of(WAYS[static_cast<std::size_t>(i) / 2 % WAYS.size()]);
        if (i % 2 == 0) {
            _send("cast_spell", Value::object({{"spellId", SPELLS[i / 2 % 5]}, {"x", spot.x}, {"y", spot.y}}));
            return;
        }
        // The search through all entities is the bench's own work. It is done before tick starts
        // its clock, so it isn't counted.
        for (const auto& [id, thing] : area.entities)
            if (thing.grid_position == spot && thing.owner_account_id == "ada")
                return _send("land_remove", Value::object({{"entityId", id}}));
        // If the cast left nothing of hers to remove, as when it only changes the ground, a ping
        // keeps the number of messages the same.
        _send("ping", Value::object());
    }

private:
    // players[0] is ada, because she joined first.
    void _send(std::string_view type, const Value& payload) { players[0]->send(Protocol::encode(type, "b", payload)); }
};

}  // namespace

int main() {
    Content::load();
    const Log::Catch quiet([](Log::Level, std::string_view) {});
    // The process number keeps two runs at the same time from writing to one file.
    const std::string world = std::filesystem::temp_directory_path() / Text::format("bench-land-%d.json", getpid());
    NativeFiles::write(world, Json::write(estate()));
    Land land(world);
    std::vector<std::int64_t> took_us;
    // Taken after the land was filled, so that the difference tells only what came and went during
    // the measured ticks.
    const std::int64_t comings_before = land.area.comings;
    for (int i = 0; i < TICKS; ++i) {
        land.build(i);
        took_us.push_back(land.tick());
        // Sleeps for the rest of the 50 ms: 47'000 µs after a tick of 3'000. The type is unsigned,
        // so without the 0 a tick of more than 50 ms would turn into a very long sleep.
        usleep(static_cast<useconds_t>(std::max<std::int64_t>(0, 50'000 - took_us.back())));  // or it would hang up
    }
    std::ranges::sort(took_us);
    std::size_t shaped = 0;
    for (std::size_t at = 0; at < land.area.authored_ground.size(); ++at)
        shaped += land.area.grid.ground[at] != land.area.authored_ground[at];
    std::printf("a tick takes %.2f ms in the middle, %.2f ms at the 99th percentile (goal: 5 ms)\n",
                static_cast<double>(took_us[TICKS / 2]) / 1000, static_cast<double>(took_us[TICKS * 99 / 100]) / 1000);
    std::printf("%d things came or went meanwhile, and %zu cells are changed\n",
                static_cast<int>(land.area.comings - comings_before), shaped);

    // The things come from the save. What estate also has, the area and its ground, replaces what
    // the save says under the same keys.
    Value saved = *Json::read(WorldState::save(land.area));
    for (const auto& [key, value] : estate().entries()) saved.set(key, value);
    Value edits = Value::array();
    // One flat list, five numbers for an edit, 5000 in all. The second runs from 0 to 79 and the
    // third from 20 to 32: edit 999 has 39 and 20 + 12 = 32.
    for (int i = 0; i < SHAPED; ++i)
        for (const int number : {0, i % SIDE, 20 + i / SIDE, 23, 2}) edits.push(number);
    saved.set("groundEdits", std::move(edits));
    NativeFiles::write(world, Json::write(saved));
    constexpr int TIMES = 50;
    std::vector<std::int64_t> woke_us;
    for (int i = 0; i < TIMES; ++i) {
        // Counts the making of the server, the reading of the settings and of the file. The area
        // is destroyed only at the end of the round, after the time was taken, so its end isn't
        // counted.
        const std::int64_t start_us = processor_us();
        AreaServer area;
        area.configure(AreaSettings::read({"--area-id=land", "--hydrate-path=" + world}).value());
        woke_us.push_back(processor_us() - start_us);
    }
    std::ranges::sort(woke_us);
    std::printf("it wakes in %.1f ms in the middle, %.1f ms at the 90th percentile (goal: 30 ms)\n",
                static_cast<double>(woke_us[TIMES / 2]) / 1000, static_cast<double>(woke_us[TIMES * 9 / 10]) / 1000);
    // Not before the last round, as each of them reads the file again.
    std::filesystem::remove(world);
}
