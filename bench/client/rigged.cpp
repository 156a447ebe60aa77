// Bodies with bones: what the first sight of one costs, and what sixty of them do who walk before the camera.
#include <algorithm>
#include <cstdio>
#include <thread>

#include "allocations.h"
#include "client/bodies/entity_models.h"
#include "client/bodies/person_node.h"
#include "client/models/face_catalogue.h"
#include "client/rigged/body_set.h"
#include "client/world_names.h"
#include "core/log.h"
#include "processor_time.h"
#include "render/renderer.h"
#include "rules/wire/content_table.h"
#include "scene/scene.h"

namespace {

constexpr int PEOPLE = 60, FRAMES = 900;
constexpr const char* BODY = "braids";

Value everybody_in_it() {
    Value table = ContentFiles::read("ui/data/faces.json");
    for (Value& character : table.entries().find("characters")->items()) character.set("set", BODY);
    return table;
}

EntityLook somebody(int which) {
    EntityLook look;
    look.id = "body-" + std::to_string(which);
    look.seed = look.id;
    return look;
}

template <class Work>
double ms_of(Work work) {
    const double start = processor_ms();
    work();
    return processor_ms() - start;
}

}  // namespace

int main() {
    const FaceCatalogue::Instead table(everybody_in_it());
    const Log::Catch quiet([](Log::Level, std::string_view) {});
    Renderer renderer(Device::open_nothing());
    Scene scene;
    scene.set_drawer(&renderer);
    scene.root().set_size(1280, 720);
    Camera& camera = scene.root().make<Camera>();
    camera.set_position({0, 14, 14});
    camera.look_at({0, 0, 0});
    WorldNames::show_on(&camera, false);
    EntityLook witch;  // with her, all is there that she shares with them
    witch.kind = "witch";
    scene.root().add(EntityModels::make(witch));
    for (int frame = 0; frame < 10; ++frame) scene.frame(1.0 / 60);

    double longest = 0;
    const auto is_ready = BodySets::prepare(BODY, scene.root());
    while (is_ready && !is_ready()) {
        longest = std::max(longest, ms_of([&] { scene.frame(1.0 / 60); }));
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    std::vector<PersonNode*> people;
    for (int i = 0; i < PEOPLE; ++i) {
        longest = std::max(
            longest, ms_of([&] {
                people.push_back(dynamic_cast<PersonNode*>(&scene.root().add(EntityModels::make(somebody(i)))));
                people.back()->snap_to_cell({i % 10 * 2 - 9, i / 10 * 2 - 5});
                people.back()->set_treadmill(true);
                scene.frame(1.0 / 60);
            }));
    }
    std::printf("the first sight of a body, longest frame (goal: 4)   %7.2f ms\n", longest);

    longest = ms_of([&] { people.front()->set_form("fire-dragon", false); });
    for (int frames_on = 0; frames_on < 10; frames_on += people.front()->find("Form") != nullptr) {
        longest = std::max(longest, ms_of([&] { scene.frame(1.0 / 60); }));
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    people.front()->set_form("", false);
    std::printf("the first dragon's shape, longest frame (goal: 4)     %7.2f ms\n", longest);

    std::vector<double> times;
    for (int frame = 0; frame < 60; ++frame) scene.frame(1.0 / 60);
    const std::size_t before = allocations;
    times.reserve(FRAMES);
    const std::size_t own = allocations - before;
    for (int frame = 0; frame < FRAMES; ++frame) times.push_back(ms_of([&] { scene.frame(1.0 / 60); }));
    const std::size_t asked = allocations - before - own;
    std::sort(times.begin(), times.end());
    std::printf("%d of them walk, a frame (goal: 0.5)                 %7.2f ms\n", PEOPLE, times[times.size() / 2]);
    std::printf("  drawn in calls                                     %7d\n", renderer.counts().draw_calls);
    std::printf("  memory asked for in %d frames (goal: 0)           %7zu times\n", FRAMES, asked);
}
