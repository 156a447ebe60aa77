// What spells cost in a frame: 40 of their effects at once, the frame in which they begin, the first casts of a run,
// and the drawing of it all without a graphics card.
#include <algorithm>
#include <cstdio>
#include <ctime>

#include "client/area/arrival.h"
#include "client/area/entities.h"
#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/control/chase_camera.h"
#include "client/models/models.h"
#include "client/session/account_session.h"
#include "client/spells/spell_effects.h"
#include "client/stage/shot_rigs.h"
#include "core/deferred.h"
#include "core/log.h"
#include "render/renderer.h"
#include "render/windowless.h"
#include "rules/spells/spells.h"
#include "scene/scene.h"

namespace {

constexpr int EFFECTS = 40, FRAMES = 40;
constexpr Cell MIDDLE{24, 24};
constexpr double FRAME = 1.0 / 60;

double processor_ms() {
    timespec now{};
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &now);  // drawing without a card takes threads of its own
    return static_cast<double>(now.tv_sec) * 1e3 + static_cast<double>(now.tv_nsec) / 1e6;
}

double middle_of(std::vector<double> all) {
    std::nth_element(all.begin(), all.begin() + static_cast<std::ptrdiff_t>(all.size() / 2), all.end());
    return all[all.size() / 2];
}

class Village {
public:
    explicit Village(SceneDrawer* drawer) {
        _scene.set_drawer(drawer);
        _scene.draws = drawer != nullptr;
        _scene.root().set_size(1280, 720);
        Models::make_ahead(_scene.root());  // which the game does while the player signs in
        SpellEffects::show_all(_scene.root(), {});
        while (Models::are_being_made()) frame();
        AreaView::threads_override = false;
        _client.scene->show_in(_scene.root());
        _client.me.id = "me";
        _client.me.cell = MIDDLE;
        const auto village = ShotRigs::ground_grid_of("village-of-tev");
        Value rows = Value::array();
        _client.game.messages.tell(
            "hello_ack", Value::object({{"entityId", "me"},
                                        {"area", Value::object({{"areaId", "village-of-tev"},
                                                                {"width", village->width},
                                                                {"height", village->height},
                                                                {"ground", Value::array(village->ground)}})}}));
        for (int i = 0; i < EFFECTS; ++i)
            rows.push(Value::object({{"entityId", Text::format("body-%d", i)},
                                     {"kind", "player"},
                                     {"seed", "5eed"},
                                     {"x", MIDDLE.x - 8 + i % 8 * 2},
                                     {"y", MIDDLE.y - 5 + i / 8 * 2},
                                     {"layer", 0}}));
        _client.game.messages.tell("area_update", Value::object({{"entities", rows}}));
        while (!_client.arrival->jobs.empty() || !_client.entities->node_of("body-39")) frame();
        Camera& camera = _client.scene->camera();
        const glm::vec3 focus(MIDDLE.x, 0, MIDDLE.y);
        camera.set_position(focus + ChaseCamera::offset(1));
        camera.look_at(focus);
        for (int i = 0; i < 60; ++i) frame();
    }

    double frame() {
        const double start = processor_ms();
        _client.frame(FRAME);
        _scene.frame(FRAME);
        Deferred::run();
        return processor_ms() - start;
    }
    // Casts and landings take turns, and every spell comes.
    void begin(int i) {
        std::vector<const SpellRow*> spells;
        for (const SpellRow& spell : Spells::all())
            if (spell.category == "attack" || spell.category == "defence") spells.push_back(&spell);
        const SpellRow& spell = *spells[static_cast<std::size_t>(i) % spells.size()];
        const std::string body = Text::format("body-%d", i % EFFECTS);
        Value path = Value::array();
        for (int step = 1; step < 7; ++step)
            path.push(Value::object({{"x", MIDDLE.x + step - 4}, {"y", MIDDLE.y + i % 5 - 2}}));
        const Value told =
            Value::object({{"castId", Text::format("cast-%d", ++_casts)},
                           {"spellId", spell.id},
                           {"casterId", body},
                           {"delivery", word_of(spell.delivery)},
                           {"speed", 6},
                           {"radius", 3},
                           {"shots", Value::array({Value::object({{"shot", 0}, {"path", path}})})},
                           {"hits", Value::array({Value::object({{"entityId", body}, {"damage", 6}})})}});
        _client.game.messages.tell(i % 2 ? "spell_landed" : "spell_cast", told);
    }

private:
    Scene _scene;
    AccountSession _session;
    ClientMain _client{_session};
    int _casts = 0;
};

struct Cost {
    double bare = 0, with = 0, beginning = 0;
};

// Each frame has as many effects as before: the oldest end, and others begin.
Cost measure(Village& village, int frames) {
    Cost cost;
    std::vector<double> bare, with;
    for (int i = 0; i < frames; ++i) bare.push_back(village.frame());
    const double start = processor_ms();
    for (int i = 0; i < EFFECTS; ++i) village.begin(i);
    cost.beginning = processor_ms() - start;
    constexpr int LIFE = 36;  // frames that most of them are seen
    for (int i = 0; i < frames; ++i) {
        const double begun = processor_ms();
        if (i % LIFE * EFFECTS / LIFE != (i + 1) % LIFE * EFFECTS / LIFE) village.begin(i);
        const double telling = processor_ms() - begun;
        with.push_back(telling + village.frame());
    }
    cost.bare = middle_of(bare);
    cost.with = middle_of(with);
    return cost;
}

}  // namespace

int main() {
    Log::Catch quiet([](Log::Level, std::string_view) {});
    {
        Village village(nullptr);
        double longest = 0;
        for (int i = 0; i < EFFECTS; ++i) {
            const double start = processor_ms();
            village.begin(i);
            longest = std::max(longest, processor_ms() - start);
            village.frame();
        }
        std::printf("the dearest of the first casts                 %6.3f ms\n", longest);
        for (int i = 0; i < 200; ++i) village.frame();
        const Cost cost = measure(village, 10 * FRAMES);
        std::printf("%d effects at once, beside the drawing (goal: 0.3) %6.3f ms\n", EFFECTS, cost.with - cost.bare);
        std::printf("  all of them begin                            %6.3f ms\n", cost.beginning);
    }
    const auto gl = WindowlessGl::open(1280, 720);
    if (!gl) return 0;
    Renderer renderer(Device::open_gl());
    Village village(&renderer);
    const Cost cost = measure(village, FRAMES);
    std::printf("drawn by the processor, of the village without (goal: 0.5) %6.2f of %.1f ms\n",
                (cost.with - cost.bare) / cost.bare, cost.bare);
}
