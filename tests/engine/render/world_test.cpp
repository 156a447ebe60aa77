// Pictures of the 3D world, judged by their pixels.
#include "engine/render/studio.h"
#include "scene/mesh_builder.h"
#include "scene/model.h"
#include "scene/particles.h"
#include "scene/skeleton.h"

namespace {

// The alpha given here replaces whatever the colour string held. Left at 1, even a card with ALPHA
// blending covers fully, which the exact colours expected below rely on.
std::shared_ptr<PlainMaterial> unlit(const char* colour, Blending blending = Blending::SOLID, float alpha = 1) {
    return PlainMaterial::unlit(hex(colour).with_alpha(alpha), blending);
}

std::shared_ptr<Mesh> card(float size = 1) { return Shapes::quad({size, size}); }

void expect_near(const Colour& a, const Colour& b, float within = 0.012f) {
    EXPECT_NEAR(a.r, b.r, within);
    EXPECT_NEAR(a.g, b.g, within);
    EXPECT_NEAR(a.b, b.b, within);
}

}  // namespace

TEST(World, DrawsFrontsOnly) {
    Studio studio;
    const auto red = unlit("ff0000");
    Surface clockwise;  // seen from the camera
    clockwise.positions = {{-1, 0, 0}, {-1, 1, 0}, {0, 0, 0}};
    Surface counter = clockwise;
    turn_over(counter);
    studio.put(Mesh::make(clockwise), red);
    studio.put(Mesh::make(counter), red, {1.5f, 0, 0});
    MeshNode& mirrored = studio.put(Mesh::make(clockwise), red, {0, -1.5f, 0});
    // A negative scale along one axis reverses the winding on screen. The shape stays visible only
    // if the renderer takes the mirroring into account when it culls.
    mirrored.set_scale({-1, 1, 1});
    studio.shoot();
    EXPECT_EQ(studio.at(-0.8f, 0.2f), "ff0000");
    EXPECT_EQ(studio.at(0.7f, 0.2f), "000000");
    EXPECT_EQ(studio.at(0.8f, -1.3f), "ff0000");
}

TEST(World, ShapesTurnTheirFrontsOutside) {
    Studio studio;
    const auto material = unlit("336699");
    for (const auto& mesh : {Shapes::box({2, 2, 2}), Shapes::sphere(1, 2), Shapes::cylinder(1, 1, 2),
                             Shapes::pyramid({2, 2, 2}), Shapes::sphere(1, 2, 4, 1), Shapes::torus(0, 2)}) {
        MeshNode& shape = studio.put(mesh, material);
        // Unturned, then tipped almost a quarter each way about x to show top and bottom, then
        // almost half about y to show the back.
        for (const glm::vec3 turn :
             {glm::vec3(0), glm::vec3(1.5f, 0, 0), glm::vec3(-1.5f, 0, 0), glm::vec3(0, 3.1f, 0)}) {
            shape.set_turn(turn);
            // From within, only backs are seen.
            studio.camera.set_position({0, 0, 10});
            studio.shoot();
            EXPECT_EQ(studio.at(0.2f, 0.1f), "336699");
            // Just off the centre rather than on it: the torus, with an inner radius of 0, closes
            // to a point there, so the centre itself is not inside it.
            studio.camera.set_position({0, 0, 0.11f});
            studio.shoot();
            EXPECT_EQ(studio.at(0.2f, 0.1f), "000000");
        }
        shape.free_now();
    }
}

