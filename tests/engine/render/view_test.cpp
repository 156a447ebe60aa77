// Views off the screen, textures, flat drawings and shaders of our own.
#include "engine/render/studio.h"

#include "core/log.h"

TEST(View, DrawsAWorldOfItsOwn) {
    Studio studio;
    View& still = studio.scene.root().make<View>("still", 32, 16);
    still.surroundings.background = Surroundings::Background::CLEAR;
    still.set_drawing(View::Drawing::ONCE);
    Camera& camera = still.make<Camera>();
    camera.lens = Camera::Lens::ORTHOGRAPHIC;
    camera.height = 2;
    camera.set_position({0, 0, 5});
    MeshNode& glass =
        still.make<MeshNode>(Shapes::quad({1, 1}), PlainMaterial::unlit({1, 0.5f, 0, 0.5f}, Blending::ALPHA));
    glass.set_position({-1.5f, 0.5f, 0});
    EXPECT_TRUE(still.read().empty());

    const auto shows = PlainMaterial::unlit({}, Blending::ALPHA);
    shows->texture = still.texture();
    studio.put(Shapes::quad({4, 2}), shows);
    studio.shoot();

    // Right side up, and with straight alpha.
    const Picture picture = still.read();
    EXPECT_EQ(Seen{picture.colour(4, 3)}, "ff800080");
    EXPECT_EQ(picture.colour(4, 12).a, 0);
    EXPECT_EQ(picture.colour(28, 3).a, 0);
    EXPECT_EQ(studio.at(-1.5f, 0.5f), "804000");
    EXPECT_EQ(studio.at(-1.5f, -0.5f), "000000");
    EXPECT_EQ(studio.at(1.5f, 0.5f), "000000");

    glass.free_now();
    studio.shoot();
    EXPECT_EQ(still.read(), picture);  // drawn only once
    still.set_drawing(View::Drawing::WHILE_SEEN);
    studio.shoot();
    EXPECT_EQ(still.read(), picture);
    still.seen();
    studio.shoot();
    EXPECT_EQ(still.read().drawn(), PixelRect{});
}

TEST(View, DrawsManyAtOnceAndWithinEachOther) {
    Studio studio;
    // Each shows its own card, and on it what the view below it shows.
    const char* const colours[] = {"ff0000", "00ff00", "0000ff"};
    Node* above = &studio.scene.root();
    for (int i = 0; i < 3; ++i) {
        View& view = above->make<View>("view", 16 + i * 16, 16 + i * 16);
        view.surroundings.colour = hex(colours[i]);
        Camera& camera = view.make<Camera>();
        camera.lens = Camera::Lens::ORTHOGRAPHIC;
        camera.height = 4;
        camera.set_position({0, 0, 5});
        const auto shows = PlainMaterial::unlit();
        shows->texture = view.texture();
        above->make<MeshNode>(Shapes::quad({2, 2}), shows);
        above = &view;
    }
    studio.shoot();
    EXPECT_EQ(studio.at(-1.5f, 0), "000000");
    EXPECT_EQ(studio.at(-0.75f, 0), "ff0000");
    EXPECT_EQ(studio.at(-0.4f, 0), "00ff00");
    EXPECT_EQ(studio.at(0, 0), "0000ff");
    for (const View* view : studio.scene.views()) EXPECT_EQ(view->drawn_count(), 1);
}

TEST(View, FollowsItsTextures) {
    Studio studio;
    const auto texture = std::make_shared<Texture>();
    texture->sampling = Texture::Sampling::NEAREST;
    const auto material = PlainMaterial::unlit();
    material->texture = texture;
    studio.put(Shapes::quad({4, 4}), material);
    studio.shoot();  // bound while it is still empty
    Picture checks(2, 2, hex("ff0000"));
    checks.set_colour(1, 0, hex("00ff00"));
    texture->set_picture(checks);
    studio.shoot();
    EXPECT_EQ(studio.at(-1, 1), "ff0000");
    EXPECT_EQ(studio.at(1, 1), "00ff00");  // the top row first
    texture->change(Picture(1, 1, hex("0000ff")), 0, 1);
    studio.shoot();
    EXPECT_EQ(studio.at(-1, -1), "0000ff");
    EXPECT_EQ(studio.at(1, 1), "00ff00");
    material->texture_scale = {0.5f, 0.5f};
    material->texture_offset = {0.5f, 0};
    studio.shoot();
    EXPECT_EQ(studio.at(-1, -1), "00ff00");
}

