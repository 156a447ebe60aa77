// Pigeons between their roost and the sky, as the area's news move them.
#include <gmock/gmock.h>

#include <deque>

#include "client/bodies/entity_models.h"
#include "client/models/models.h"
#include "core/clock.h"
#include "rules/creatures/npc_rules.h"
#include "rules/creatures/roost_rules.h"
#include "rules/things/kinds.h"
#include "scene/scene.h"
#include "scene/skeleton.h"

namespace {

// Tests step the scene at 60 frames a second, and the hand-moved clock goes along with it.
constexpr double FRAME = 1.0 / 60;
constexpr Cell ROOST{20, 20};

class PigeonsTest : public testing::Test {
protected:
    PigeonsTest() { scene.root().add(Models::make("objects/pigeon_roost", {})).set_position({ROOST.x, 0, ROOST.y}); }

    EntityNode& pigeon(const Cell& cell, bool familiar = false) {
        EntityLook look;
        // The count keeps the ids apart when a test puts several pigeons into one scene.
        look.id = "pigeon-" + std::to_string(_count++);
        look.kind = "pigeon";
        look.familiar = familiar;
        EntityNode& node = scene.root().add(EntityModels::make(look));
        node.snap_to_cell(cell);
        return node;
    }
    void pass(double seconds) {
        // Counting from one frame on, with half a frame to spare at the end, keeps rounding in the
        // sum from dropping or adding a frame: pass(0.5) gives 30.
        for (double at = FRAME; at < seconds + FRAME / 2; at += FRAME) frame();
    }
    void frame() {
        // The clock goes first, so whatever reads it during the frame finds the new time. The cast
        // cuts a frame to 16666 whole microseconds.
        clock.advance_us(static_cast<std::int64_t>(FRAME * 1e6));
        scene.frame(FRAME);
    }
    static const Skeleton& bird(const EntityNode& node) {
        const Skeleton* found = nullptr;
        // Takes the first Skeleton the walk meets, and ends the walk there by returning false. The
        // node must have one, since the result is dereferenced.
        node.walk([&](const Node& below) {
            if (!found) found = dynamic_cast<const Skeleton*>(&below);
            return !found;
        });
        return *found;
    }
    static glm::vec3 place(const EntityNode& node) { return bird(node).world_position(); }
    static bool sits(const EntityNode& node) { return bird(node).clips.current() == "Sit"; }
    static bool has_shadow(const EntityNode& node) { return node.child<Node3D>("shadow")->visible(); }

    Clock::ByHand clock;
    Scene scene;

private:
    int _count = 0;
};

// What the area would tell of a pigeon: it rests beside its roost, and flies a circuit cell by cell.
class Trips {
public:
    Trips(const AreaGrid& grid, const Cell& seat, std::uint64_t seed)
        : _grid(grid), _seat(seat), _at(seat), _chance(seed) {}

    // Takes all steps that have come due since the last call. Steps are not undone, so the times
    // passed in must not go backwards.
    const Cell& at(double seconds) {
        while (seconds >= _next) _next += _step();
        return _at;
    }
    int home = 0;  // so many times

private:
    double _step() {
        // Plans a trip and returns the rest before its first step. The very first call comes
        // through here too, so home is 1 before the pigeon has flown at all.
        if (_route.empty() && _at == _seat) {
            _route = RoostRules::roost_trip(_grid, _at, ROOST, _hops, static_cast<int>(_chance.whole(3, 12)), _chance);
            // With the seat as its last stop, a route that runs out leaves the pigeon on its seat,
            // and the step after that plans the next trip.
            _route.push_back(_seat);
            ++home;
            return _chance.real(4, 9);
        }
        while (!_route.empty() && _route.front() == _at) _route.erase(_route.begin());
        if (_route.empty()) return 0.05;
        const Way way = NpcRules::heading(_at, _route.front());
        _at = _at + step_of(way);
        // A diagonal is about 1.4 times as long as a straight step, so the pace stays nearly even.
        return step_of(way).diagonal() ? 0.35 : 0.25;
    }

    // Only a reference is kept: the grid has to outlive the trips.
    const AreaGrid& _grid;
    const Cell _seat;
    Cell _at;
    Random _chance;
    const RoamRules::Ways _hops = RoamRules::Ways::read(Kinds::row("pigeon").roams);
    RoostRules::Route _route;
    double _next = 0;
};

}  // namespace

