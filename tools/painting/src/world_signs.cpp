// The signs of spells that make something, change the ground, or change who casts them.
#include "figures.h"
#include "painting/emblems.h"
#include "painting/signs.h"

using namespace Shape2D;

namespace WorldSigns {
namespace {

// Group colours, used only as the second field of the rows in add, so signs of one kind share a
// colour: the five ground signs all take EARTH, and transform and yourself both take TRANSFORM.
// Changing one here recolours its whole group, while the colours inside the painters stay as they
// are.
const Colour TOWER = hex("f0b429"), LIFE = hex("7cc46a"), NATURE = hex("c2d65a"), BUILDER = hex("e0975a"),
             SOURCES = hex("e0623f"), SPAWN_POINTS = hex("5a9be0"), EARTH = hex("c9a06a"), DISGUISE = hex("c79bea"),
             TRANSFORM = hex("5ccfc0");
// Both tower signs pass this same stone to Figures::tower, so they stay alike in material.
const Colour STONE = hex("b4b0bc");

// --- Towers that show themselves ---

void lightning_tower(SignBrush& on) {
    // Later calls paint over earlier ones, here and in every painter below, so the glow has to
    // come first to stay behind the tower and the bolt.
    on.glow({0, 0.42f}, 0.6f, hex("fff0a0").with_alpha(0.7f));
    // The tower is shrunk and set below the middle to leave the upper part of the sign to the
    // bolt.
    on.placed({0, -0.16f}, 0.78f, 0, [&] { Figures::tower(on, STONE); });
    on.placed({0.02f, 0.46f}, 0.42f, 0, [&] { on.figure(Emblems::bolt(), hex("ffd22e"), 0.06f); });
}

void blocking_tower(SignBrush& on) {
    on.placed({0, 0.08f}, 0.94f, 0, [&] { Figures::tower(on, STONE, true); });
}

// --- Creatures ---

void mud_monster(SignBrush& on) {
    const Colour mud = hex("9a7348");
    // The trunk and both arms are joined into one shape before figure is called once. Painted one
    // by one, each part would get its own edge, and lines would cross the body where they meet.
    Shape body = both(oval({0, 0.08f}, {0.5f, 0.52f}),
                      polygon({{-0.5f, 0.05f}, {0.5f, 0.05f}, {0.6f, -0.5f}, {-0.6f, -0.5f}}, 0.08f));
    for (const float side : {-1.0f, 1.0f}) body = both(body, oval({side * 0.56f, -0.14f}, {0.17f, 0.26f}, side * 0.4f));
    on.figure(body, mud, 0.07f);
    on.part(oval({-0.2f, 0.5f}, {0.16f, 0.08f}, 0.4f), hex("c09a68"));
    for (const glm::vec2 at : {glm::vec2(0.34f, 0.34f), glm::vec2(-0.4f, -0.34f), glm::vec2(0.42f, -0.4f)})
        on.flat(oval(at, {0.07f, 0.055f}), hex("6b4a2c"));
    on.eye({-0.2f, 0.16f}, 0.17f, {0.25f, -0.1f});
    on.eye({0.22f, 0.14f}, 0.14f, {-0.25f, -0.1f});
    // A shape is a function of a point that is negative inside. The second shape is negative where
    // y is below -0.14, so the overlap keeps only the lower part of the oval: a mouth with a flat
    // top at -0.14 and its lowest point at -0.36.
    on.flat(overlap(oval({0, -0.16f}, {0.28f, 0.2f}), [](const glm::vec2& at) { return at.y + 0.14f; }),
            SignBrush::INK);
    // The tooth starts at -0.15, just under the flat edge of the mouth, so it seems to hang from
    // it.
    on.flat(polygon({{-0.14f, -0.15f}, {-0.02f, -0.15f}, {-0.08f, -0.25f}}), SignBrush::WHITE);
}

void fire_hound(SignBrush& on) {
    on.glow({0, 0.1f}, 0.85f, hex("ffb04a").with_alpha(0.55f));
    Shape mane = oval({0, -0.04f}, {0.56f, 0.52f});
    const glm::vec2 tongues[] = {{-0.62f, 0.3f}, {-0.42f, 0.64f},  {0, 0.78f},     {0.42f, 0.64f},
                                 {0.62f, 0.3f},  {-0.68f, -0.14f}, {0.68f, -0.14f}};
    // Each tongue starts at 0.45 of the way to its tip, inside the mane's oval, and narrows from
    // 0.36 to 0.03. The top one runs from y 0.351 to 0.78 while the oval ends at 0.48, so the wide
    // root is hidden and only the point stands out.
    for (const glm::vec2& to : tongues) mane = both(mane, stroke(to * 0.45f, to * 0.75f, to, 0.36f, 0.03f));
    on.figure(mane, hex("ff7a1e"), 0.065f);
    const Colour fur = hex("8f2a22");
    // The ears go on before the head, which then covers their inner lower corners. Mirroring by
    // side also reverses the order of the corners, so this relies on polygon taking them either
    // way round.
    for (const float side : {-1.0f, 1.0f})
        on.figure(polygon({{side * 0.14f, 0.28f}, {side * 0.42f, 0.1f}, {side * 0.44f, 0.58f}}, 0.02f), fur, 0.05f);
    on.figure(both(oval({0, 0.08f}, {0.4f, 0.33f}), oval({0, -0.28f}, {0.23f, 0.26f})), fur, 0.055f);
    on.part(oval({0, -0.32f}, {0.17f, 0.18f}), hex("d8764a"));
    on.flat(oval({0, -0.2f}, {0.11f, 0.08f}), SignBrush::INK);
    on.flat(stroke({-0.1f, -0.4f}, {0, -0.47f}, {0.1f, -0.4f}, 0.04f, 0.04f), SignBrush::INK);
    for (const float side : {-1.0f, 1.0f}) on.eye({side * 0.19f, 0.1f}, 0.095f, {-side * 0.3f, -0.1f}, hex("ffe25a"));
}

void narwhal(SignBrush& on) {
    on.placed({0.04f, 0.04f}, 0.84f, 0, [&] { Figures::narwhal(on); });
    for (const float down : {-0.56f, -0.72f})
        for (int i = -3; i < 3; ++i) {
            // Each wave is 0.3 wide and ends where the next begins, so the upper row runs from
            // -0.9 to 0.9. The lower row is moved by half a wave, from -0.75 to 1.05, which puts
            // its crests under the joins above. The test against -0.6 only tells the two rows
            // apart.
            const float x = static_cast<float>(i) * 0.3f + (down < -0.6f ? 0.15f : 0);
            on.flat(stroke({x, down}, {x + 0.15f, down + 0.12f}, {x + 0.3f, down}, 0.06f, 0.06f),
                    hex("bfe8ff").with_alpha(0.85f));
        }
}

// --- What grows and lies about ---

void rocks(SignBrush& on) {
    // Corners are given as fractions of size around at, so one outline serves for stones of any
    // proportion. For the first stone, the top corner is 0.08 + 0.8 * 0.58 = 0.544 high and the
    // base lies at 0.08 - 0.6 * 0.58 = -0.268.
    const auto stone = [&](const glm::vec2& at, const glm::vec2& size, const char* colour) {
        on.figure(polygon({at + size * glm::vec2(-0.9f, -0.6f), at + size * glm::vec2(-0.7f, 0.35f),
                           at + size * glm::vec2(-0.1f, 0.8f), at + size * glm::vec2(0.65f, 0.5f),
                           at + size * glm::vec2(0.95f, -0.6f)},
                          0.06f),
                  hex(colour), 0.065f);
        on.flat(polygon({at + size * glm::vec2(-0.55f, 0.3f), at + size * glm::vec2(-0.08f, 0.66f),
                         at + size * glm::vec2(0.1f, 0.3f)}),
                SignBrush::WHITE.with_alpha(0.4f));
    };
    // The big stone comes first, since the two smaller ones stand lower and must overlap it in
    // front.
    stone({0.1f, 0.08f}, {0.5f, 0.58f}, "a8a4ae");
    stone({-0.38f, -0.28f}, {0.34f, 0.32f}, "c0b8a8");
    stone({0.42f, -0.34f}, {0.3f, 0.24f}, "8f8c98");
    // The blades start at -0.54, below the base of all three stones, and are painted last so that
    // they grow up in front of them.
    for (const float x : {-0.62f, -0.04f, 0.14f, 0.7f})
        on.flat(stroke({x, -0.54f}, {x + 0.02f, -0.42f}, {x + 0.07f, -0.34f}, 0.06f, 0.02f), hex("b4e67c"));
}

void bushes(SignBrush& on) {
    on.placed({0, -0.04f}, 0.86f, 0, [&] { Figures::bush(on); });
    for (const glm::vec2 at :
         {glm::vec2(-0.3f, 0.04f), glm::vec2(0.08f, 0.2f), glm::vec2(0.32f, -0.12f), glm::vec2(-0.04f, -0.24f)})
        on.figure(oval(at, {0.085f, 0.085f}), hex("f0506a"), 0.035f);
}

// --- Grounds on which the thing itself is laid ---

void rays(SignBrush& on, int count, const Colour& colour) {
    // The angle is measured from straight up, so one ray always points to the top. A point is
    // inside where the cosine is above 0.25, which makes each ray a little narrower than the gap
    // beside it. Distance from the middle plays no part: the rays widen outwards without end, and
    // only the painted area stops them.
    on.flat(
        [count](const glm::vec2& at) { return 0.25f - std::cos(std::atan2(at.x, at.y) * static_cast<float>(count)); },
        colour);
}

void found(SignBrush& on) {
    rays(on, 10, hex("ffe9b0").with_alpha(0.22f));
    on.glow({0, 0.15f}, 0.75f, hex("fff3cc").with_alpha(0.75f));
    on.figure(polygon({{-0.52f, -0.52f}, {0.52f, -0.52f}, {0.44f, -0.9f}, {-0.44f, -0.9f}}, 0.02f), hex("a8683a"),
              0.05f);
    // The rim reaches from -0.42 down to -0.56 and is wider than the box, whose top edge is at
    // -0.52, so it must be painted second to cover that edge.
    on.figure(polygon({{-0.64f, -0.42f}, {0.64f, -0.42f}, {0.6f, -0.56f}, {-0.6f, -0.56f}}, 0.03f), hex("d8975a"),
              0.05f);
}

void sources(SignBrush& on) {
    on.glow({0, 0}, 0.86f, hex("fff0c0").with_alpha(0.7f));
    for (int i = 0; i < 8; ++i) {
        // The half step turns the ring by 22.5 degrees, so the sparkles stand at 22.5, 67.5 and so
        // on, and none falls straight above, below or beside the middle.
        const float angle = (static_cast<float>(i) + 0.5f) * PI / 4;
        on.sparkle(glm::vec2(std::cos(angle), std::sin(angle)) * 0.72f, i % 2 ? 0.09f : 0.14f, hex("ffe58a"));
    }
}

void spawn_points(SignBrush& on) {
    on.flat(coil({0, 0}, 0.86f, 2.6f, 0.12f), SignBrush::WHITE.with_alpha(0.28f));
    on.glow({0, 0}, 0.75f, hex("e0f4ff").with_alpha(0.75f));
}

void disguise(SignBrush& on) {
    on.glow({0, 0.1f}, 0.85f, hex("f0d8ff").with_alpha(0.5f));
    on.sparkle({-0.62f, 0.48f}, 0.1f);
    on.sparkle({0.62f, 0.5f}, 0.13f);
}

void transform(SignBrush& on) {
    on.glow({0, 0}, 0.7f, hex("f4ffe8").with_alpha(0.75f));
    // The same arrow is painted twice, the second time turned by half a circle about the middle,
    // so the two chase each other round. A change to the one shape keeps the pair matched.
    for (const float turn : {0.0f, PI})
        on.placed({0, 0}, 1, turn, [&] {
            // Shaft and head are joined first because the colour is partly see-through: two
            // separate layers would show a denser patch where they overlap.
            on.flat(both(stroke({0.68f, -0.2f}, {0.76f, 0.56f}, {0.04f, 0.7f}, 0.04f, 0.13f),
                         polygon({{0.1f, 0.86f}, {-0.16f, 0.7f}, {0.1f, 0.52f}})),
                    hex("e8fff4").with_alpha(0.8f));
        });
}

// --- One's own self ---

void yourself(SignBrush& on) {
    const Colour skin = hex("f2c49a"), hair = hex("8a4a2c"), hat = hex("7a4fb8");
    // The whole head is drawn in its own coordinates and lowered by 0.1 as one piece, so the parts
    // below keep their places relative to each other.
    on.placed({0, -0.1f}, 1, 0, [&] {
        on.figure(both(oval({0, -0.12f}, {0.46f, 0.46f}),
                       polygon({{-0.44f, -0.1f}, {0.44f, -0.1f}, {0.38f, -0.52f}, {-0.38f, -0.52f}}, 0.05f)),
                  hair);
        // The face lies over the back hair, which is wider and so remains visible around it.
        on.figure(oval({0, -0.16f}, {0.35f, 0.36f}), skin, 0.04f);
        on.flat(overlap(oval({0, -0.12f}, {0.37f, 0.38f}),
                        [](const glm::vec2& at) { return 0.07f - at.y + 0.25f * std::abs(at.x); }),
                hair);
        on.figure(stroke({0, 0.16f}, {0.06f, 0.5f}, {0.34f, 0.76f}, 0.56f, 0.06f), hat);
        on.figure(oval({0, 0.14f}, {0.62f, 0.12f}, 0.04f), hat);
        on.flat(stroke({-0.26f, 0.22f}, {0, 0.15f}, {0.28f, 0.24f}, 0.08f, 0.08f), hex("ffd24a"));
        on.placed({0.06f, 0.42f}, 0.12f, 0.2f, [&] { on.flat(Emblems::star(5, 0.42f), hex("ffe58a")); });
        for (const float side : {-1.0f, 1.0f}) {
            on.flat(oval({side * 0.13f, -0.16f}, {0.055f, 0.08f}), SignBrush::INK);
            // The shift of -0.015 is not multiplied by side, so both glints sit to the left in
            // their eyes, as from a single light.
            on.flat(oval({side * 0.13f - 0.015f, -0.13f}, {0.02f, 0.025f}), SignBrush::WHITE);
            on.flat(oval({side * 0.22f, -0.28f}, {0.06f, 0.04f}), hex("ff8a8a").with_alpha(0.7f));
        }
        on.flat(stroke({-0.08f, -0.32f}, {0, -0.4f}, {0.08f, -0.32f}, 0.04f, 0.04f), SignBrush::INK);
    });
}

// --- The ground itself, as a piece of it ---

Shape slab(float top) { return polygon({{-0.66f, top}, {0, top + 0.32f}, {0.66f, top}, {0, top - 0.32f}}, 0.02f); }

void block(SignBrush& on, float top, float foot, const Colour& ground) {
    on.figure(polygon({{-0.66f, top}, {0, top + 0.32f}, {0.66f, top}, {0.66f, foot}, {0, foot - 0.32f}, {-0.66f, foot}},
                      0.02f),
              hex("a8713e"), 0.065f);
    // Only the right-hand side is darkened, which makes the two visible sides read as separate
    // faces.
    on.flat(polygon({{0, top - 0.32f}, {0.66f, top}, {0.66f, foot}, {0, foot - 0.32f}}),
            hex("5a3820").with_alpha(0.5f));
    // The top is laid on last in the ground's colour and covers the earth there; the diamond comes
    // from slab with the same top, so its corners meet those of the outline.
    on.part(slab(top), ground);
}

void grass(SignBrush& on) {
    block(on, 0.1f, -0.26f, hex("7ccf52"));
    const glm::vec2 tufts[] = {{-0.32f, 0.1f}, {0.02f, 0.2f}, {0.3f, 0.08f}, {0, -0.06f}};
    for (const glm::vec2& at : tufts)
        for (const float lean : {-0.1f, 0.0f, 0.1f})
            on.flat(stroke(at, at + glm::vec2(lean * 0.4f, 0.14f), at + glm::vec2(lean * 1.4f, 0.27f), 0.075f, 0.02f),
                    hex("2f7a34"));
    // The flower sits over the upright blade of the tuft at x 0.3, whose tip at 0.35 it hides, so
    // that blade serves as its stalk.
    on.figure(oval({0.3f, 0.38f}, {0.075f, 0.075f}), hex("fff0f4"), 0.03f);
    on.flat(oval({0.3f, 0.38f}, {0.035f, 0.035f}), hex("ffc928"));
}

void water(SignBrush& on) {
    block(on, 0.1f, -0.26f, hex("4db4f5"));
    for (const glm::vec2 at :
         {glm::vec2(-0.34f, 0.1f), glm::vec2(-0.02f, 0.2f), glm::vec2(0.02f, -0.04f), glm::vec2(0.3f, 0.08f)})
        on.flat(stroke(at - glm::vec2(0.12f, 0), at + glm::vec2(0, 0.09f), at + glm::vec2(0.12f, 0), 0.05f, 0.05f),
                SignBrush::WHITE.with_alpha(0.9f));
    on.placed({0.02f, 0.56f}, 0.2f, 0, [&] { on.figure(Emblems::drop(), hex("8fd8ff"), 0.05f); });
}

void lava(SignBrush& on) {
    on.glow({0, 0.2f}, 0.8f, hex("ffa03a").with_alpha(0.75f));
    block(on, 0.1f, -0.26f, hex("ff7a1e"));
    for (const glm::vec2 at : {glm::vec2(-0.3f, 0.12f), glm::vec2(0.16f, 0.2f), glm::vec2(0.08f, -0.06f)})
        on.flat(oval(at, {0.15f, 0.07f}), hex("ffe25a"));
    on.placed({0, 0.42f}, 0.3f, 0, [&] {
        on.figure(Emblems::flame(), hex("ff9a2e"), 0.05f);
        // This is placed within the flame's own coordinates, so the pale core is 0.45 of the
        // flame's scale and follows it when the flame is moved or resized.
        on.placed({0, -0.28f}, 0.45f, 0, [&] { on.flat(Emblems::drop(), hex("ffe58a")); });
    });
}

void arrow(SignBrush& on, const glm::vec2& at, float way) {
    // Only the sign of way counts: a negative value turns the arrow over, while zero or more
    // leaves it pointing up.
    on.placed(at, 0.36f, way < 0 ? PI : 0, [&] {
        on.figure(polygon({{0, 0.9f},
                           {0.78f, 0.06f},
                           {0.3f, 0.06f},
                           {0.3f, -0.8f},
                           {-0.3f, -0.8f},
                           {-0.3f, 0.06f},
                           {-0.78f, 0.06f}},
                          0.04f),
                  hex("ffd24a"), 0.06f);
    });
}

void raise_ground(SignBrush& on) {
    // The block is lower and thinner here than in the plain ground signs, to make room above it
    // for the arrow.
    block(on, -0.06f, -0.36f, hex("7ccf52"));
    arrow(on, {0, 0.38f}, 1);
}

void lower_ground(SignBrush& on) {
    block(on, -0.06f, -0.36f, hex("7ccf52"));
    // A smaller dark diamond around the middle of the slab makes the hole. The arrow comes after
    // it, its tip at 0.3 - 0.9 * 0.36 = -0.024, and so points into the hole.
    on.flat(polygon({{-0.4f, -0.06f}, {0, 0.14f}, {0.4f, -0.06f}, {0, -0.26f}}), hex("4a2f1a"));
    arrow(on, {0, 0.3f}, -1);
}

void add(std::vector<SignPainting>& all) {
    // Each row ties a sign's name to its group colour and its painter. The painters are hidden in
    // the unnamed namespace, so a new one is not used until it has a row here. The table is local
    // and gone once add returns, so nothing may keep a pointer to its rows.
    const SpellPainting signs[] = {
        {"lightning-tower", TOWER, "3f3f7a", lightning_tower},
        {"blocking-tower", TOWER, "6f9fc8", blocking_tower},
        {"mud-monster", LIFE, "5a8a5a", mud_monster},
        {"fire-hound", LIFE, "4a2a4a", fire_hound},
        {"narwhal", LIFE, "2f7fb0", narwhal},
        {"rocks", NATURE, "5a8f6a", rocks},
        {"bushes", NATURE, "8fc0d8", bushes},
        {"found", BUILDER, "7a5a8a", found},
        {"sources", SOURCES, "4a7a6a", sources},
        {"spawn-points", SPAWN_POINTS, "4a6a9a", spawn_points},
        {"grass", EARTH, "7fb8e0", grass},
        {"water", EARTH, "e8c890", water},
        {"lava", EARTH, "5a2a3a", lava},
        {"raise-ground", EARTH, "6fa8d8", raise_ground},
        {"lower-ground", EARTH, "8a7ab0", lower_ground},
        {"disguise", DISGUISE, "6a4a8a", disguise},
        {"transform", TRANSFORM, "3a7a8a", transform},
        {"yourself", TRANSFORM, "4a9a9a", yourself},
    };
    add_spells(all, signs);
}

}  // namespace
}  // namespace WorldSigns

void add_world_signs(std::vector<SignPainting>& all) { WorldSigns::add(all); }
