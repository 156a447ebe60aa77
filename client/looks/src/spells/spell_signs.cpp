/*
 * Puts the pictures of spells together from a sign, a ring, a mark and eyes, and keeps one pair of
 * textures for each combination. parts_of chooses the parts from the spell's row, keep finds or
 * starts the entry for them, and Kept::make reads the pictures at once or fetches far ones first.
 * make_ahead does the near ones in steps; while that work lives, keep hands out textures that are
 * still empty and does not make them itself. Icons are shared, so whoever holds one sees the
 * picture as soon as it is filled in.
 */
#include "client/spells/spell_signs.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <optional>

#include "client/spells/spell_words.h"
#include "client/theme/tev_ui.h"
#include "core/far_file.h"
#include "core/files.h"
#include "core/lists.h"
#include "core/text.h"
#include "rules/spells/spells.h"
#include "scene/texture.h"
#include "scene/work.h"

namespace {

using SpellSigns::Icon;
using SpellSigns::Parts;
using Lies = Parts::Lies;

const Colour FOUND_RING = hex("e0975a");

// Gives a pointer into the static table, or null for an unknown key: key_colour then falls back to
// a line colour, while thing_parts leaves the ring away.
const Colour* known_colour(std::string_view cast_key) {
    static const std::pair<std::string_view, Colour> COLOURS[] = {
        {"attack", TevUI::PINK},        {"defence", TevUI::SKY},
        {"tower", TevUI::GOLD},         {"create-life", TevUI::LEAF_BRIGHT},
        {"disguise", hex("c79bea")},    {"builder", FOUND_RING},
        {"nature", hex("c2d65a")},      {"terraforming", hex("c9a06a")},
        {"transform", hex("5ccfc0")},   {"sources", hex("e0623f")},
        {"spawn-points", hex("5a9be0")}};
    for (const auto& [key, colour] : COLOURS)
        if (key == cast_key) return &colour;
    return nullptr;
}

// --- Its pictures ---

std::string path_of(std::string_view name) { return Text::format("ui/signs/%s.png", name); }
// A far file counts as existing although it has yet to be fetched; a name that passes here may not
// be readable yet.
bool exists(const std::string& name) {
    return !name.empty() && (GameFiles::exists(path_of(name)) || is_far_file(path_of(name)));
}

constexpr const char* EYES = "mark-eyes";

// Those that have to be fetched first.
std::vector<std::string> far_pictures_of(const Parts& parts) {
    std::vector<std::string> far;
    for (const std::string& name : {parts.sign, parts.mark, std::string(parts.lies == Lies::WITH_EYES ? EYES : "")})
        if (!name.empty() && is_far_file(path_of(name))) far.push_back(path_of(name));
    return far;
}

// Nothing both when the file is absent and when it is no readable picture.
std::optional<Picture> read(const std::string& name) {
    const auto file = GameFiles::read(path_of(name));
    return file ? Picture::read(*file) : std::nullopt;
}

std::string thing_mark_name(std::string_view kind) { return Text::format("mark-thing-%s", kind); }
std::string thing_still_name(std::string_view kind) { return Text::format("things/%s", kind); }
std::string form_mark_name(std::string_view kind) { return Text::format("forms/%s", kind); }

// Over the one that the picture has.
void lay_ring(Picture& on, const Colour& colour) {
    // Measured on a sign 64 wide and scaled from there: at 128 the radius is 59 and half the
    // ring's width 3.6.
    const float unit = static_cast<float>(on.width()) / 64, radius = 29.5f * unit, half = 1.8f * unit;
    const glm::vec2 middle = glm::vec2(on.width(), on.height()) / 2.0f;
    for (int y = 0; y < on.height(); ++y)
        for (int x = 0; x < on.width(); ++x) {
            // The 0.5 takes the middle of the pixel; away is then its distance from the middle
            // line of the ring.
            const float away = std::abs(glm::distance(glm::vec2(x, y) + 0.5f, middle) - radius);
            // Softens the edge over one pixel: full up to half - 0.5, one half at the edge itself
            // and nothing from half + 0.5 on.
            const float share = std::clamp(half - away + 0.5f, 0.0f, 1.0f);
            if (share <= 0) continue;
            const Colour was = on.colour(x, y);
            // The larger alpha stays, so the soft edge never makes a hole in a sign that is solid
            // there, yet shows on empty ground.
            on.set_colour(x, y, was.mixed(colour, share).with_alpha(std::max(was.a, share)));
        }
}

void lay_mark(Picture& on, const Picture& mark, Lies lies) {
    // One row for each value of Lies, in the order of the enum, since the value is the index. The
    // first row on a sign 128 wide gives a mark 54 wide with its corner at (0, 74).
    const struct {
        float share;  // of the sign's side
        glm::vec2 middle;
    } places[] = {{0.42f, {0.21f, 0.79f}},
                  {0.68f, {0.5f, 0.42f}},
                  {0.74f, {0.5f, 0.5f}},
                  {0.9f, {0.5f, 0.5f}},
                  {0.9f, {0.5f, 0.5f}}};
    const auto& place = places[static_cast<std::size_t>(lies)];
    const auto whole = static_cast<float>(on.width());
    const int side = static_cast<int>(std::lround(place.share * whole));
    const glm::ivec2 at(glm::round(place.middle * whole - static_cast<float>(side) / 2));
    on.blend(mark.resized(side, side), at.x, at.y);
}

// The small picture is made from whole, because sign has been moved from by then. Multiplying
// before dividing matters with whole numbers: 128 * 7 / 16 is 56, while 7 / 16 alone would be 0.
struct Sizes {
    Picture whole, small;
    explicit Sizes(Picture sign) : whole(std::move(sign)) {
        const auto less = [](int side) { return side * 7 / 16; };
        small = whole.resized(less(whole.width()), less(whole.height()));
    }
};

// The order is the layering: ring on the sign, mark over the ring, eyes over all. Without the sign
// the result is an empty picture; a mark or eyes that cannot be read are left out.
Picture put_together(const Parts& parts) {
    std::optional<Picture> sign = read(parts.sign);
    if (!sign) return {};
    if (parts.ring.a > 0) lay_ring(*sign, parts.ring);
    if (const auto mark = parts.mark.empty() ? std::nullopt : read(parts.mark)) lay_mark(*sign, *mark, parts.lies);
    if (parts.lies == Lies::WITH_EYES)
        if (const auto eyes = read(EYES)) sign->blend(eyes->resized(sign->width(), sign->height()), 0, 0);
    return *std::move(sign);
}

// --- One texture for each ---

std::string key_of(const Parts& parts) {
    // Everything in Parts that changes the picture has to be in the key, or two different signs
    // would share one texture.
    return Text::format("%s+%s+%s+%d", parts.sign, parts.mark, parts.ring.to_hex(true), parts.lies);
}

// The two textures of one combination. They exist from the start without a picture, so that icons
// can be given out before the picture is ready.
struct Kept {
    Icon sign = empty(Texture::Sampling::MIPMAPPED), small = empty(Texture::Sampling::LINEAR);
    std::size_t on_the_way = 0;  // pictures that are being fetched for it

