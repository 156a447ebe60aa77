// Particles: when they come and go, where they fly, and that they end.
#include "scene/particles.h"

#include <gmock/gmock.h>

#include "scene/linear.h"
#include "scene/shapes.h"

namespace {

// Ten particles of a plain box, made outside any scene so that a test can set the rest before
// adding them. What a test leaves alone keeps its default, such as the life of one second that the
// first and last tests count on.
std::unique_ptr<Particles> sparks() {
    auto made = std::make_unique<Particles>(Shapes::box(glm::vec3(1)), nullptr);
    made->count = 10;
    return made;
}

// A copy holds the rows of its matrix, so the position is spread over the last column, one part in
// the w of each row.
glm::vec3 place_of(const MeshCopy& copy) { return {copy.rows[0].w, copy.rows[1].w, copy.rows[2].w}; }

}  // namespace

TEST(Particles, ComeAndGoInTheirTime) {
    struct Case {
        const char* story;
        bool endless;
        float burst, head_start;
        std::vector<std::size_t> alive;  // after each quarter of a life
    };
    // Births are spread evenly over the part of a life that burst leaves. With burst 0, ten
    // particles start 0.1 apart: after a quarter 0, 0.1 and 0.2 have started, which makes 3. With
    // 0.5 they start 0.05 apart, which makes 6. Without endless each one dies a life after its own
    // birth, so "once" needs two lives to empty. A head start of 1 begins with a full life already
    // flown.
    const Case cases[] = {
        {"evenly and for ever", true, 0, 0, {3, 6, 8, 10, 10, 10, 10, 10}},
        {"from the middle of it", true, 0, 1, {10, 10, 10, 10}},
        {"once", false, 0, 0, {3, 6, 8, 9, 7, 4, 2, 0}},
        {"in the first half", false, 0.5f, 0, {6, 10, 10, 9, 4, 0, 0}},
        {"all at once", false, 1, 0, {10, 10, 10, 0, 0}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.story);
        Scene scene;
        auto made = sparks();
        made->endless = c.endless;
        made->burst = c.burst;
        made->head_start = c.head_start;
        int ends = 0;
        made->ended.connect([&] { ++ends; });
        const Particles& flying = scene.root().add(std::move(made));
        std::vector<std::size_t> alive;
        for (std::size_t i = 0; i < c.alive.size(); ++i) {
            // A little more than a quarter, so that births and deaths due exactly on the quarter
            // have surely happened.
            scene.frame(0.2501);
            alive.push_back(flying.copies_of_frame()->size());
        }
        EXPECT_EQ(alive, c.alive);
        // One signal if the last particle has died, none otherwise. "All at once" stays empty for
        // two frames and still signals once.
        EXPECT_EQ(ends, c.alive.back() == 0);
        EXPECT_EQ(flying.emitting(), c.endless);
    }
}