TEST(World, KeepsColoursAsAuthored) {
    Studio studio;
    Surface patch = card(4)->surfaces()[0];
    // One colour for each of the card's four corners. The cases below all use this mesh, so those
    // that expect another colour also show that corner colours stay out unless the material asks
    // for them.
    patch.colours.assign(4, hex("804020"));
    const auto mesh = Mesh::make(patch);
    Picture grey(1, 1, hex("808080"));

    struct Case {
        const char* story;
        std::shared_ptr<PlainMaterial> material;
        Colour seen;
    };
    auto textured = unlit("ffffff");
    textured->texture = Texture::make(grey);
    auto coloured = unlit("ffffff");
    coloured->vertex_colours = true;
    auto glowing = unlit("000000");
    glowing->emission = hex("305070");
    auto in_light = PlainMaterial::lit(hex("c08040"));
    const Case cases[] = {
        {"unlit", unlit("c08040"), hex("c08040")},        {"textured", textured, hex("808080")},
        {"of its corners", coloured, hex("804020")},      {"glowing", glowing, hex("305070")},
        {"in full white light", in_light, hex("c08040")},
    };
    studio.view().surroundings.ambient_strength = 1;
    MeshNode& node = studio.put(mesh, nullptr);
    for (const Case& c : cases) {
        SCOPED_TRACE(c.story);
        node.set_material(c.material);
        studio.shoot();
        expect_near(studio.picture.colour(32, 32), c.seen);
    }
}

TEST(World, IsLitAndHazed) {
    Studio studio;
    DirectionalLight& sun = studio.scene.root().make<DirectionalLight>();
    // Unturned, the light shines along -z, straight onto the cards. Turned, it meets them at 30°
    // from their normals: 0.866 in linear light, which is about 0.939 once encoded as sRGB.
    sun.set_turn({-0.5235988f, 0, 0});  // down by 30°
    studio.put(card(1.5f), PlainMaterial::lit(), {-1, 0, 0});
    MeshNode& away = studio.put(card(1.5f), PlainMaterial::lit(), {1, 0, 0});
    away.set_turn({0, 3.14159265f, 0});
    // Turned by half, this card shows its back, which is drawn at all only because both faces are
    // asked for. Its normal then has to be reversed for the lighting, or it would be black.
    away.set_material([] {
        auto both = PlainMaterial::lit();
        both->faces = Faces::BOTH;
        return both;
    }());
    studio.shoot();
    const float half_light = studio.picture.colour(16, 32).r;
    EXPECT_NEAR(half_light, 0.94f, 0.02f);                            // the cosine of 30°, encoded
    EXPECT_NEAR(studio.picture.colour(48, 32).r, half_light, 0.01f);  // a back is lit like a front
    sun.set_turn({2.6f, 0, 0});
    studio.shoot();
    EXPECT_EQ(studio.at(-1, 0), "000000");

    studio.view().surroundings.haze = {hex("4080c0"), 1, 5, 9.9f};
    studio.shoot();
    expect_near(studio.picture.colour(16, 32), hex("4080c0"));
}

TEST(World, SortsWhatIsSeenThrough) {
    Studio studio;
    // Nested balls share a centre, so the tree's order decides; the priority comes before all.
    const auto half = [](const char* colour) { return unlit(colour, Blending::ALPHA, 0.5f); };
    // Red is put first and so drawn first: half red over black is 800000, and half blue over that
    // is 400080. The blue ball lies inside the red one, so it shows only if red writes no depth.
    studio.put(Shapes::sphere(1.5f, 3), half("ff0000"), {0.3f, 0, 0});
    studio.put(Shapes::sphere(1, 2), half("0000ff"), {0.3f, 0, 0});
    studio.shoot();
    EXPECT_EQ(studio.at(0.3f, 0), "400080");

    auto first = half("ff0000"), last = half("0000ff");
    first->priority = 1;
    // The tree hands out its children as const, hence the cast. The red ball is the one changed:
    // drawn last now, it gives half red over 000080, which is 800040.
    const_cast<Node&>(*studio.scene.root().children()[1]).offers<MeshNode>()->set_material(first);
    studio.shoot();
    EXPECT_EQ(studio.at(0.3f, 0), "800040");

    // Otherwise from far to near.
    studio.put(card(), half("00ff00"), {-1.5f, 1.5f, 2});
    // Put after the green card but farther from the camera, red must still come first: 800000,
    // then half green over it is 408000. In the order of the tree it would be 804000.
    studio.put(card(), half("ff0000"), {-1.5f, 1.5f, 1});
    studio.shoot();
    EXPECT_EQ(studio.at(-1.5f, 1.5f), "408000");
}

