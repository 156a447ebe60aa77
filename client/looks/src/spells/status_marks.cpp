/*
 * Keeps the lasting marks of a body's statuses in step with the body: pieces around it, things
 * overhead, a badge, or a disguise in place of them all. apply is the way in: it first changes the
 * body itself, then frees, makes or updates the marks node beneath it. The node remembers the
 * status key and size it was built for and rebuilds its children only when one of them changes,
 * while the positions are set on each update. A missing overhead node stands for being disguised,
 * and both the update and the shield's flash read it that way.
 */
#include "client/spells/status_marks.h"

#include <algorithm>
#include <cmath>

#include "client/hidden_by.h"
#include "client/models/models.h"
#include "client/models/stand_in.h"
#include "client/spells/spell_looks.h"
#include "client/spells/spell_pieces.h"
#include "client/spells/tint_looks.h"
#include "client/stage/model_still.h"
#include "rules/world/ground_types.h"
#include "scene/sign.h"
#include "scene/tween.h"

namespace {

constexpr std::string_view NAME = "StatusMarks", DISGUISE = "Disguise";
constexpr int BADGE_SIDE = 84;
constexpr float OVERHEAD = 0.5f;    // the room that a heart or a drop takes
constexpr float SAME_SIZE = 0.01f;  // what flies is measured from the ground, and never twice quite alike

Colour colour_of(std::string_view status) { return SpellLooks::status_look(status)->colour; }

// Moves the piece between the two places and back again, easing at both ends.
Piece swings(Piece piece, const glm::vec3& from, const glm::vec3& to, float seconds) {
    piece.place = {from, to, seconds, 0, Curve::SINE_IN_OUT, Change::BACK_AND_FORTH};
    return piece;
}

Piece breathes(Piece piece, const glm::vec3& from, const glm::vec3& to, float seconds) {
    piece.size = {from, to, seconds, 0, Curve::SINE_IN_OUT, Change::BACK_AND_FORTH};
    return piece;
}

Piece circling(Piece piece, float turns) {
    piece.circles = turns;
    return piece;
}

// How far around the body they lie.
float reach_of(const glm::vec3& size) { return (size.x + size.z) / 2; }

// The least half width of 0.34 keeps the block from becoming a sliver around a thin body.
PieceList ice(const Colour& colour, const glm::vec3& size) {
    const float tall = size.y;
    const glm::vec2 half = glm::max(glm::vec2(size.x, size.z) + 0.06f, glm::vec2(0.34f));
    PieceList all = {
        Piece(Piece::BLOCK, colour.with_alpha(0.42f), {0, 0.53f * tall, 0}, {half.x, 0.54f * tall, half.y})};
    constexpr int CRYSTALS = 7;
    for (int i = 0; i < CRYSTALS; ++i) {
        // The 0.3 turns the whole ring a little, so that no crystal stands exactly at the circle's
        // start. Seven crystals alternate between 0.13 and 0.2 of the body's height.
        const glm::vec3 way = on_circle((static_cast<float>(i) + 0.3f) / CRYSTALS, 1, 0);
        const glm::vec3 at(way.x * half.x * 1.2f, 0.06f * tall, way.z * half.y * 1.2f);
        const float high = tall * (i % 2 ? 0.2f : 0.13f), wide = 0.07f + 0.03f * tall;
        all.push_back(Piece(Piece::SHARD, colour.with_alpha(0.95f), at, {wide, high, wide})
                          .points(way * 0.35f + glm::vec3(0, 1, 0)));
    }
    return all;
}

PieceList goo(const Colour& colour, const glm::vec3& size) {
    const float reach = std::max(0.54f, reach_of(size) + 0.24f);
    PieceList all = {breathes(Piece(Piece::DISC, colour.with_alpha(0.95f), {0, 0.04f, 0}, 0),
                              {0.92f * reach, 1, 0.92f * reach}, {1.14f * reach, 1, 1.14f * reach}, 1.2f)};
    constexpr int BLOBS = 5;
    for (int i = 0; i < BLOBS; ++i) {
        const float wide = 0.1f + 0.03f * static_cast<float>(i % 3);
        const glm::vec3 at = on_circle((static_cast<float>(i) + 0.2f) / BLOBS, 0.66f * reach, 0.07f);
        // Each blob takes 0.17 seconds longer than the one before, from 0.5 to 1.18, so that they
        // don't swell in step.
        all.push_back(breathes(Piece(Piece::BALL, colour, at, 0), glm::vec3(wide * 0.4f), glm::vec3(wide),
                               0.5f + 0.17f * static_cast<float>(i)));
    }
    return all;
}

PieceList wind(const Colour& colour, const glm::vec3& size) {
    const float reach = std::max(0.52f, reach_of(size) + 0.2f);
    PieceList all;
    // The two hoops tilt and turn opposite ways. The second is higher and 0.85 as wide, which
    // keeps them apart.
    for (const float side : {1.0f, -1.0f}) {
        const float wide = reach * (side > 0 ? 1 : 0.85f);
        Piece hoop(Piece::RING, colour.with_alpha(0.9f), {0, side > 0 ? 0.12f : 0.34f, 0}, {wide, 0.6f, wide});
        hoop.points({0, 1, side * 0.22f});
        all.push_back(circling(hoop, side * 1.4f));
    }
    constexpr int CURLS = 3;
    for (int i = 0; i < CURLS; ++i) {
        const float turns = static_cast<float>(i) / CURLS;
        all.push_back(circling(Piece(Piece::CURL, colour.mixed({1, 1, 1}, 0.3f),
                                     on_circle(turns, reach * 1.06f, 0.16f + 0.16f * size.y * turns), 0.24f),
                               1.4f));
    }
    return all;
}

// Two that circle about the body's middle.
PieceList company(Piece::Shape shape, const Colour& colour, float tall, float reach, float size, float turns) {
    PieceList all;
    for (const float at : {0.0f, 0.5f}) {
        const glm::vec3 place = on_circle(at, reach, 0.5f * tall);
        all.push_back(circling(Piece(Piece::GLOW, colour.with_alpha(0.8f), place, size * 1.8f), turns));
        all.push_back(circling(Piece(shape, colour, place, size), turns));
    }
    return all;
}

// The colour is ignored in favour of a fixed one, but the parameter must stay because SHAPES holds
// functions of one signature.
PieceList embers(const Colour& /*colour*/, const glm::vec3& size) {
    return company(Piece::BOLT, hex("ffb238"), size.y, std::max(0.52f, reach_of(size) + 0.22f), 0.24f, 0.625f);
}

PieceList shield(const Colour& colour, const glm::vec3& size) {
    // The width follows the body but is held to 0.75 of its height, so a long, low body gets no
    // huge shell, and 0.64 is the least. A reach of 1 at height 0.8 gives min(1.35, 0.6) = 0.6,
    // raised to 0.64.
    const float tall = size.y, wide = std::max(0.64f, std::min(reach_of(size) * 1.15f + 0.2f, 0.75f * size.y));
    return {Piece(Piece::SKIN, colour.with_alpha(0.5f), {0, 0.5f * tall, 0}, {wide, 0.62f * tall, wide})};
}

PieceList rebound(const Colour& colour, const glm::vec3& size) {
    const float tall = size.y, wide = std::max(0.46f * tall, reach_of(size) + 0.3f);
    PieceList all;
    for (const glm::vec3& way : {glm::vec3(1, 0, 0), glm::vec3(0, 0, 1)})
        all.push_back(circling(
            Piece(Piece::RING, colour.with_alpha(0.9f), {0, 0.5f * tall, 0}, {wide, 0.6f, wide}).points(way), 0.42f));
    for (Piece& arrow : company(Piece::HOOK, colour.mixed({1, 1, 1}, 0.3f), tall, wide, 0.2f, 0.42f))
        all.push_back(arrow);
    return all;
}

// Maps a status to the function that builds its pieces. A status without a row has nothing around
// the body.
constexpr struct {
    std::string_view status;
    PieceList (*around)(const Colour& colour, const glm::vec3& size);
} SHAPES[] = {
    {Statuses::FROZEN, ice}, {Statuses::SLOWED, goo},      {"swift", wind},
    {"vigour", embers},      {Statuses::SHIELDED, shield}, {Statuses::REBOUND, rebound},
};

std::shared_ptr<Texture> badge_disc() {
    // Painted once and shared by every badge, since nothing in it depends on the status.
    static const auto disc = [] {
        constexpr float MIDDLE = (BADGE_SIDE - 1) / 2.0f;
        Picture picture(BADGE_SIDE, BADGE_SIDE);
        for (int y = 0; y < BADGE_SIDE; ++y)
            for (int x = 0; x < BADGE_SIDE; ++x) {
                const float away = std::hypot(static_cast<float>(x) - MIDDLE, static_cast<float>(y) - MIDDLE);
                // The middle is at 41.5, so the disc is solid up to 40.5 and fades out over the
                // last pixel. The dark ground turns to the rim's colour between 36.5 and 37.5,
                // which leaves a rim about four pixels wide.
                const float edge = std::clamp(MIDDLE - away, 0.0f, 1.0f);
                picture.set_colour(
                    x, y,
                    hex("2a2135").mixed(hex("f0b429"), std::clamp(away - MIDDLE + 5, 0.0f, 1.0f)).with_alpha(edge));
            }
        return Texture::make(std::move(picture));
    }();
    return disc;
}

}  // namespace