TEST_F(PigeonsTest, NeverStandStillInTheAir) {
    const AreaGrid grid = AreaGrid::build_for_area(40, 40);
    const struct {
        const char* news;
        double late, later, sometimes;  // seconds: all of them, some of them by chance, and one in twenty
    } cases[] = {{"on time", 0, 0, 0}, {"a little late", 0.08, 0, 0}, {"late, and now and then very", 0.06, 0.35, 0.6}};
    for (const auto& c : cases) {
        struct Bird {
            EntityNode& node;
            Trips trips;
            std::deque<std::pair<double, Cell>> news;  // on their way, each with when it comes
            glm::vec3 was_at{0};
            int still = 0;
        };
        std::deque<Bird> birds;
        for (const Cell& beside : {Cell{19, 20}, Cell{21, 20}, Cell{20, 19}, Cell{20, 21}})
            birds.push_back({pigeon(beside), Trips(grid, beside, birds.size() + 5), {}});
        Random chance(3);
        int in_air = 0, longest = 0;
        for (int i = 0; i < 180 * 60; ++i) {
            const double now = i * FRAME;
            // Drawn once a frame, so all four birds share it. In the last case it can reach 0.06 +
            // 0.35 + 0.6 = 1.01 seconds.
            const double delay = c.late + chance.real(0, c.later) + (chance.chance(0.05) ? c.sometimes : 0);
            for (Bird& bird : birds) {
                // Ten looks a second, while a step between cells takes at least 0.25 seconds, so
                // no cell of a trip goes untold.
                if (i % 6 == 0) {
                    // News must not overtake older news. If the last is due at 1.9, one sent at
                    // 1.1 with a delay of 0.1 waits until 1.9 as well.
                    const double before = bird.news.empty() ? 0 : bird.news.back().first;
                    bird.news.emplace_back(std::max(now + delay, before), bird.trips.at(now));
                }
                for (; !bird.news.empty() && bird.news.front().first <= now; bird.news.pop_front())
                    bird.node.set_target_cell(bird.news.front().second);
            }
            frame();
            for (Bird& bird : birds) {
                const glm::vec3 at = place(bird.node);
                const bool flies = !sits(bird.node);
                in_air += flies;
                // Counts frames in a row in which a bird that does not sit has moved less than
                // 0.001. Sitting or moving sets it back to 0.
                bird.still = flies && glm::distance(at, bird.was_at) < 0.001f ? bird.still + 1 : 0;
                bird.was_at = at;
                longest = std::max(longest, bird.still);
            }
        }
        int trips = 0;
        for (Bird& bird : birds) {
            // The first rest is no return from a trip, so it is taken off.
            trips += bird.trips.home - 1;
            bird.node.free_now();
        }
        EXPECT_GE(trips, 8) << c.news;
        // Out of 4 * 10800 = 43200 looks at a bird. Without this and the count of trips, birds
        // that never left the roost would pass.
        EXPECT_GT(in_air, 5000) << c.news;
        EXPECT_LE(longest, 2) << c.news << ": so many frames";
    }
}

TEST_F(PigeonsTest, ComeDownWhereTheyCanSit) {
    EntityNode& at_home = pigeon(ROOST + Step{1, 0});
    EntityNode& afar = pigeon(ROOST + Step{-8, 0});
    frame();
    EXPECT_TRUE(sits(at_home));
    EXPECT_NEAR(place(at_home).y, 2.508f, 0.001f) << "on the ledge, from the first frame on";
    EXPECT_LT(glm::distance(place(at_home), {ROOST.x + 0.76f, 2.508f, ROOST.y}), 0.2f) << "on its side";
    EXPECT_FALSE(has_shadow(at_home));
    EXPECT_FALSE(sits(afar));
    EXPECT_NEAR(place(afar).y, 2.95f, 0.05f);

    pass(3);
    EXPECT_TRUE(sits(afar));
    EXPECT_NEAR(place(afar).y, 0, 0.001f);
    EXPECT_TRUE(has_shadow(afar));

    at_home.set_target_cell(ROOST + Step{5, 0});
    pass(0.5);
    EXPECT_FALSE(sits(at_home));
    EXPECT_TRUE(has_shadow(at_home));
}

TEST_F(PigeonsTest, StayAboutTheHeadOfWhoeverMadeThem) {
    EntityNode& pet = pigeon(ROOST + Step{1, 0}, true);
    // Beside the roost another pigeon would sit from the first frame on; a familiar one still
    // hovers after two seconds.
    pass(2);
    EXPECT_FALSE(sits(pet));
    EXPECT_FLOAT_EQ(place(pet).y, 1.2f);
    EXPECT_FLOAT_EQ(pet.body_top(), 1.2f + 0.55f);

    // As wings of a player they flutter along, sit, and fly with him.
    pet.offers<Flies>()->set_on_wing(false);
    pass(1);
    EXPECT_TRUE(sits(pet));
    EXPECT_EQ(place(pet).y, 0);
    pet.set_target_cell(ROOST + Step{4, 0});
    pass(0.3);
    EXPECT_FALSE(sits(pet));
    EXPECT_FLOAT_EQ(place(pet).y, 0.12f);
    pet.offers<Flies>()->set_on_wing(true);
    pass(2);
    EXPECT_FALSE(sits(pet));
    EXPECT_FLOAT_EQ(place(pet).y, 0.3f);
}