TEST(World, BlendsInEveryWay) {
    Studio studio;
    studio.put(card(4), unlit("404040"), {0, 0, -1});
    studio.put(card(), unlit("808080", Blending::ADD, 0.5f), {-1, 1, 0});
    studio.put(card(), unlit("808080", Blending::MULTIPLY), {1, 1, 0});
    MeshNode& faded = studio.put(card(), unlit("c0c0c0"), {-1, -1, 0});
    // The material is SOLID, yet a tint with alpha below 1 must make it blend: half of c0 and half
    // of 40 are 60 and 20, together 80.
    faded.tint.a = 0.5f;
    MeshNode& flashing = studio.put(card(), unlit("000000"), {1, -1, 0});
    flashing.flash = hex("ffffff");
    studio.shoot();
    EXPECT_EQ(studio.at(-1, 1), "808080");
    EXPECT_EQ(studio.at(1, 1), "202020");
    EXPECT_EQ(studio.at(-1, -1), "808080");
    EXPECT_EQ(studio.at(1, -1), "ffffff");
}

TEST(World, TestsDepthAndStencil) {
    Studio studio;
    studio.put(card(4), unlit("202020"), {0, 0, 0});
    auto over = unlit("ff0000", Blending::ALPHA);
    over->depth_test = DepthTest::OFF;
    // This card and the next two stand behind the large one at z = 0. With the usual test, as the
    // third has, they would stay hidden.
    studio.put(card(), over, {-1, 1, -2});
    auto behind = unlit("00ff00", Blending::ALPHA);
    behind->depth_test = DepthTest::FARTHER;
    studio.put(card(), behind, {1, 1, -2});
    studio.put(card(), unlit("0000ff", Blending::ALPHA), {0, 1, -2});

    // What writes no depth is covered by what stands behind it.
    auto thin = unlit("ffffff");
    thin->writes_depth = false;
    // Drawn before the next card, which stands behind it. Had it written its depth, that card
    // would fail the test and white would remain.
    thin->priority = -1;
    studio.put(card(0.5f), thin, {0, 0, 3});
    studio.put(card(0.5f), unlit("804000"), {0, 0, 2});

    // A window that marks, and a veil that spares what is marked.
    auto window = unlit("ffffff", Blending::ALPHA, 0);
    window->stencil = {Stencil::SET, 3};
    // The mark must be in the stencil before the veil looks for it, and -128 comes before -100.
    // With an alpha of 0 the window itself changes no colour.
    window->priority = -128;
    studio.put(card(), window, {-1, -1, 1});
    auto veil = unlit("000000", Blending::MULTIPLY);
    veil->stencil = {Stencil::NOT_WHERE, 3};
    veil->priority = -100;
    studio.put(Shapes::quad({4, 1}), veil, {0, -1, 2});
    studio.shoot();
    EXPECT_EQ(studio.at(-1, 1), "ff0000");
    EXPECT_EQ(studio.at(1, 1), "00ff00");
    EXPECT_EQ(studio.at(0, 1), "202020");
    EXPECT_EQ(studio.at(0, 0), "804000");
    EXPECT_EQ(studio.at(-1, -1), "202020");
    EXPECT_EQ(studio.at(1, -1), "000000");
}

// Whichever of its sides is drawn first.
TEST(World, FadesWithoutShowingItsFarSides) {
    Studio studio;
    const auto paint = unlit("ff0000");
    paint->faces = Faces::BOTH;
    MeshNode& box = studio.put(Shapes::box({2, 2, 2}), paint);
    box.tint.a = 0.5f;
    // Half a turn swaps the near and far sides while the triangles keep their order in the mesh. A
    // far side blended in as well would give c00000 and not 800000.
    for (const float turn : {0.0f, 3.14159265f}) {
        box.set_turn({0, turn, 0});
        studio.shoot();
        EXPECT_EQ(studio.at(0.2f, 0.1f), "800000") << turn;
    }
}