TEST(View, TakesNoColourFromClearPixels) {
    Studio studio;
    Picture edge(2, 1, hex("ffffff"));
    edge.set_colour(1, 0, {0, 0, 0, 0});
    const auto texture = Texture::make(edge);
    const auto material = PlainMaterial::unlit({}, Blending::ALPHA);
    material->texture = texture;
    studio.put(Shapes::quad({4, 2}), material, {0, 1, 0});
    FlatDrawing flat;
    flat.size = {4, 4};
    flat.use(texture);
    flat.add_quad({0, 2}, {4, 4}, {});
    studio.renderer->above = {&flat};
    studio.shoot();
    for (const float y : {1.0f, -1.0f}) {
        EXPECT_EQ(studio.at(-1.5f, y), "ffffff");
        EXPECT_NEAR(studio.at(0, y).colour.r, 0.48f, 0.03f);  // half way it is half as strong, and as white
        EXPECT_EQ(studio.at(1.5f, y), "000000");
    }
    // A part that changes follows in the same way.
    texture->change(Picture(1, 1, hex("ff0000").with_alpha(0.5f)), 0, 0);
    studio.shoot();
    for (const float y : {1.0f, -1.0f}) EXPECT_EQ(studio.at(-1.5f, y), "800000");
}

TEST(View, LaysFlatDrawingsBelowAndAbove) {
    Studio studio;
    studio.view().surroundings.background = Surroundings::Background::LAYERS;
    FlatDrawing sky, panel;
    sky.size = panel.size = {4, 4};
    sky.add_quad({0, 0}, {4, 4}, hex("102030"));
    panel.add_quad({0, 0}, {2, 2}, hex("ffffff").with_alpha(0.5f));
    panel.clip({0, 32, 8, 32});
    panel.add_quad({0, 2}, {2, 4}, hex("00ff00"));
    studio.renderer->below = {&sky};
    studio.renderer->above = {&panel};
    studio.put(Shapes::quad({1, 4}), PlainMaterial::unlit(hex("000000")), {-0.5f, 0, 0});
    studio.shoot();
    EXPECT_EQ(studio.at(1, 1), "102030");
    EXPECT_EQ(studio.at(-1.5f, 1), "889098");
    EXPECT_EQ(studio.at(-0.5f, 1), "808080");
    EXPECT_EQ(studio.at(-1.8f, -1), "00ff00");
    EXPECT_EQ(studio.at(-1.2f, -1), "102030");

    // A see-through thing shows them; what leaves no depth covers them all the same.
    studio.put(Shapes::quad({1, 1}), PlainMaterial::unlit(hex("ffffff").with_alpha(0.5f), Blending::ALPHA), {1, 0, 0});
    studio.shoot();
    EXPECT_EQ(studio.at(1, 0), "889098");
    const auto thin = PlainMaterial::unlit(hex("ff8000"));
    thin->writes_depth = false;
    studio.put(Shapes::quad({1, 1}), thin, {1, -1.5f, 0});
    studio.shoot();
    EXPECT_EQ(studio.at(1, -1.5f), "ff8000");
    studio.view().draws_world = false;
    studio.shoot();
    EXPECT_EQ(studio.at(-0.5f, -1), "102030");
}

TEST(View, DrawsItsWorldWithFewerPixelsThanTheWindow) {
    Studio studio;
    studio.view().surroundings.background = Surroundings::Background::LAYERS;
    studio.view().samples = 0;
    FlatDrawing sky, line;
    sky.size = line.size = {64, 64};
    sky.add_quad({0, 0}, {64, 64}, hex("102030"));
    line.add_quad({32, 0}, {33, 64}, hex("ffffff"));
    studio.renderer->below = {&sky};
    studio.renderer->above = {&line};
    studio.put(Shapes::quad({2, 2}), PlainMaterial::unlit(hex("ff8000")), {-1, 1, 0});
    const auto half = PlainMaterial::unlit(hex("ff0000").with_alpha(0.5f), Blending::ALPHA);
    studio.put(Shapes::quad({2, 2}), half, {-1, -1, 0});
    const auto letters = PlainMaterial::unlit(hex("00ff00"), Blending::ALPHA);
    letters->depth_test = DepthTest::OFF;
    studio.put(Shapes::quad({1 / 16.0f, 1}), letters, {1 + 1 / 32.0f, -1, -1});
    for (const float sharpness : {1.0f, 0.25f}) {
        studio.view().sharpness = sharpness;
        studio.shoot();
        EXPECT_EQ(studio.at(-1, 1), "ff8000");
        EXPECT_EQ(studio.at(-1, -1), "881018");
        EXPECT_EQ(studio.at(1, 1), "102030");
        EXPECT_EQ(Seen{studio.picture.colour(32, 5)}, "ffffff");
        EXPECT_EQ(Seen{studio.picture.colour(34, 5)}, "102030");
        EXPECT_EQ(Seen{studio.picture.colour(48, 48)}, "00ff00");
        EXPECT_EQ(Seen{studio.picture.colour(49, 48)}, "102030");
    }
}

