// What the shared rules cost on one core: a step, a field of ways, the rows of many bodies, the ground of an area.
#include <algorithm>
#include <cstdio>
#include <string>
#include <vector>

#include "core/clock.h"
#include "core/json.h"
#include "core/random.h"
#include "rules/things/complex_item.h"
#include "rules/world/flow_field_manager.h"
#include "rules/world/movement.h"

namespace {

// The middle of many rounds, in microseconds.
template <class Work>
double median_us(int rounds, Work work) {
    // Each round is timed by itself and the middle one taken, so that a few rounds disturbed by
    // other programs do not shift the result, as they would a mean. There must be at least one
    // round.
    std::vector<double> times;
    for (int i = 0; i < rounds; ++i) {
        const std::int64_t start = Clock::now_us();
        work();
        times.push_back(static_cast<double>(Clock::now_us() - start));
    }
    // Puts just the middle element in its place, which is less work than sorting. Of 200 times it
    // is number 100, counted from 0: the upper of the two in the middle.
    std::nth_element(times.begin(), times.begin() + rounds / 2, times.end());
    return times[static_cast<std::size_t>(rounds / 2)];
}

// The goal is printed beside the time for the reader; nothing compares the two.
void print(const char* what, double us, const char* goal = "") { std::printf("%-58s %10.2f us  %s\n", what, us, goal); }

// A wood with a lake and a hill that has one ramp.
AreaGrid wild_area(int size, int layers) {
    AreaGrid grid(size, size, layers);
    // The seed is fixed, so the same size and layers give the same wood with each call.
    Random chance(7);
    for (int layer = 0; layer < layers; ++layer)
        for (int y = 0; y < size; ++y)
            for (int x = 0; x < size; ++x) {
                const Cell cell{x, y, layer};
                // With a size of 64 this is the square of 15 x 15 cells around (16, 16), from 9 to
                // 23 both ways. The next is as large and lies around (48, 32), with x from 41 to
                // 55.
                if (chebyshev(cell, {size / 4, size / 4}) < size / 8) grid.set_ground(cell, 19);
                if (chebyshev(cell, {3 * size / 4, size / 2}) < size / 8) grid.set_ground(cell, 26);
                if (chance.chance(0.08)) grid.set_soft_block(cell);
            }
    // With a size of 64 this is (40, 32), the cell right beside the square that begins at x 41. It
    // is set after the loops, on each layer.
    for (int layer = 0; layer < layers; ++layer) grid.set_ground({3 * size / 4 - size / 8, size / 2, layer}, 9);
    return grid;
}

void measure_steps() {
    constexpr int STEPS = 8000;
    const AreaGrid grid = wild_area(64, 2);
    Occupancy occupied;
    for (int i = 0; i < 500; ++i) occupied.take({i * 7 % 64, i * 13 % 64});
    ComplexItem body = ComplexItem::player("p", "a", {32, 60});
    int moved = 0;
    // A single step is too short for a clock of whole microseconds, so a round makes 8,000 of them
    // and the time is divided below. The body goes on from where the round before left it.
    const double us = median_us(200, [&] {
        // The index runs 0, 5, 2, 7, 4, 1, 6, 3 and begins again, so eight steps try eight
        // different ways and the body does not just walk to an edge.
        for (int i = 0; i < STEPS; ++i)
            moved += Movement::try_move(body, WAYS[static_cast<std::size_t>(i * 5 % 8)], grid, occupied).result == 0;
    });
    print(moved > 0 ? "a step, judged among 500 bodies" : "no step was possible", us / STEPS);
}

void measure_ways() {
    // Both are made before the clock starts; the list below holds pointers to them, so that no
    // grid is copied.
    const AreaGrid open(64, 64, 2), wild = wild_area(64, 2);
    for (const auto& [grid, what] :
         {std::pair{&open, "a field of ways over 64 x 64 x 2, open"}, {&wild, "the same, in a wood"}})
        print(what, median_us(2000, [&] { FlowFieldManager::compute(*grid, {33, 40}); }), "goal: 150");
}

// The three measurements feed each other and must keep their order: the first leaves the text that
// the second reads, and the second leaves the rows that the third turns into records.
void measure_records() {
    constexpr int COUNT = 4000;
    std::vector<ComplexItem> bodies;
    for (int i = 0; i < COUNT; ++i) {
        const std::string id = "entity-" + std::to_string(i);
        // Rows of 64, so that no two share a cell: the last, 3999, stands at (31, 62).
        const Cell cell{i % 64, i / 64};
        // Of each four one is a player, one a thing and two are creatures: 1,000, 1,000 and 2,000.
        if (i % 4 == 0)
            bodies.push_back(ComplexItem::player(id, "account-" + std::to_string(i), cell, "seed", "Mira"));
        else
            bodies.push_back(i % 4 == 1 ? ComplexItem::thing(id, cell, "chest")
                                        : ComplexItem::creature(id, cell, "fire-hound"));
    }
    std::string text;
    // Emptied at the start of each round and not at its end, so after the last round the text
    // still holds all the records.
    print("4,000 records written as JSON", median_us(100, [&] {
              text.clear();
              JsonWriter json(text);
              json.begin_array();
              for (const ComplexItem& body : bodies) {
                  RowWriter row(json.begin_object());
                  body.write_dict(row);
                  json.end_object();
              }
              json.end_array();
          }));
    Value rows;
    print("the same text read as values", median_us(50, [&] { rows = Json::read(text).value(); }));
    // Clearing keeps the vector's room, so its growth is not measured, but the end of the records
    // from the round before is.
    print("the values read as records", median_us(50, [&] {
              bodies.clear();
              for (const Value& row : rows.items()) bodies.push_back(EntityFactory::from_dict(row));
          }));
}

void measure_ground() {
    // Turned into a list of numbers before the clock starts. What is timed is both decoding that
    // list and applying it to a grid of the same width and height.
    const AreaGrid wild = wild_area(256, 1);
    Value raw = Value::array();
    for (const std::uint8_t kw : wild.ground) raw.push(kw);
    AreaGrid grid(256, 256);
    print("the ground of 256 x 256 cells, read and applied",
          median_us(100, [&] { grid.apply_ground(AreaGrid::decode_ground(raw)); }));
}

}  // namespace

int main() {
    std::printf("%-58s %13s\n", "on one core", "median");
    measure_steps();
    measure_ways();
    measure_records();
    measure_ground();
}