// Nothing of its inside is seen through it, and no dots, however few pixels there are.
TEST(World, LooksThroughAVeil) {
    Studio studio;
    const auto window = unlit("ff0000");
    // The second pass repeats the colour, but the density must count once for the whole: a quarter
    // of red and three quarters of green are 40 and bf. No blue may appear, though that card lies
    // between them.
    window->next_pass = unlit("ff0000", Blending::ALPHA);
    window->next_pass->stencil = {Stencil::SET};
    studio.put(card(4), unlit("00ff00"));
    studio.put(card(4), unlit("0000ff"), {0, 0, 1}).density = 0.25f;
    studio.put(card(4), window, {0, 0, 2}).density = 0.25f;
    const auto count = [&](const char* colour) {
        int found = 0;
        studio.shoot();
        for (int y = 0; y < Studio::SIZE; ++y)
            for (int x = 0; x < Studio::SIZE; ++x) found += Seen{studio.picture.colour(x, y)} == colour;
        return found;
    };
    constexpr int ALL = Studio::SIZE * Studio::SIZE, INNER = (Studio::SIZE - 2) * (Studio::SIZE - 2);
    for (const float sharpness : {1.0f, 0.7f}) {
        studio.view().sharpness = sharpness;
        EXPECT_GE(count("40bf00"), INNER) << sharpness;
    }

    const auto veil = unlit("000000", Blending::MULTIPLY);
    // The second pass of the thinned window asks to set this same default mark. Had it done so,
    // the veil would be kept out and the picture would not turn black.
    veil->stencil = {Stencil::NOT_WHERE};
    studio.put(card(4), veil, {0, 0, 3});
    EXPECT_EQ(count("000000"), ALL) << "it marks nothing";
}

TEST(World, ChoosesTheMaterial) {
    Studio studio;
    auto mesh = std::make_shared<Mesh>(card()->surfaces()[0]);
    const auto own = unlit("ff0000"), surface = unlit("00ff00"), whole = unlit("0000ff");
    mesh->set_material(0, own);
    MeshNode& node = studio.put(mesh, nullptr);
    const auto seen = [&] {
        studio.shoot();
        return studio.at(0, 0);
    };
    EXPECT_EQ(seen(), "ff0000");
    // The three materials are set from weakest to strongest: the mesh's own, the node's for one
    // surface, the node's for all of it. Each must win over those before it.
    node.set_surface_material(0, surface);
    EXPECT_EQ(seen(), "00ff00");
    node.set_material(whole);
    EXPECT_EQ(seen(), "0000ff");
    node.set_overlay(unlit("ffffff", Blending::ALPHA, 0.5f));
    EXPECT_EQ(seen(), "8080ff");
    // The next pass goes before the overlay: black covers the blue, then half white makes 808080.
    // The other way round the picture would be black.
    whole->next_pass = unlit("000000", Blending::ALPHA);
    EXPECT_EQ(seen(), "808080");
    node.set_overlay(nullptr);
    node.set_material(nullptr);
    EXPECT_EQ(node.surface_material(0), surface);
    node.layers = 1 << 19;
    EXPECT_EQ(seen(), "00ff00");
    studio.camera.layers = ~(1u << 19);
    EXPECT_EQ(seen(), "000000");
}

TEST(World, TurnsToTheCamera) {
    Studio studio;
    auto facing = unlit("ffffff");
    facing->facing = Facing::CAMERA;
    MeshNode& sign = studio.put(card(), facing);
    sign.set_turn({1, 2, 3});
    sign.set_scale({3, 1, 1});
    studio.camera.set_position({10, 10, 0});
    studio.camera.look_at({0, 0, 0});
    studio.shoot();
    EXPECT_EQ(studio.at(1.3f, 0.3f), "ffffff");
    EXPECT_EQ(studio.at(0, 0.7f), "000000");

    // About the vertical only: from above it looks as flat as the view is steep.
    facing->facing = Facing::CAMERA_UPRIGHT;
    studio.shoot();
    // The half height of 0.5 is seen as 0.5 * cos 45° = 0.35, so 0.2 lies on the sign and 0.42
    // above it.
    EXPECT_EQ(studio.at(1.3f, 0.2f), "ffffff");
    EXPECT_EQ(studio.at(1.3f, 0.42f), "000000");

    // As large as if it stood one unit away.
    facing->constant_size = true;
    sign.set_scale(0.5f);
    studio.camera.lens = Camera::Lens::PERSPECTIVE;
    studio.camera.fov = 1.57079633f;  // two units high at one unit
    // Two units make 64 pixels at one unit's distance, so a card of 0.5 is 16 pixels wide and ends
    // 8 from the middle: 7 is on it, 9 beside it. Both distances must give the same.
    for (const float away : {2.0f, 50.0f}) {
        studio.camera.set_position({0, 0, away});
        studio.camera.set_turn({0, 0, 0});
        studio.shoot();
        EXPECT_EQ(studio.picture.drawn().width, 64);
        EXPECT_EQ(studio.picture.colour(32 + 7, 32).r, 1);
        EXPECT_EQ(studio.picture.colour(32 + 9, 32).r, 0);
    }
}

