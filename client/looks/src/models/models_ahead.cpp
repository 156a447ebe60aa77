/*
 * Prepares shapes, pictures and letters before they are first needed. make_ahead gathers jobs into
 * two batches, one for people and one for things; each batch runs its jobs one per step and, after
 * the last, installs their results in one go. Letters fills in text meanwhile, a few characters a
 * frame, while FirstOfEach waits for both batches to end and then makes one model of each kind.
 * Weak pointers to tokens held by the work tell whether any of it is still under way.
 */
#include <algorithm>
#include <functional>

#include "client/ground/floor_cache.h"
#include "client/ground/ground_atlas.h"
#include "client/ground/ground_look.h"
#include "client/models/face_catalogue.h"
#include "client/models/hair_shape.h"
#include "client/models/kit.h"
#include "client/models/model_pictures.h"
#include "client/models/models.h"
#include "client/models/person_shapes.h"
#include "client/models/stand_in.h"
#include "client/spells/status_marks.h"
#include "client/theme/tev_ui.h"
#include "core/clock.h"
#include "core/far_file.h"
#include "core/files.h"
#include "creatures/farm_animal.h"
#include "creatures/little_dragon.h"
#include "creatures/pigeon.h"
#include "items/item_model.h"
#include "objects/objects.h"
#include "rules/things/kinds.h"
#include "rules/world/ground_types.h"
#include "scene/model.h"
#include "scene/scene.h"
#include "scene/work.h"
#include "sky/sky_pictures.h"
#include "text/world_text.h"
#include "thing_model.h"

namespace {

// Each job runs on any thread, and gives what puts its work where the others find it.
using Install = std::function<void()>;
// The size of made is also the index of the next job, so every job must add an entry, even an
// empty one. A batch needs at least one job, because the first step runs a job before it compares
// the sizes.
struct Ahead {
    std::vector<std::function<Install()>> jobs;
    std::vector<Install> made;
};

// Held by the work itself, so that it ends with it, however that ends.
std::weak_ptr<char> coming, first_coming;

void add_people(Ahead& ahead) {
    ahead.jobs.emplace_back([] {
        PersonShapes::get();
        return Install();
    });
    for (const std::string_view part : FaceCatalogue::PART_KEYS)
        for (const FaceCatalogue::Entry& entry : FaceCatalogue::entries(part)) {
            if (entry.file.empty()) continue;
            // part and entry are copied, as the job runs after this loop has ended.
            ahead.jobs.emplace_back([part, entry]() -> Install {
                const auto picture = Texture::load(FaceCatalogue::picture_path(entry));
                if (!picture) return {};
                if (part != "hair")
                    return [part, entry, picture] { FaceCatalogue::keep_texture(part, entry.id, picture); };
                // The hair shape is made while the capture is set up, so that work belongs to the
                // job and the install only stores it.
                return [entry, picture, shape = HairShape::make(picture->picture(), entry)] {
                    FaceCatalogue::keep_texture("hair", entry.id, picture);
                    HairShape::keep(entry.id, shape);
                };
            });
        }
}

// A null shape is skipped, so callers can pass a lookup's result unchecked. Jobs copy the pointer
// and not the shape, which must therefore outlive them. A shape with 3 variants gives 3 jobs.
void add_shape(Ahead& ahead, const ThingShapes::Shape* shape, const Colour& colour) {
    if (!shape) return;
    for (int variant = 0; variant < shape->variants; ++variant)
        ahead.jobs.emplace_back([=]() -> Install {
            return [=, mesh = ThingModel::draw(*shape, variant, colour)] {
                ThingModel::keep(*shape, variant, colour, mesh);
            };
        });
}

void add_things(Ahead& ahead) {
    // The floors' stamp is wanted first, as soon as somebody signs in.
    for (void (*const make)() :
         {+[] { FloorCache::stamp(); }, +[] { GroundAtlas::atlas(); }, +[] { GroundLook::noise(); }})
        ahead.jobs.emplace_back([make] {
            make();
            return Install();
        });
    for (const std::string& kind : Kinds::all_kinds())
        add_shape(ahead, ThingModel::shape_of(Kinds::row(kind).model), StandIn::colour_of(kind));
    // Counting starts at 1 and stops at the first kw without an element, so a gap would cut off
    // all that follow. The colour is worked out just as in Models::of_element, so that the mesh is
    // kept under the colour asked for later.
    for (int kw = 1; const Element* const element = GroundTypes::element_of(kw); ++kw)
        add_shape(ahead, ItemModel::shape_of(element->model), Colour::from_hex(element->colour).value_or(Colour()));
    for (const auto pieces : Objects::all())
        ahead.jobs.emplace_back([pieces] {
            // The returned reference is dropped: the call is made for what it leaves ready, and
            // nothing remains to install.
            pieces();
            return Install();
        });
    for (const char* const path : {Pigeon::FILE, Cat::FILE, Ram::FILE, LittleDragon::FILE})
        ahead.jobs.emplace_back([path]() -> Install {
            const auto file = GameFiles::read(path);
            const auto model = file ? Model::read(*file, path) : nullptr;
            // A file that cannot be read, or holds no model, installs nothing.
            if (!model) return {};
            return [path, model] { ModelShelf::add(path, [model] { return model->make(); }); };
        });
    for (const std::string& path : ModelPictures::wanted())
        ahead.jobs.emplace_back([path]() -> Install {
            return [path, picture = Texture::load(path)] { ModelPictures::keep(path, picture); };
        });
    for (const std::string_view name : SkyPictures::LARGE)
        ahead.jobs.emplace_back([name]() -> Install {
            return [name, picture = SkyPictures::read(name)] { SkyPictures::keep(name, picture); };
        });
    add_shape(ahead, ItemModel::shape_of(StatusMarks::HEART), StatusMarks::HEART_RED);
    add_shape(ahead, ItemModel::shape_of(StatusMarks::SHELL), StatusMarks::SHELL_BROWN);
}

// Of names, and of the words that rise over bodies. Their sheet is the main loop's, so they come a few in a frame.
class Letters final : public Node {
public:
    Letters() { set_stepping(true); }

private:
    void on_step(double) override {
        const bool are_names = _at < NAMES.size();
        TextStyle style;
        if (!are_names) style.font = TevUI::pixel_font();
        const std::string_view all = are_names ? NAMES : WORDS;
        const std::size_t from = are_names ? _at : _at - NAMES.size();
        WorldText(std::string(all.substr(from, A_FRAME)), style);
        // The step is cut at the end of each text. NAMES has 65 characters, so at 63 only 2 are
        // taken and _at lands on 65, the start of WORDS; a full 3 would skip its first character
        // and later overshoot the total of 100 that ends the node.
        _at += std::min(A_FRAME, all.size() - from);
        if (_at == NAMES.size() + WORDS.size()) free_later();
    }