TEST(View, SmoothsEdgesWithoutAGraphicsCard) {
    Studio studio;
    if (!studio.renderer->uses_processor()) GTEST_SKIP() << "a graphics card does so by itself";
    FlatDrawing line;
    line.size = {64, 64};
    line.add_quad({32, 0}, {33, 64}, hex("ff0000"));
    studio.renderer->above = {&line};
    studio.put(Shapes::quad({2, 2}), PlainMaterial::unlit()).set_turn({0, 0, 0.2f});
    const auto greys = [&studio](bool smooth) {
        studio.view().samples = smooth ? 4 : 0;
        studio.shoot();
        EXPECT_EQ(studio.at(0.5f, 0), "ffffff");
        EXPECT_EQ(studio.at(1.6f, 0), "000000");
        EXPECT_EQ(Seen{studio.picture.colour(32, 32)}, "ff0000");
        EXPECT_EQ(Seen{studio.picture.colour(31, 32)}, "ffffff");
        int count = 0;
        for (int y = 0; y < Studio::SIZE; ++y)
            for (int x = 0; x < Studio::SIZE; ++x) {
                const float light = studio.picture.colour(x, y).g;
                count += x != 32 && light > 0.1f && light < 0.9f;
            }
        return count;
    };
    EXPECT_EQ(greys(false), 0);
    EXPECT_GT(greys(true), 60);  // along the four edges of 32 pixels each
}

TEST(View, TakesItsPictureAnewForAnotherDevice) {
    Studio studio;
    View& still = studio.scene.root().make<View>("still", 16, 16);
    still.surroundings.colour = hex("ff8000");
    still.set_drawing(View::Drawing::ONCE);
    const auto shows = PlainMaterial::unlit();
    shows->texture = still.texture();
    studio.put(Shapes::quad({4, 4}), shows);
    for (int i = 0; i < 3; ++i) {
        studio.shoot();
        EXPECT_EQ(studio.at(1, 1), "ff8000");
        studio.renderer->begin_anew(Device::open_gl());
    }
}

TEST(Shaders, TakeTheirValues) {
    Studio studio;
    const auto shader = Shader::make("striped", Shader::Kind::UNLIT, R"(
        uniform vec3 tint;
        uniform vec4 bands[2];
        uniform vec4 veil;
        uniform sampler2D codes;
        varying float high;
        void vertex(inout Vertex v) { high = v.position.y; v.position.x += 1.0; }
        void surface(inout Surface s) {
            s.colour = high > 0.0 ? tint : bands[1].rgb;
            s.colour += veil.rgb + texelFetch(codes, ivec2(0), 0).ggg;
        }
    )");
    const auto material = std::make_shared<ShaderMaterial>(shader);
    material->values.set("codes", Texture::make(Picture(1, 1, {0, 0, 0, 1})));
    material->values.set("tint", hex("c04080"));
    material->values.set("bands", std::vector<glm::vec4>{{1, 1, 1, 1}, {0, 0, 1, 1}});
    studio.put(Shapes::quad({2, 4}), material);
    studio.shoot();
    EXPECT_EQ(studio.at(1, 1), "c04080");
    EXPECT_EQ(studio.at(1, -1), "0000ff");
    EXPECT_EQ(studio.at(-0.5f, 1), "000000");
    EXPECT_FALSE(material->values.has("veil"));

    studio.view().shared.set("veil", glm::vec4(0, 1, 0, 0));  // for all shaders of this world
    material->values.set("tint", glm::vec3(1, 0, 0));
    studio.shoot();
    EXPECT_EQ(studio.at(1, 1), "ffff00");
    EXPECT_EQ(studio.at(1, -1), "00ffff");
}

TEST(Shaders, PaintFlatShapes) {
    Studio studio;
    const auto ring = std::make_shared<ShaderMaterial>(Shader::make("ring", Shader::Kind::FLAT, R"(
        uniform float wide;
        void paint(inout vec4 colour) { colour.a *= step(AT.x, wide); }
    )"));
    ring->values.set("wide", 1);
    FlatDrawing drawing;
    drawing.size = {4, 4};
    drawing.use(nullptr, ring);
    drawing.add_quad({0, 0}, {2, 4}, hex("ffffff"));
    studio.renderer->above = {&drawing};
    studio.shoot();
    EXPECT_EQ(studio.at(-1.5f, 0), "ffffff");
    EXPECT_EQ(studio.at(-0.5f, 0), "000000");
}

TEST(Shaders, TellLineByLineWhyTheyDontCompile) {
    Studio studio;
    std::vector<std::string> told;
    const Log::Catch log([&](Log::Level, std::string_view line) { told.emplace_back(line); });
    studio.put(Shapes::quad({2, 4}), std::make_shared<ShaderMaterial>(Shader::make("torn", Shader::Kind::UNLIT, R"(
        void surface(inout Surface s) {
            s.colour = nowhere;
            s.alpha = nothing;
        }
    )")));
    studio.shoot();
    ASSERT_GE(told.size(), 3U);
    EXPECT_EQ(told[0], "shader torn does not compile:");
    EXPECT_TRUE(told[1].find("nowhere") != std::string::npos) << told[1];
    EXPECT_EQ(told[1].find("nothing"), std::string::npos) << told[1];
}