TEST(World, DrawsManyAtOnce) {
    Studio studio;
    MeshSwarm& swarm = studio.scene.root().make<MeshSwarm>(card(), 300, unlit("ffffff"));
    // A scale of 0 hides an instance: it still goes out with the one call but covers no pixel.
    // Only those placed again without a scale appear.
    for (std::size_t i = 0; i < 300; ++i) swarm.place(i, glm::vec3(0), 0);
    swarm.place(1, {-1, 1, 0});
    swarm.place(299, {1, 1, 0});
    studio.shoot();
    EXPECT_EQ(studio.renderer->counts().draw_calls, 1);
    EXPECT_EQ(studio.at(-1, 1), "ffffff");
    EXPECT_EQ(studio.at(0, 0), "000000");
    swarm.set_colour(299, hex("ff8000"));
    swarm.place(0, {0, -1, 0});
    studio.shoot();
    EXPECT_EQ(studio.at(-1, 1), "ffffff");
    EXPECT_EQ(studio.at(1, 1), "ff8000");
    EXPECT_EQ(studio.at(0, -1), "ffffff");

    // What shares mesh and state goes out in one call, whatever its colours.
    swarm.free_now();
    const auto shared = card(0.5f);
    // Five materials that differ in nothing but colour, on cards that do not overlap: 0.5 wide and
    // 0.6 apart.
    for (int i = 0; i < 5; ++i) studio.put(shared, unlit(i % 2 ? "ff0000" : "0000ff"), {i * 0.6f - 1.2f, 0, 0});
    studio.shoot();
    EXPECT_EQ(studio.renderer->counts().draw_calls, 1);
    EXPECT_EQ(studio.at(-1.2f, 0), "0000ff");
    EXPECT_EQ(studio.at(-0.6f, 0), "ff0000");
}

TEST(World, DrawsParticles) {
    Studio studio;
    Picture half(2, 1, {1, 1, 1, 1});
    half.set_colour(1, 0, {0, 0, 0, 0});
    auto smoke = std::make_unique<Particles>(Texture::make(half, Texture::Sampling::NEAREST));
    smoke->count = 1;
    smoke->size = {2, 2};
    smoke->set_colours({{0, hex("ff8000")}});
    Node3D& body = studio.scene.root().make<Node3D>();
    body.set_position({1, 1, 0});
    // Turned almost edge-on, the emitter would show a thin line if its particles did not face the
    // camera.
    body.add(std::move(smoke)).set_turn({0, 1.5f, 0});
    studio.shoot();
    body.set_position({-9, 0, 0});  // what has left stays, and is seen where it is
    studio.shoot();
    EXPECT_EQ(studio.at(0.2f, 0.3f), "ff8000");
    EXPECT_EQ(studio.at(1.5f, 0.3f), "000000");
    EXPECT_EQ(studio.at(0.2f, -0.3f), "000000");
}