// The size holds half widths in x and z but the full height in y, as _update measures it. An
// unlisted status gives an empty list.
PieceList StatusMarks::pieces_of(std::string_view status, const glm::vec3& size) {
    for (const auto& shape : SHAPES)
        if (shape.status == status) return shape.around(colour_of(status), size);
    return {};
}

// Only these two put something overhead, so only they push the badge higher.
float StatusMarks::room_of(std::string_view status) {
    return status == Statuses::HEARTY || status == Statuses::STRANDED ? OVERHEAD : 0;
}

// --- On a body ---

StatusMarks::StatusMarks() : Node3D(std::string(NAME)) {}

StatusMarks* StatusMarks::of(const Node& body) { return body.child<StatusMarks>(NAME); }

bool StatusMarks::disguise(const Node& body) {
    const StatusMarks* const marks = of(body);
    return marks && marks->child(DISGUISE);
}

// The body is changed even when no status is left, because that call is what shows hidden parts
// again and takes off the tint and the stillness. The marks are then freed at once, so a pointer
// from an earlier call must not be kept. Returns null when there are no statuses.
StatusMarks* StatusMarks::apply(EntityNode& body, const Statuses& statuses, bool is_local, float row_fade) {
    _change(body, statuses, is_local, row_fade);
    StatusMarks* marks = of(body);
    if (statuses.empty()) {
        if (marks) marks->free_now();
        return nullptr;
    }
    if (!marks) marks = &body.make<StatusMarks>();
    marks->_update(body, statuses);
    return marks;
}

