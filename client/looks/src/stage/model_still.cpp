/*
 * Draws small still pictures of models and shares them between all who ask. request hands out an
 * empty texture at once and queues its subject, on_step draws a few from the queue at a time, and
 * each view is freed once it has drawn. A single node under the scene's root holds the queue and
 * the textures. When the drawer begins anew, everything kept is queued again.
 */
#include "client/stage/model_still.h"

#include <algorithm>
#include <cmath>

#include "client/models/model_pictures.h"
#include "client/models/models.h"
#include "client/stage/stage.h"
#include "core/far_file.h"
#include "scene/scene.h"

namespace {
constexpr const char* NAME = "tev_stills";
}

std::shared_ptr<Texture> ModelStill::request(const Node& asker, const std::string& model, const Colour& colour,
                                             int px) {
    if (!asker.scene() || !Models::has(model)) return std::make_shared<Texture>();
    View& root = asker.scene()->root();
    auto* const known = root.child<ModelStill>(NAME);
    ModelStill& stills = known ? *known : root.make<ModelStill>();
    const Subject subject{model, colour.to_hex(), px};
    std::shared_ptr<Texture>& kept = stills._kept[subject];
    // The same model, colour and size give the same texture, so a subject is queued here only on
    // its first request.
    if (kept) return kept;
    kept = std::make_shared<Texture>();
    // The file may arrive after the node is gone, so the callback holds a handle and checks it
    // instead of trusting a reference.
    const auto wait = [still = Handle<ModelStill>(stills), subject] {
        if (still) still->_waiting.push_back(subject);
    };
    const std::string woven = ModelPictures::of_rug(model);  // without it there is nothing to see
    is_far_file(woven) ? bring_far_file(woven, wait) : wait();
    return kept;
}

bool ModelStill::awaited(const Node& anywhere) {
    const auto* const stills = anywhere.scene()->root().child<ModelStill>(NAME);
    return stills && (!stills->_waiting.empty() || !stills->children().empty());
}

ModelStill::ModelStill() : Node(NAME) { set_stepping(true); }

void ModelStill::on_enter() {
    if (SceneDrawer* const drawer = scene()->drawer()) drawer->began_anew.connect(*this, [this] { _draw_all_anew(); });
}

void ModelStill::_draw_all_anew() {
    while (!children().empty()) children().back()->free_now();
    _waiting.clear();
    // Each texture is emptied in place, not replaced, so those who already hold it get the new
    // drawing. The queue is cleared first because every kept subject goes back into it.
    for (const auto& [subject, texture] : _kept) {
        *texture = Texture();
        _waiting.push_back(subject);
    }
}

void ModelStill::on_step(double seconds) {
    // Runs backwards because freeing a child shortens the list. The finished picture lives on in
    // _kept.
    for (std::size_t i = children().size(); i-- > 0;)
        if (dynamic_cast<View&>(*children()[i]).drawn_count() > 0) children()[i]->free_now();
    // Without a graphics card one takes more than a millisecond. All elements are there within a second all the same.
    constexpr double A_SECOND = 80;
    constexpr int MOST = 5, MOST_WITH_CARD = 8;
    const SceneDrawer* const drawer = scene()->drawer();
    const bool is_slow = drawer && drawer->uses_processor();
    // A step of 1/60 second gives 1.33, rounded up to 2, and a long step of 0.1 second stops at 5.
    // The least of 1 keeps the queue moving.
    int due = is_slow ? std::clamp(static_cast<int>(std::ceil(seconds * A_SECOND)), 1, MOST) : MOST_WITH_CARD;
    for (; due > 0 && !_waiting.empty(); --due) {
        _draw(_waiting.front());
        _waiting.pop_front();
    }
}

void ModelStill::_draw(const Subject& subject) {
    const int side = subject.px * supersample;
    View& view = make<View>(subject.model, side, side);
    view.draw_to(_kept[subject]);
    view.set_drawing(View::Drawing::ONCE);
    Stage(view).show(Models::make(subject.model, hex(subject.colour)), Stage::Seen::STANDING);
}