    void make(const Parts& parts) {
        const std::vector<std::string> far = far_pictures_of(parts);
        if (far.empty()) return fill(Sizes(put_together(parts)));
        // keep calls this again each time the sign is asked for while it is empty; the files must
        // not be requested again on each of those calls.
        if (on_the_way > 0) return;
        // The full count is set before the first request. Counted up along the way, it could reach
        // zero early if a file came at once, and the sign would be made without the rest.
        on_the_way = far.size();
        for (const std::string& path : far)
            bring_far_file(path, [this, parts] {
                // Only the last file to arrive sets off the making. The callback holds this, so
                // the entry must stay where it is until then.
                if (--on_the_way == 0) fill(Sizes(put_together(parts)));
            });
    }

    void fill(Sizes made) const {
        small->set_picture(std::move(made.small));
        sign->set_picture(std::move(made.whole));
    }

private:
    static Icon empty(Texture::Sampling sampling) {
        const auto texture = std::make_shared<Texture>();
        texture->sampling = sampling;
        return texture;
    }
};

// Entries are never erased, and a std::map does not move them when others are added. The pointers
// that keep returns and the callbacks of make rely on that.
std::map<std::string, Kept>& kept() {
    static std::map<std::string, Kept> all;
    return all;
}

// Being weak, it runs out by itself when that work is finished or dropped, and keep then makes the
// missing signs on demand.
std::weak_ptr<char> coming;  // held by the work that makes them

// Nothing when there is no such picture.
Kept* keep(const Parts& parts) {
    const std::string key = key_of(parts);
    const auto known = kept().find(key);
    if (known == kept().end() && !exists(parts.sign)) return nullptr;
    Kept& one = known == kept().end() ? kept()[key] : known->second;
    // An entry that is still empty gets another try at each call, except while make_ahead is at
    // work. The caller then receives the empty texture, which is filled later.
    if (one.sign->empty() && coming.expired()) one.make(parts);
    return &one;
}

Icon icon(std::string name) {
    const Kept* const picture = keep({.sign = std::move(name)});
    return picture ? picture->small : nullptr;
}

Parts tower_parts(const SpellRow& spell) {
    constexpr std::string_view SHOW_THEMSELVES[] = {"lightning-tower", "blocking-tower"};
    std::string material = spell.sign_material;
    // The row's own sign_material comes first, then the material of the tower it builds, then
    // stone.
    if (material.empty()) material = spell.tower ? spell.tower->material : "stone";
    Parts parts{.sign = Text::format("spell-%s", spell.sign), .mark = Text::format("mark-tower-%s", material)};
    // Towers outside the list get a gold ring and a mark of their material. Those in it have no
    // ring, and in stone no mark either: a stone "lightning-tower" is the bare sign.
    if (!holds(SHOW_THEMSELVES, spell.sign))
        parts.ring = TevUI::GOLD;
    else if (material == "stone")
        parts.mark.clear();
    return parts;
}

bool is_picture_of_thing(const SpellRow& spell) {
    constexpr std::string_view SIGNS[] = {"found", "sources", "spawn-points"};
    return spell.makes && !spell.makes->kind.empty() && holds(SIGNS, spell.sign);
}

Parts thing_parts(const SpellRow& spell) {
    constexpr std::string_view BUSH = "round-bush";
    constexpr std::string_view HAVE_EYES[] = {"mud-monster"};  // of their own
    const SpellEffect& effect = spell.effect;
    // Disguises are settled before anything else. One without a kind is shown as a bush, and kinds
    // that have eyes already do not get a second pair.
    if (effect.status == "disguised") {
        const std::string_view kind = effect.kind.empty() ? BUSH : effect.kind;
        return {"spell-disguise", thing_mark_name(kind), holds(HAVE_EYES, kind) ? Lies::WHOLE : Lies::WITH_EYES};
    }
    if (!spell.becomes.empty() && spell.becomes != "player")
        return {"spell-transform", form_mark_name(spell.becomes), Lies::FORM};
    Parts parts{.sign = Text::format("spell-%s", spell.sign)};
    if (!is_picture_of_thing(spell)) return parts;
    const std::string drawn = thing_mark_name(spell.makes->kind);
    const bool is_found = spell.sign == "found";
    // A found thing prefers the mark drawn for it and takes the still when there is none; sources
    // and spawn points take the still in any case.
    parts.mark = is_found && exists(drawn) ? drawn : thing_still_name(spell.makes->kind);
    parts.lies = is_found ? Lies::OVER : Lies::FORM;
    const Colour* const colour = known_colour(spell.category);
    // The picture has a ring of FOUND_RING already, so only another colour has to be laid over it.
    if (is_found && colour && *colour != FOUND_RING) parts.ring = *colour;
    return parts;
}

// An area shares the mark of a burst. No delivery gives an empty name, which exists refuses, so
// that icon returns null.
std::string mark_name(Delivery delivery) {
    if (delivery == Delivery::NONE) return "";
    return Text::format("mark-%s", word_of(delivery == Delivery::AREA ? Delivery::BURST : delivery));
}

// The first fitting spell in the order of the table lends its sign; null when none fits.
Icon first_with(const std::function<bool(const SpellRow&)>& wanted) {
    const auto& all = Spells::all();
    const auto spell = std::find_if(all.begin(), all.end(), wanted);
    return spell == all.end() ? nullptr : SpellSigns::sign_of(spell->id);
}

}  // namespace