// What they do to the body itself. Parts of it that have come since are disguised as well.
void StatusMarks::_change(EntityNode& body, const Statuses& statuses, bool is_local, float row_fade) {
    body.set_hidden(HiddenBy::UNSEEN, !SpellLooks::drawn(statuses, is_local));
    const bool is_disguised = statuses.holds(Statuses::DISGUISED);
    // The marks node is left out, or the disguise that it holds would vanish along with the body.
    // Each reason for hiding has its own flag, so ending a disguise does not reveal a body that is
    // unseen.
    for (const auto& part : body.children())
        if (part->name() != NAME) part->set_hidden(HiddenBy::DISGUISE, is_disguised);
    if (is_local) body.set_fade(SpellLooks::fade_for(statuses, true, row_fade));
    if (auto* const walker = body.offers<Paced>()) walker->set_held_still(statuses.holds(Statuses::FROZEN));
    if (auto* const swimmer = body.offers<Flops>()) swimmer->set_flopping(statuses.holds(Statuses::STRANDED));
    if (auto* const coat = body.offers<Tinted>()) coat->set_tint(TintLooks::tint_of(statuses));
}

void StatusMarks::_update(const EntityNode& body, const Statuses& statuses) {
    const std::string key = SpellLooks::marks_key(statuses);
    const glm::vec2 half = body.body_half();
    const float aloft = body.aloft();
    const glm::vec3 size(half.x, body.body_top() - aloft, half.y);
    // The size is compared with the one last built for, not with the last update, so slow growth
    // adds up until it passes the limit and is drawn.
    if (key != _drawn || glm::distance(size, _size) > SAME_SIZE) {
        _drawn = key;
        _size = size;
        _ahead = body.body_ahead();
        _rebuild(statuses);
    }
    // A disguise has neither of the two nodes, so there is nothing to place.
    if (!_over) return;
    _around->set_position({0, aloft, _ahead});
    _over->set_position({0, body.room_above(), 0});
}

