// Takes the pictures of things and creatures that spells' signs show, from the game's own models, into assets/ui/signs.
//   sign_stills --to=folder
#include <filesystem>

#include "client/models/stand_in.h"
#include "client/rigged/rigged_model.h"
#include "client/spells/spell_signs.h"
#include "client/stage/stage.h"
#include "core/arguments.h"
#include "core/files.h"
#include "core/log.h"
#include "core/text.h"
#include "render/renderer.h"
#include "render/windowless.h"
#include "rules/things/kinds.h"
#include "rules/wire/content.h"
#include "scene/scene.h"

namespace {

// The view is drawn at 192 * 4 = 768 pixels a side, and take() shrinks what it finds there to the
// final 192.
constexpr int SIDE = 192, FINE = 4;  // drawn so much finer

// The dark edge that painted figures have.
Picture with_edge(const Picture& model) {
    constexpr int EDGE = 5;
    const Colour ink = hex("2a2135");
    Picture edged(SIDE, SIDE);
    for (int y = 0; y < SIDE; ++y)
        for (int x = 0; x < SIDE; ++x) {
            // The strongest cover that any neighbour within reach gives, not their sum, so the ink
            // keeps an even strength around corners and thin parts.
            float cover = 0;
            for (int dy = -EDGE; dy <= EDGE; ++dy)
                for (int dx = -EDGE; dx <= EDGE; ++dx) {
                    // Full strength up to 4.5 pixels away, then fading over the last one: a
                    // distance of 4 gives 1, 5 gives 0.5, and the corner (4, 4) at about 5.66
                    // falls below 0 and is left out.
                    const float near =
                        std::min(EDGE + 0.5f - std::hypot(static_cast<float>(dx), static_cast<float>(dy)), 1.0f);
                    if (near > 0) cover = std::max(cover, near * model.colour(x + dx, y + dy).a);
                }
            edged.set_colour(x, y, ink.with_alpha(cover));
        }
    // The model goes over the ink, so the ink shows only beside it and through its translucent
    // parts.
    edged.blend(model, 0, 0);
    return edged;
}

// The model alone: what only shines around it would make it small.
Picture without_shine(Picture model) {
    constexpr float SOLID = 0.5f;
    for (int y = 0; y < model.height(); ++y)
        for (int x = 0; x < model.width(); ++x)
            if (model.colour(x, y).a < SOLID) model.set_colour(x, y, {0, 0, 0, 0});
    return model;
}

// As it is drawn where bodies have bones.
std::unique_ptr<Node3D> model_of(const std::string& kind) {
    const auto set = BodySets::get(Kinds::row(kind).body_set);
    if (!set) return StandIn::model_or_stand_in(kind);
    return std::make_unique<RiggedModel>(set, 1, set->bends);
}

Picture take(Renderer& renderer, const std::string& kind) {
    Scene scene;
    scene.set_drawer(&renderer);
    View& view = scene.root().make<View>("still", SIDE * FINE, SIDE * FINE);
    Stage stage(view, {.fov = 38, .lamps = {{-40, -35, 1.25f}, {-20, 150, 0.6f}}, .ambient = 0.45f});
    std::unique_ptr<Node3D> model = model_of(kind);
    // Taken before the pointer is moved into the stage, because the body is looked up through it
    // afterwards.
    const Node3D& shown = *model;
    stage.turntable.set_yaw(glm::radians(-28.0f));
    stage.show(std::move(model), Stage::Seen::STANDING);
    // A body with a turn of its own would otherwise be turned twice, so the turntable goes back to
    // 0.
    if (const auto* const body = shown.child<Node3D>("Body"); body && body->turn().y != 0) {  // it turns by itself
        stage.turntable.set_yaw(0);
        stage.frame();
    }
    scene.frame(0);
    scene.frame(0);
    const Picture fine = without_shine(view.read());
    const PixelRect drawn = fine.drawn();
    // As large as fits beside its edge.
    constexpr int MARGIN = 6;
    // Centres the drawn part in a square, so that resizing keeps its proportions: 300 by 500
    // becomes 500 by 500 with 100 empty columns at the left.
    const int side = std::max(drawn.width, drawn.height);
    Picture square(side, side);
    square.copy(fine.part(drawn), (side - drawn.width) / 2, (side - drawn.height) / 2);
    Picture small(SIDE, SIDE);
    // The model fills 192 - 2 * 6 = 180 pixels. The margin of 6 leaves room for the edge of 5 that
    // with_edge() lays around it.
    small.copy(square.resized(SIDE - 2 * MARGIN, SIDE - 2 * MARGIN), MARGIN, MARGIN);
    return with_edge(small);
}

}  // namespace

int main(int count, char** texts) {
    const Arguments arguments(count, texts);
    const std::string folder = arguments.get("to", "assets/ui/signs") + "/";
    Content::load();
    // The context has to be open before the renderer's device is made from it.
    const auto gl = WindowlessGl::open(SIDE, SIDE);
    if (!gl) return 1;
    Renderer renderer(Device::open_gl());
    const SpellSigns::Stills wanted = SpellSigns::stills_wanted();
    bool written = true;
    const auto save = [&](const char* sort, const std::vector<std::string>& kinds) {
        // A folder that can't be made throws nothing here; the writes into it then fail and are
        // logged one by one.
        std::error_code fault;
        std::filesystem::create_directories(folder + sort, fault);
        for (const std::string& kind : kinds) {
            const std::string file = Text::format("%s%s/%s.png", folder, sort, kind);
            if (NativeFiles::write(file, take(renderer, kind).to_png())) continue;
            Log::error("can't write %s", file);
            // One failed file doesn't stop the others, but the program ends with 1.
            written = false;
        }
    };
    save("things", wanted.things);
    save("forms", wanted.forms);
    return written ? 0 : 1;
}
