/*
 * Shows for a moment what a spell does in the current area view: shots, bursts of pieces and
 * rising words. A hit goes through touch, which flashes the body, shows the burst and has say put
 * the word over it. _said remembers the last word of each body for a short time, so that the next
 * one is stacked above it. What a caller wants done later is wrapped by if_still_here and dropped
 * once another view is shown.
 */
#include "client/spells/spell_air.h"

#include <algorithm>

#include "client/bodies/entity_node.h"
#include "client/ground/area_view.h"
#include "client/spells/shot_flight.h"
#include "client/spells/shot_model.h"
#include "client/spells/spell_pieces.h"
#include "client/spells/status_marks.h"
#include "client/theme/tev_ui.h"
#include "core/clock.h"
#include "scene/tween.h"
#include "text/world_text.h"

namespace {

constexpr std::int64_t WORD_MS = 1000;
constexpr float LETTERS = 48, PIXEL = 0.0017f, OUTLINE = 12;  // the same on the screen from near and far
constexpr float STRONG = 1.4f, WEAK = 0.85f, STRONG_POP = 1.35f;
constexpr float OVER_NAME = 26, STEP = 52, STRONG_STEP = 10;  // pixels
constexpr float RISE = 0.42f;
// Caps the draw priority: from the ninth word in a row on, each gets 20 + 2 * 8 = 36.
constexpr int MOST_OVER = 8;

float times_of(HitMark::Size size) { return size == HitMark::STRONG ? STRONG : size == HitMark::WEAK ? WEAK : 1; }

}  // namespace

glm::vec3 SpellAir::chest(const Node3D& body) { return body.position() + glm::vec3(0, ShotFlight::FLY_HEIGHT, 0); }

glm::vec3 SpellAir::middle(const EntityNode& body) { return body.position() + glm::vec3(0, body.body_top() / 2, 0); }

Pieces& SpellAir::show(PieceList pieces, const glm::vec3& at, float scale) {
    Pieces& shown = view()->make<Pieces>(std::move(pieces));
    shown.set_position(at);
    shown.set_scale(scale);
    return shown;
}

// The view is noted when the wrapping is done, not when the result runs, so that work meant for
// one area is not done in another. The SpellAir itself is held by bare pointer and must outlive
// the callback.
std::function<void()> SpellAir::if_still_here(std::function<void()> what) const {
    return [this, in = view(), what = std::move(what)] {
        if (view() == in) what();
    };
}

void SpellAir::later(double seconds, std::function<void()> what) {
    view()->after(seconds, if_still_here(std::move(what)));
}

void SpellAir::send(const Straight& shot, std::function<void()> then) {
    ShotModel& flies = view()->make<ShotModel>(shot.look, shot.spell);
    flies.set_scale(shot.size);
    flies.set_position(shot.from);
    // One hundredth of the way is flown at once, so that the first target already differs from the
    // start and gives a direction.
    flies.fly_to(glm::mix(shot.from, shot.to, 0.01f));
    flies.tween()
        ->run([&flies, from = shot.from, to = shot.to](float share) { flies.fly_to(glm::mix(from, to, share)); },
              shot.seconds, shot.curve)
        .at_end([&flies, then = if_still_here(std::move(then))] {
            // The trail is handed to the parent before the model is freed, since it has to outlast
            // the model.
            flies.leave_trail(*flies.parent());
            flies.free_later();
            then();
        });
}

// --- Words ---

WorldText& SpellAir::_word(const std::string& text, const Colour& colour, const glm::vec3& at, float size, float lift,
                           int over) {
    TextStyle style;
    style.font = TevUI::pixel_font();
    style.size = LETTERS;
    style.outline = OUTLINE;
    style.outline_colour = hex("2c2115");
    style.colour = colour;
    SignLook look;
    look.pixel = PIXEL * size;
    // The offset grows with the word's pixel, so it is divided by size to keep the same height: a
    // lift of 26 at size 1.4 becomes 18.6, and 18.6 * 1.4 is 26 again.
    look.offset = {0, lift / size};
    look.constant_size = look.over_all = true;
    look.priority = 20 + 2 * over;  // over names and health
    WorldText& word = view()->make<WorldText>(text, style, look);
    word.set_position(at);
    word.tween()
        ->to(Drive::position(word, Drive::Axis::Y), at.y + RISE, 0.7, Curve::QUAD_OUT)
        .to(Drive::alpha(word), 0.0f, 0.25, Curve::LINEAR, 0.75)
        .at_end([&word] { word.free_later(); });
    return word;
}

void SpellAir::say_at(const glm::vec3& at, const std::string& text, const Colour& colour) {
    if (!text.empty()) _word(text, colour, at, 1, 0, 0);
}

void SpellAir::say(const EntityNode& body, const HitMark& mark, const Colour& colour) {
    if (mark.text.empty()) return;
    const std::int64_t now_ms = Clock::now_ms();
    // Old entries go first: a late word starts at the bottom again, and _said does not keep bodies
    // that are long gone.
    std::erase_if(_said, [now_ms](const auto& entry) { return now_ms - entry.second.at_ms >= WORD_MS; });

    const float size = times_of(mark.size);
    glm::vec3 at = body.position() + glm::vec3(0, body.room_above(), 0);
    const auto* const marks = StatusMarks::of(body);
    // What a status hangs over the name comes in a moment.
    at.y += std::max(marks ? marks->room() : 0, mark.status ? StatusMarks::room_of(mark.status->id) : 0);
    const bool has_badge = (marks && marks->has_badge()) || (mark.status && mark.status->kw > 0);
    float lift = OVER_NAME + (has_badge ? StatusMarks::BADGE_ROOM / PIXEL : 0);

    // A new word never begins below the top of the one before it.
    Said& said = _said[body.id()];
    if (said.word) at.y = std::max(at.y, said.word->position().y);
    // Without a badge a plain first word has lift 26 and leaves its top at 26 + 52 = 78. A strong
    // one after it starts at 78 + 10 = 88 and leaves 88 + 52 * 1.4 = 160.8.
    lift = std::max(lift, said.top) + (mark.size == HitMark::STRONG ? STRONG_STEP : 0);
    WorldText& word = _word(mark.text, colour, at, size, lift, std::min(said.count, MOST_OVER));
    said = {now_ms, said.count + 1, lift + STEP * size, word};
    if (mark.size != HitMark::STRONG) return;
    word.set_scale(STRONG_POP);
    word.tween()->to(Drive::scale(word), glm::vec3(1), 0.2, Curve::QUAD_OUT);
}

// --- Hits ---

void SpellAir::touch(EntityNode& body, const Value& hit, const SpellLook& look, float burst) {
    const HitMark mark = SpellLooks::hit_mark(hit);
    if (mark.kind == HitMark::SOAKED)
        if (auto* const marks = StatusMarks::of(body)) marks->flash_shield();
    // Read from the hit and not from the mark, because a bounced hit is marked as bounced even
    // when it carries damage.
    if (int_of(hit, "damage") > 0) body.flash();
    if (burst > 0) show(SpellPieces::impact(look, burst), chest(body));
    say(body, mark, SpellLooks::mark_colour(mark, look));
}