    static constexpr std::string_view WORDS = "-0123456789+!BFHPRSUacdehklmnoptuwz";
    static constexpr std::string_view NAMES = "eanirostldhumgckvbfpywzxjqTESAMNROILDBCHGWPVFKJUYZQX0123456789-'.";
    static constexpr std::size_t A_FRAME = 3;
    std::size_t _at = 0;
};

// What models keep beside their shapes is made with the first of each kind: a little in every frame, after the rest.
class FirstOfEach final : public Node {
public:
    explicit FirstOfEach(std::shared_ptr<char> held) : _held(std::move(held)) { set_stepping(true); }

private:
    void on_step(double) override {
        constexpr std::int64_t A_FRAME_US = 2000;
        // Waits until both batches are gone, so their results are installed before the first model
        // is made.
        if (!coming.expired()) return;
        const std::int64_t start = Clock::now_us();
        // The time is checked between models, so a slow one can overrun the 2000 microseconds. _at
        // carries the place over to the next frame.
        for (const auto& kinds = Kinds::all_kinds(); Clock::now_us() - start < A_FRAME_US; ++_at) {
            if (_at == kinds.size()) return free_later();
            if (!is_far_file(ModelPictures::of_rug(Kinds::row(kinds[_at]).model)))
                StandIn::model_or_stand_in(kinds[_at]);
        }
    }

    // Never read: it keeps first_coming alive until this node is destroyed, whether it finished or
    // went with its owner.
    const std::shared_ptr<char> _held;
    std::size_t _at = 0;
};

// Must be called while coming is still held, since the step function takes its share of that token
// here. coming expires once both batches have let go of theirs.
void begin(Node& owner, Ahead ahead) {
    work_in_steps<Ahead>(
        owner, std::move(ahead),
        [held = coming.lock()](Ahead& all) {
            all.made.push_back(all.jobs[all.made.size()]());
            return all.made.size() < all.jobs.size();
        },
        [](Ahead& all) {
            // Installs run in the order of the jobs. Empty ones are passed over, as calling an
            // empty std::function throws.
            for (const Install& install : all.made)
                if (install) install();
        });
}

}  // namespace

bool Models::are_being_made() { return !coming.expired() || !first_coming.expired(); }

void Models::make_ahead(Node& owner) {
    static bool begun = false;
    // Only the first call in a run does anything, whichever owner it comes with.
    if (std::exchange(begun, true)) return;
    const auto held = std::make_shared<char>();
    coming = held;
    const SceneDrawer* const drawer = owner.scene() ? owner.scene()->drawer() : nullptr;
    // Set before either batch begins, so that no job draws a shape under the old value. Without a
    // scene or a drawer it is false.
    Kit::coarse = drawer && drawer->uses_processor();
    Ahead people, things;
    add_people(people);
    add_things(things);
    owner.make<Letters>();
    const auto first = std::make_shared<char>();
    first_coming = first;
    owner.make<FirstOfEach>(first);
    begin(owner, std::move(people));
    begin(owner, std::move(things));
}