void StatusMarks::_rebuild(const Statuses& statuses) {
    while (!children().empty()) children().back()->free_now();
    _room = 0;
    _badge = false;
    // Both pointers led to children that have just been freed, so they must be cleared before the
    // early return below. Null also tells the other methods that the body is disguised.
    _around = _over = nullptr;
    // A disguise replaces everything: no pieces, overhead things or badge are made, since they
    // would give it away.
    if (const std::string kind = SpellLooks::disguise_of(statuses); !kind.empty()) {
        add(StandIn::model_or_stand_in(StandIn::has_model(kind) ? kind : std::string(SpellLooks::DISGUISE_FALLBACK)))
            .set_name(std::string(DISGUISE));
        return;
    }
    _around = &make<Node3D>("Around");
    _over = &make<Node3D>("Overhead");
    PieceList all;
    // Slowness is built separately, because its goo must stay on the ground while _around is
    // lifted to the height at which the body flies.
    for (const Status& status : statuses)
        if (status.id != Statuses::SLOWED) SpellPieces::add(all, pieces_of(status.id, _size));
    if (!all.empty()) _around->make<Pieces>(std::move(all));
    if (statuses.holds(Statuses::SLOWED)) {
        make<Pieces>(pieces_of(Statuses::SLOWED, _size));  // on the ground
        Node3D& shell = _around->add(Models::make(SHELL, SHELL_BROWN));
        shell.set_scale(1.25f * _size.y);
        // _around already stands _ahead in front, so subtracting _ahead cancels that and leaves
        // the shell at -0.17 of the height, measured from the body's own middle.
        shell.set_position({0, 0.38f * _size.y, -0.17f * _size.y - _ahead});  // on its back
    }
    // Must come before the badge is added, which is placed at this height. The largest need
    // counts, not the sum, as only one thing is shown overhead.
    for (const Status& status : statuses) _room = std::max(_room, room_of(status.id));
    // The heart wins when both hold. It rises and sinks in 1.4 seconds and turns once in 3, as two
    // loops that run independently.
    if (statuses.holds(Statuses::HEARTY)) {
        Node3D& heart = _over->add(Models::make(HEART, HEART_RED));
        heart.set_scale(1.5f);
        heart.tween()
            ->from_to(Drive::position(heart, Drive::Axis::Y), 0.0f, 0.1f, 0.7, Curve::SINE_IN_OUT)
            .then()
            .from_to(Drive::position(heart, Drive::Axis::Y), 0.1f, 0.0f, 0.7, Curve::SINE_IN_OUT)
            .loop();
        heart.tween()->from_to(Drive::turn(heart, Drive::Axis::Y), 0.0f, 2 * PI, 3).loop();
    } else if (statuses.holds(Statuses::STRANDED)) {
        _over->make<Pieces>(PieceList{
            swings(Piece(Piece::DROP, colour_of(Statuses::STRANDED), {}, 0.2f), {0, 0.15f, 0}, {0, 0.35f, 0}, 0.4f)});
    }
    _add_badge(statuses);
}

// Of the one that matters most: over everything, and of one size from near and far.
void StatusMarks::_add_badge(const Statuses& statuses) {
    const StatusLook* shown = nullptr;
    // The order of status_looks is the order of importance: the first look that has a positive kw
    // and is held wins, and later ones are passed over.
    for (const StatusLook& look : SpellLooks::status_looks())
        if (!shown && look.kw > 0 && statuses.holds(look.id)) shown = &look;
    if (!shown) return;
    _badge = true;
    const Element& element = *GroundTypes::element_of(shown->kw);
    const auto put = [this](std::shared_ptr<Texture> picture, float size, int priority) {
        SignLook look;
        look.pixel = BADGE_PIXEL * size;
        // Dividing by the size cancels the smaller pixel, so both pictures share a centre: 46 for
        // the disc, and 46 / 0.8 = 57.5 at 0.8 of the pixel for the model, which is 46 again.
        look.offset = {0, (BADGE_SIDE / 2.0f + 4) / size};
        look.constant_size = look.over_all = true;
        look.priority = priority;
        _over->make<WorldPicture>(std::move(picture), look).set_position({0, _room, 0});
    };
    // The disc has the lower priority so that the model is drawn on top of it.
    put(badge_disc(), 1, 13);
    put(ModelStill::request(*this, element.model, Colour::from_hex(element.colour).value_or(Colour()), BADGE_SIDE),
        0.8f, 14);
}

void StatusMarks::flash_shield() {
    const bool is_disguised = !_over;
    // The key of the last build tells whether a shield is showing, so no statuses have to be
    // passed in.
    if (is_disguised || _drawn.find(Statuses::SHIELDED) == std::string::npos) return;
    PieceList skin = pieces_of(Statuses::SHIELDED, _size);
    Piece& flash = skin.front();
    flash.colour = {1, 1, 1, 0.95f};
    // The flash begins at the shield's own size and grows by 8% while it fades, both in 0.2
    // seconds. The lasting shield is left as it is.
    flash.grows(flash.size.from * 1.08f, 0.2f, Curve::QUAD_OUT).fades_out(0.2f);
    _around->make<Pieces>(std::move(skin));
}