Colour SpellSigns::key_colour(std::string_view cast_key) {
    const Colour* const colour = known_colour(cast_key);
    return colour ? *colour : TevUI::LINE;
}

Colour SpellSigns::colour_of(std::string_view spell) { return key_colour(Spells::spell_of(spell).category); }

Parts SpellSigns::parts_of(std::string_view spell) {
    const SpellRow& row = Spells::spell_of(spell);
    return row.category == "tower" ? tower_parts(row) : thing_parts(row);
}

Icon SpellSigns::sign_of(std::string_view spell) {
    // Asked before parts_of, which needs a row to read. The placeholder stands in for unknown
    // spells and absent pictures, but not for a sign still on its way: that comes as an empty
    // texture.
    const Kept* const own = Spells::has_spell(spell) ? keep(parts_of(spell)) : nullptr;
    return own ? own->sign : placeholder();
}

Icon SpellSigns::small_sign_of(std::string_view spell) {
    const Kept* const own = Spells::has_spell(spell) ? keep(parts_of(spell)) : nullptr;
    return own ? own->small : placeholder();
}

Icon SpellSigns::mark_of(std::string_view spell) { return icon(mark_name(SpellWords::delivery_mark(spell))); }

Icon SpellSigns::sign_of_status(std::string_view status) {
    // An empty status must fit nothing, or it would find the first spell whose effect has no
    // status.
    return first_with([status](const SpellRow& spell) { return spell.effect.status == status && !status.empty(); });
}