TEST(World, BendsSkins) {
    struct Pose final : BonePose {
        std::vector<glm::mat4> bones = {glm::mat4(1), placement({1, 1, 0}, glm::vec3(0), glm::vec3(1))};
        const std::vector<glm::mat4>& bone_matrices() const override { return bones; }
    } pose;
    Studio studio;
    for (const int each : {4, 8}) {
        Surface skin = card()->surfaces()[0];
        skin.bones_each = each;
        for (int i = 0; i < 4 * each; ++i) {
            // For each corner only the last slot has weight, and it names bone 1; the rest are
            // bone 0 with weight 0. With eight bones each, a renderer that read only the first
            // four would leave the card unbent.
            skin.bones.push_back(i % each == each - 1);
            skin.weights.push_back(i % each == each - 1);
        }
        const auto mesh = Mesh::make(skin);
        const auto white = unlit("ffffff");
        MeshNode& still = studio.put(mesh, white, {-1.4f, -1, 0});
        MeshNode& bent = studio.put(mesh, white);
        MeshNode& last = studio.put(mesh, white, {1.4f, -1, 0});
        // Only the address is given, so the pose is declared before the studio and outlives its
        // nodes.
        bent.pose = &pose;
        studio.shoot();
        EXPECT_EQ(studio.at(1, 1), "ffffff");
        EXPECT_EQ(studio.at(0, 0), "000000");
        EXPECT_EQ(studio.at(-1.4f, -1), "ffffff");  // no skeleton moves its twins
        EXPECT_EQ(studio.at(1.4f, -1), "ffffff");
        for (MeshNode* node : {&still, &bent, &last}) node->free_now();
    }
}

TEST(World, DrawsModelsWithBones) {
    Studio studio;
    studio.view().surroundings.ambient_strength = 1;
    Node3D& body = studio.scene.root().add(ModelShelf::make("models/apprentice.glb"));
    body.set_position({0, -1, 0});
    studio.shoot();
    EXPECT_EQ(studio.at(0, 0.2f), "5b4a8a");      // its robe
    EXPECT_EQ(studio.at(0, 0.59f), "e8b896");     // and its face, toward the camera
    EXPECT_EQ(studio.at(-0.3f, 0.2f), "5b4a8a");  // a sleeve
    body.set_yaw(3.14159265f);
    studio.shoot();
    EXPECT_EQ(studio.at(0, 0.68f), "6b3f24");  // its hair, from behind

    EXPECT_EQ(studio.at(0.35f, 0.1f), "5b4a8a");
    struct Lift final : BoneModifier {
        void change(Skeleton& skeleton, double) override {
            skeleton.set_turn(skeleton.bone("RightUpperArm"), glm::angleAxis(-1.2f, glm::vec3(0, 0, 1)));
        }
    };
    // Seen from behind, the right arm is on the right. Turning it by -1.2 about z takes the sleeve
    // away from (0.35, 0.1) and up to (0.45, 0.4).
    body.first<Skeleton>()->add_modifier(std::make_shared<Lift>());
    studio.shoot();
    EXPECT_EQ(studio.at(0.35f, 0.1f), "000000");
    EXPECT_EQ(studio.at(0.45f, 0.4f), "5b4a8a");
}

TEST(World, DrawsPlainerShapesFromAfar) {
    Studio studio;
    studio.camera.lens = Camera::Lens::PERSPECTIVE;
    const auto ball = Shapes::sphere(1, 2, 24, 12), plain = Shapes::sphere(1, 2, 8, 4),
               diamond = Shapes::sphere(1, 2, 4, 1);
    ball->plainer = {{0.5f, plain}, {2, diamond}};
    MeshNode& node = studio.put(ball, unlit("ffffff"));
    // A pixel of this small picture is some 0.022 wide a unit away, and three of them count.
    const struct {
        float far, size;
        const std::shared_ptr<Mesh>& drawn;
    } cases[] = {{4, 1, ball}, {10, 1, plain}, {40, 1, diamond}, {10, 4, ball}, {40, 4, plain}};
    // Three pixels times 0.022 times the distance, divided by the scale, is held against the
    // limits 0.5 and 2. At 10 that is 0.66, so plain is drawn; at 40 it is 2.64, so the diamond;
    // at 10 and four times the size it is 0.165, and the ball stays.
    for (const auto& c : cases) {
        node.set_scale(c.size);
        node.set_position({0, 0, 10 - c.far});
        studio.shoot();
        EXPECT_EQ(studio.renderer->counts().triangles, c.drawn->surfaces()[0].corner_count() / 3)
            << c.far << ' ' << c.size;
    }
}