TEST(Particles, FlyAsTheyAreSent) {
    struct Case {
        const char* story;
        float damping;
        glm::vec3 gravity;
        bool with_node;
        glm::vec3 after_2s;
    };
    // All fly at speed 2 for 2 s, which is 4 along z. Damping 0.5 takes off 0.5 * 2 * 2 / 2 = 1
    // and leaves 3. Damping 2 stops them after one second at 1, and they must not turn back.
    // Gravity -1 adds -1 * 2 * 2 / 2 = -2.
    const Case cases[] = {
        {"straight on", 0, {0, 0, 0}, false, {5, 0, 4}},
        {"slower and slower", 0.5f, {0, 0, 0}, false, {5, 0, 3}},
        {"to a standstill", 2, {0, 0, 0}, false, {5, 0, 1}},
        {"falling", 0, {0, -1, 0}, false, {5, -2, 4}},
        {"along with the node", 0, {0, 0, 0}, true, {0, 0, 4}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.story);
        Scene scene;
        auto made = sparks();
        made->burst = 1;
        made->life = 4;
        // Only the way counts, not the length of 3: the speed comes from the range below.
        made->direction = {0, 0, 3};
        made->speed = {2, 2};
        made->damping = {c.damping, c.damping};
        made->gravity = c.gravity;
        made->with_node = c.with_node;
        made->size = {0.5f, 0.5f};
        made->set_growth({{0, 1}, {1, 3}});
        made->set_colours({{0, {1, 1, 1, 1}}, {1, {0, 0, 0, 0}}});
        Node3D& body = scene.root().make<Node3D>();
        body.set_position({5, 0, 0});
        const Particles& flying = body.add(std::move(made));
        // Sends them off while the body is still at x = 5. Moving it afterwards must leave them
        // there, unless they go with the node.
        scene.frame(0);
        body.set_position({0, 0, 0});
        for (int i = 0; i < 100; ++i) scene.frame(0.02);
        const MeshCopy& one = flying.copies_of_frame()->front();
        // Copies are placed relative to where the whole is drawn, so both are needed to get the
        // place in the world.
        EXPECT_LT(glm::distance(glm::vec3(flying.drawn_at() * glm::vec4(place_of(one), 1)), c.after_2s), 0.03f);
        EXPECT_NEAR(one.rows[0].x, 1, 0.01f);  // half way from 0.5 to 1.5
        EXPECT_NEAR(one.colour.a, 0.5f, 0.01f);
        // The colour is mixed first, half way to 0.5, and only then made linear. Alpha stays as it
        // is.
        EXPECT_NEAR(one.colour.r, to_linear(0.5f), 0.01f);
        // Flying particles do not widen the bounds of the node that carries them.
        EXPECT_TRUE(body.bounds().empty());
    }
}

TEST(Particles, LeaveFromTheirPlaceWithinTheirSpread) {
    Scene scene;
    auto made = sparks();
    made->count = 48;
    made->burst = 1;
    made->box = {0.5f, 0, 0.25f};
    made->spread = 0.5f;
    made->speed = {1, 2};
    made->with_node = true;
    Particles& flying = scene.root().add(std::move(made));
    // With with_node the copies stay relative to the node, so this 9 must not show up in any place
    // below.
    flying.set_position({9, 9, 9});
    scene.frame(0);
    std::vector<glm::vec3> from;
    Box start, reach;
    for (const MeshCopy& copy : *flying.copies_of_frame()) start.add(from.emplace_back(place_of(copy)));
    // The box is given as half sizes: up to 0.5 to either side along x, and 0.5 in all along z.
    EXPECT_LE(start.high.x, 0.5f);
    EXPECT_GT(start.size().x, 0.6f);
    EXPECT_LE(start.size().z, 0.5f);
    EXPECT_EQ(start.size().y, 0);
    scene.frame(0.5);
    for (std::size_t i = 0; i < from.size(); ++i) {
        // Copies keep their order from frame to frame, so the same index is the same particle.
        const glm::vec3 way = place_of((*flying.copies_of_frame())[i]) - from[i];
        // The cosine of the angle to straight up; a spread of 0.5 is the widest angle in radians.
        EXPECT_GE(way.y / glm::length(way), std::cos(0.5f) - 1e-4f);
        // The same length on all three axes, so the box serves as a smallest and largest value.
        // Speeds of 1 to 2 over 0.5 s give 0.5 to 1.
        reach.add(glm::vec3(glm::length(way)));
    }
    EXPECT_GE(reach.low.x, 0.5f - 1e-4f);
    EXPECT_LE(reach.high.x, 1 + 1e-4f);
    EXPECT_GT(reach.size().x, 0.3f);

    flying.stop();
    // With the 0.5 s before, this is more than one life, so those in flight have died and no new
    // ones came.
    scene.frame(0.6);
    EXPECT_TRUE(flying.copies_of_frame()->empty());
    flying.start();
    scene.frame(0.01);
    EXPECT_EQ(flying.copies_of_frame()->size(), 48u);
}