Icon SpellSigns::sign_of_disguise(std::string_view kind) {
    const Icon own = first_with(
        [kind](const SpellRow& spell) { return spell.effect.status == "disguised" && spell.effect.kind == kind; });
    return own ? own : sign_of_status("disguised");
}

Icon SpellSigns::nature_mark(std::string_view nature) { return icon(Text::format("nature-%s", nature)); }
Icon SpellSigns::catalyst_mark() { return icon("mark-terra-crystal"); }
Icon SpellSigns::book() {
    const Kept* const picture = keep({.sign = "book"});
    return picture ? picture->sign : nullptr;
}

Icon SpellSigns::placeholder() {
    static const Icon sign = [] {
        constexpr int SIDE = 128;
        constexpr float DISC = 57, RING = 63;
        Picture picture(SIDE, SIDE);
        for (int y = 0; y < SIDE; ++y)
            for (int x = 0; x < SIDE; ++x) {
                // With 128 pixels the middle lies at 63.5, between two of them, so that the disc
                // is even on all sides. Pixels beyond RING stay as they were.
                const float away = glm::distance(glm::vec2(x, y), glm::vec2((SIDE - 1) / 2.0f));
                if (away <= RING) picture.set_colour(x, y, away <= DISC ? TevUI::PLUM : TevUI::LINE);
            }
        return Texture::make(std::move(picture), Texture::Sampling::MIPMAPPED);
    }();
    return sign;
}

void SpellSigns::make_ahead(Node& owner) {
    struct Ahead {
        std::vector<std::pair<Kept*, Parts>> wanted;
        std::vector<Sizes> made;
    };
    const auto held = std::make_shared<char>();
    // Set before the loop that calls keep: with coming alive, keep only creates the empty entries
    // there and does not make every sign on the spot.
    coming = held;
    Ahead all;
    std::vector<Parts> parts = {{.sign = "book"}, {.sign = "mark-terra-crystal"}};
    for (const std::string& nature : Spells::circle()) parts.push_back({.sign = Text::format("nature-%s", nature)});
    for (const SpellRow& spell : Spells::all()) {
        // Spells with equal parts share one entry, so the parts are listed once.
        add_once(parts, parts_of(spell.id));
        if (const std::string mark = mark_name(SpellWords::delivery_mark(spell.id)); !mark.empty())
            add_once(parts, Parts{.sign = mark});
    }
    // Signs that need far files are left out, since a step cannot wait for them; keep fetches them
    // when they are asked for after this work.
    for (const Parts& one : parts)
        if (Kept* const sign = keep(one); sign && sign->sign->empty() && far_pictures_of(one).empty())
            all.wanted.emplace_back(sign, one);
    // The step below takes a wanted entry before it checks for an end, so it must not start with
    // none. held goes with this return, and coming runs out.
    if (all.wanted.empty()) return;
    // The step makes one picture each time, with the number already made as its index, and returns
    // true while more remain. It carries held, which keeps coming alive as long as the work
    // exists.
    work_in_steps<Ahead>(
        owner, std::move(all),
        [held](Ahead& work) {
            work.made.emplace_back(put_together(work.wanted[work.made.size()].second));
            return work.made.size() < work.wanted.size();
        },
        [](Ahead& work) {
            // Entries that got their picture in the meantime are not filled again.
            for (std::size_t i = 0; i < work.made.size(); ++i)
                if (work.wanted[i].first->sign->empty()) work.wanted[i].first->fill(std::move(work.made[i]));
        });
}

// Lists each form and thing once. A thing is wanted only when it has no mark drawn for it, whereas
// forms are always wanted.
SpellSigns::Stills SpellSigns::stills_wanted() {
    Stills wanted;
    for (const SpellRow& spell : Spells::all()) {
        if (!spell.becomes.empty() && spell.becomes != "player")
            add_once(wanted.forms, spell.becomes);
        else if (spell.effect.empty() && is_picture_of_thing(spell) && !exists(thing_mark_name(spell.makes->kind)))
            add_once(wanted.things, spell.makes->kind);
    }
    return wanted;
}
