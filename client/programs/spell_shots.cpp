// Casts every spell on a meadow, and saves strips of what players see of it, from the game's own camera and near:
//   spell_shots --to=folder --only=fireball,marks --night --zoom=0.5
#include <algorithm>
#include <cmath>
#include <functional>

#include "client/area/arrival.h"
#include "client/area/entities.h"
#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/session/account_session.h"
#include "client/sky/sky_look.h"
#include "client/stage/model_still.h"
#include "client/stage/shot_rigs.h"
#include "client/stage/shot_run.h"
#include "client/stage/shot_scene.h"
#include "core/arguments.h"
#include "rules/spells/brew_rules.h"

namespace {

constexpr int WIDTH = 1280, HEIGHT = 720, ACROSS = 3;
// The middle part of a 1280 by 720 picture, from (380, 130) to (900, 490). Three of them side by
// side make a strip 1560 pixels wide.
constexpr PixelRect CUT{380, 130, 520, 360};
constexpr int SIDE = 24, GRASS = 2;
// Both stand in one row, five cells apart, with the target to the east. cast() counts on this: it
// always tells "east", and its paths step along x only.
constexpr Cell CASTER{9, 12}, TARGET{14, 12};

// What _news() tells the client about one entity. A change here is seen only after the next news.
struct Body {
    std::string id, kind = "player";
    Cell cell;
    Value statuses = Value::array();
    int hp = 20;
};

class Meadow {
public:
    Meadow(ShotDevice& device, bool night) : _scene(device) {
        _client.scene->show_in(_scene.world);
        _scene.scene.sockets_due.connect([this] {
            // The whole list is told again every sixth frame, so changes in bodies reach the
            // client even when settle() isn't called.
            if (++_count % 6 == 0) _news();
            _client.frame(ShotScene::FRAME);
        });
        // After the player's own view.
        _scene.scene.camera_due.connect([this](double) { ShotRigs::chase(_client.scene->camera(), _focus, _zoom); });
        if (night) _client.sky->atmosphere().pose(Atmosphere::Pose{5.8, 6.4, 500});
        // The player stands in a corner and is not in bodies; the spells shown are cast by others,
        // as seen from outside.
        _client.me.id = "me";
        _client.me.cell = {1, 1};
        Value ground = Value::array();
        // One entry for each cell, 24 * 24 = 576, to match the width and height told below.
        for (int i = 0; i < SIDE * SIDE; ++i) ground.push(GRASS);
        // Comes before any area_update, because it tells the area in which the entities of the
        // news stand. Its entityId is the id given to the player above.
        tell("hello_ack", Value::object({{"entityId", "me"},
                                         {"sky", Value::object({{"mode", "cycle"}})},
                                         {"area", Value::object({{"areaId", "meadow"},
                                                                 {"width", SIDE},
                                                                 {"height", SIDE},
                                                                 {"rules", Value::array({"harm"})},
                                                                 {"ground", ground}})}}));
        _client.sky->atmosphere().set_enabled(night);  // else it is the plain day of a painted sky
        pass(1);
    }

    std::vector<Body> bodies = {{"ada", "player", CASTER}, {"ben", "player", TARGET}};

    // Hands the message straight to the client's own handlers, so no server is needed and the
    // moment of each event is exact.
    void tell(const std::string& type, const Value& payload) { _client.game.messages.tell(type, payload); }
    void pass(double seconds) { _scene.pass(seconds); }
    // Pictures of what is being made ready come too.
    void settle() {
        // Told at once instead of waiting for the sixth frame, so that a message right after
        // settle() can name bodies that were just added.
        _news();
        pass(0.5);
        for (int i = 0; i < 12; ++i) _scene.frame(ShotScene::FRAME, true);
    }
    Picture shoot(const glm::vec3& focus, float zoom) {
        // Only stored here: the camera is placed in camera_due, while the frame is made. Until the
        // next call, the frames of pass() go on using these values.
        _focus = focus;
        _zoom = zoom;
        return _scene.shoot(ShotScene::FRAME);
    }

    // Tells the client that a spell was cast, with the data taken from the spell's row. Both ids
    // must be in bodies.
    void cast(const std::string& spell, const EntityId& by = "ada", const EntityId& at = "ben") {
        const SpellRow& row = Spells::spell_of(spell);
        const Body &caster = _body(by), &target = _body(at);
        Value shots = Value::array();
        // Only a spell with a creature may have several shots; land() counts in the same way, so
        // that every shot told here also lands.
        const int count = row.effect.creature.empty() ? 1 : row.effect.count.value_or(1);
        // Other deliveries, such as "self", get an empty list of shots.
        for (int i = 0; i < count && (row.delivery == "ahead" || row.delivery == "homing"); ++i) {
            Value shot = Value::object({{"shot", i}});
            // A homing shot names whom it follows, while a shot ahead needs its cells written out.
            if (row.delivery == "homing") {
                shot.set("targetId", at);
            } else {
                Value& path = shot.set("path", Value::array());
                // Leaves out the caster's own cell and ends with the target's column: from x 9 to
                // 14 the path has 10, 11, 12, 13 and 14.
                for (Cell cell = caster.cell; cell.x != target.cell.x;) {
                    cell.x += target.cell.x > cell.x ? 1 : -1;
                    // Several shots fan out once they are more than two cells away. With three
                    // shots the offsets are -1, 0 and 1: the first one keeps y 12 at x 10 and 11,
                    // then has y 11 from x 12 on. A single shot stays in its row.
                    path.push(Value::object(
                        {{"x", cell.x},
                         {"y", cell.y + (i - (count - 1) / 2) * (std::abs(cell.x - caster.cell.x) > 2)}}));
                }
            }
            shots.push(shot);
        }
        // The castId is made of spell and caster, and land() builds it again from the same two, so
        // both calls need the same "by" to belong together.
        tell("spell_cast", Value::object({{"castId", spell + by},
                                          {"spellId", spell},
                                          {"casterId", by},
                                          {"delivery", row.delivery},
                                          {"x", caster.cell.x},
                                          {"y", caster.cell.y},
                                          {"facing", "east"},
                                          {"speed", row.effect.speed.value_or(8)},
                                          {"radius", row.effect.radius.value_or(3)},
                                          {"shots", shots}}));
    }
    // Tells where the shots of a cast end: all of them on the cell of "at", whatever path they
    // were given.
    void land(const std::string& spell, const Value& hits, const EntityId& by = "ada", const EntityId& at = "ben") {
        const Cell& cell = _body(at).cell;
        const int count =
            Spells::spell_of(spell).effect.creature.empty() ? 1 : Spells::spell_of(spell).effect.count.value_or(1);
        // Only the first shot carries the hits, otherwise a spell with three shots would show its
        // harm three times.
        for (int i = 0; i < count; ++i)
            tell("spell_landed", Value::object({{"castId", spell + by},
                                                {"spellId", spell},
                                                {"shot", i},
                                                {"x", cell.x},
                                                {"y", cell.y},
                                                {"hits", i == 0 ? hits : Value::array()}}));
    }
    // Makes a hit out of what the spell's effect really has: fields without a value are left out
    // rather than told as 0, and fractions of damage or healing are cut off.
    static Value hit_of(const std::string& spell, const EntityId& on) {
        const SpellEffect& effect = Spells::spell_of(spell).effect;
        Value hit = Value::object({{"entityId", on}});
        if (effect.damage) hit.set("damage", static_cast<int>(*effect.damage));
        if (effect.heal) hit.set("healed", static_cast<int>(*effect.heal));
        if (!effect.status.empty()) hit.set("status", effect.status);
        return hit;
    }
    Body& body(const EntityId& id) { return _body(id); }

private:
    Body& _body(const EntityId& id) {
        // The id must be in bodies, because what is found is used without a check. A strip that
        // renames or clears bodies has to ask for the new ids afterwards.
        return *std::find_if(bodies.begin(), bodies.end(), [&](const Body& body) { return body.id == id; });
    }
    void _news() {
        // The full list each time, not the changes: a body taken out of bodies is simply absent
        // from the next news.
        Value rows = Value::array();
        for (const Body& body : bodies)
            rows.push(Value::object({{"entityId", body.id},
                                     {"kind", body.kind},
                                     {"seed", body.id},
                                     {"displayName", body.id},
                                     {"x", body.cell.x},
                                     {"y", body.cell.y},
                                     {"layer", 0},
                                     {"hp", body.hp},
                                     {"hpMax", 20},
                                     {"statuses", body.statuses}}));
        tell("area_update", Value::object({{"entities", rows}}));
    }
    ShotScene _scene;
    AccountSession _session;
    // Built from _session, so it must stay declared after it; it is also destroyed before the
    // session and the scene that it uses.
    ClientMain _client{_session};
    glm::vec3 _focus{0};
    float _zoom = 1;
    int _count = 0;
};

struct Strip {
    std::string name;
    // Also sets how many pictures there are. Each wait runs on from the picture before: 0.05, 0.2
    // and 0.25 give pictures at about 0.05, 0.25 and 0.5 seconds.
    std::vector<double> waits;  // before each picture
    glm::vec3 focus;
    // Called before every picture with its index from 0, so a strip that acts only once has to
    // return for the later ones.
    std::function<void(Meadow&, int picture)> play;  // before the wait
    bool whole = false;                              // the pictures are shown whole
};

// The cell's y becomes the world's z, as the height is the middle value: CASTER is (9, 0, 12), and
// BETWEEN comes out as (11.5, 0, 12).
glm::vec3 at(const Cell& cell) { return {cell.x, 0, cell.y}; }
const glm::vec3 BETWEEN = (at(CASTER) + at(TARGET)) / 2.0f;

Value status(const char* id, double amount = 0, const Value& data = Value()) {
    return Value::object({{"id", id}, {"left", 9000}, {"amount", amount}, {"data", data}});
}

// Builds the list of strips without playing any; the functions run later from main(). They outlive
// this function's variables, so what they need is captured by value.
std::vector<Strip> strips() {
    std::vector<Strip> all;
    for (const SpellRow& spell : Spells::all()) {
        // Spells of other categories get no strip from this loop; some of them are shown by strips
        // of their own further down.
        if (spell.category != "attack" && spell.category != "defence") continue;
        const std::string& id = spell.id;
        const bool flies = spell.delivery == "ahead" || spell.delivery == "homing";
        // A spell on oneself has to hit its caster, so that the landing and its marks appear on
        // "ada".
        const EntityId on = spell.delivery == "self" ? "ada" : "ben";
        all.push_back({id,
                       flies ? std::vector<double>{0.05, 0.2, 0.25, 0.13, 0.12, 0.3}
                             : std::vector<double>{0.05, 0.15, 0.15, 0.15, 0.2, 0.3},
                       BETWEEN, [id, flies, on](Meadow& place, int picture) {
                           if (picture == 0) place.cast(id);
                           // A flying spell lands just before the fourth picture, after 0.05 + 0.2
                           // + 0.25 = 0.5 seconds, so three pictures show the flight and three the
                           // hit. Any other spell lands in the same moment as it is cast.
                           if (picture == (flies ? 3 : 0))
                               place.land(id, Value::array({Meadow::hit_of(id, on)}), "ada", on);
                       }});
    }
    // Each row becomes one body wearing these statuses. The last row wears many at once, to show
    // how they look together, but not "invisible" or "disguised", which stand alone.
    const struct {
        const char* name;
        std::vector<Value> worn;
    } marks[] = {
        {"frozen", {status("frozen")}},
        {"slowed", {status("slowed", 0.5)}},
        {"swift", {status("swift", 1.5)}},
        {"vigour", {status("vigour", 2)}},
        {"hearty", {status("hearty", 10)}},
        {"shielded", {status("shielded", 12)}},
        {"rebound", {status("rebound")}},
        {"invisible", {status("invisible")}},
        {"tinted", {status("tinted", 0, Value::object({{"kw", 22}}))}},
        {"disguised", {status("disguised", 0, Value::object({{"kind", "round-bush"}}))}},
        {"everything",
         {status("frozen"), status("slowed", 0.5), status("swift", 1.5), status("vigour", 2), status("hearty", 10),
          status("shielded", 12), status("rebound"), status("tinted", 0, Value::object({{"kw", 30}}))}},
    };
    // The array is copied into a vector inside the function, since the array itself is gone when
    // strips() returns.
    all.push_back({"marks",
                   {0.4, 0.3},
                   at({12, 12}),
                   [marks = std::vector(std::begin(marks), std::end(marks))](Meadow& place, int picture) {
                       if (picture > 0) return;
                       place.bodies.clear();
                       int i = 0;
                       for (const auto& mark : marks) {
                           // Six in a row, two cells apart, with rows three cells apart: number 7
                           // stands at (7 + 1 * 2, 10 + 1 * 3) = (9, 13). The reference is good
                           // only until the next emplace_back, which may move the bodies.
                           Body& body =
                               place.bodies.emplace_back(Body{mark.name, "player", {7 + i % 6 * 2, 10 + i / 6 * 3}});
                           for (const Value& one : mark.worn) body.statuses.push(one);
                           ++i;
                       }
                       // Only after the loop, so that one message brings all the bodies with their
                       // statuses.
                       place.settle();
                   },
                   true});
    all.push_back({"creatures",
                   {0.4, 0.3},
                   at({12, 12}),
                   [](Meadow& place, int picture) {
                       if (picture > 0) return;
                       place.bodies.clear();
                       const char* const kinds[] = {"frog", "fire-hound", "narwhal", "stone-golem", "earth-dragon"};
                       const char* const worn[] = {"frozen", "slowed", "shielded"};
                       // Kinds go across and statuses go down, so each of the five kinds is seen
                       // with each of the three. Number 7 is a slowed narwhal at (6 + 2 * 3, 9 + 1
                       // * 3) = (12, 12), right in the middle of the view.
                       for (int i = 0; i < 15; ++i)
                           place.bodies.push_back({Text::format("c%d", i),
                                                   kinds[i % 5],
                                                   {6 + i % 5 * 3, 9 + i / 5 * 3},
                                                   Value::array({status(worn[i / 5])})});
                       place.settle();
                   },
                   true});
    all.push_back({"five-hits",
                   {0.05, 0.1, 0.15, 0.2, 0.3},
                   at(TARGET),
                   [](Meadow& place, int picture) {
                       const char* const spells[] = {"fireball", "freeze", "slow", "rock-blast", "water-jet"};
                       if (picture > 1) return;
                       // The first picture lands spells 0 to 2 together, and the second adds 3 and
                       // 4 while the earlier ones are still to be seen. From the third on, time
                       // just passes.
                       for (int i = picture * 3; i < (picture ? 5 : 3); ++i) {
                           Value hit = Meadow::hit_of(spells[i], "ben");
                           // The last hit replaces the spell's own damage with 50 and is marked as
                           // strong, to show a large number among ordinary ones.
                           if (i == 4) hit.set("matchup", "strong"), hit.set("damage", 50);
                           place.land(spells[i], Value::array({hit}));
                       }
                   },
                   true});
    // What each type of bolt does to its target; the sender, the target and the type are the same
    // kind of data for all and are added when the strip plays.
    const struct {
        const char* type;
        Value told;
    } bolts[] = {{"lightning", Value::object({{"damage", 3}})},
                 {"fireball", Value::object({{"damage", 6}})},
                 {"rock-blast", Value::object({{"damage", 5}})},
                 {"freeze", Value::object({{"damage", 0}, {"status", "frozen"}})},
                 {"healing", Value::object({{"healed", 2}})},
                 {"water-jet", Value::object({{"damage", 50}, {"matchup", "strong"}, {"scale", 2}})}};
    for (const auto& bolt : bolts)
        all.push_back({std::string("bolt-") + bolt.type,
                       {0.04, 0.06, 0.1, 0.15, 0.2},
                       BETWEEN,
                       [bolt](Meadow& place, int picture) {
                           if (picture > 0) return;
                           // The kind is changed before the id, because body("ada") finds nobody
                           // once the id is "tower". The tower takes the caster's place, so the
                           // bolt crosses the same five cells.
                           place.body("ada").kind = "lightning-tower";
                           place.body("ada").id = "tower";
                           place.settle();
                           // The captured bolt can't be changed inside this function, so the
                           // remaining fields go into a copy.
                           Value told = bolt.told;
                           told.set("from", "tower");
                           told.set("to", "ben");
                           told.set("type", bolt.type);
                           place.tell("bolt", told);
                       }});
    // Puts a cauldron on the cell east of the caster, at (10, 12), and settles, so that the client
    // knows "pot" before a message names it. Captured by value below, as it has to outlive
    // strips().
    const auto pot = [](Meadow& place) {
        place.bodies.push_back({"pot", "cauldron", CASTER + Step{1, 0}});
        place.settle();
    };
    all.push_back(
        {"toss", {0.2, 0.2, 0.2, 0.15, 0.2, 0.3}, at(CASTER), [pot](Meadow& place, int picture) {
             if (picture > 0) return;
             pot(place);
             place.tell(
                 "cauldron_dropped",
                 Value::object(
                     {{"cauldronId", "pot"},
                      {"by", "ada"},
                      {"kw", 30},
                      {"n", 3},
                      {"puff", Value::object({{"category", "attack"}, {"puff", "jet"}, {"a", 30}, {"b", 23}})}}));
         }});
    // One strip for each brewed spell, with only the result told: the cauldron is there, but
    // nothing is thrown in first. The names are literals, so capturing the bare pointer is enough.
    for (const char* const spell :
         {"fireball", "healing", "healing-tower", "mud-monster", "large-tree", "found-bed", "bush-disguise", "grass"})
        all.push_back(
            {std::string("brewed-") + spell, {0.15, 0.25, 0.25}, at(CASTER), [pot, spell](Meadow& place, int picture) {
                 if (picture > 0) return;
                 pot(place);
                 place.tell("brew_result",
                            Value::object({{"cauldronId", "pot"}, {"kind", "spell"}, {"spellId", spell}}));
             }});
    all.push_back({"fizzle", {0.15, 0.25, 0.25, 0.3}, at(CASTER), [pot](Meadow& place, int picture) {
                       if (picture > 0) return;
                       pot(place);
                       place.tell("brew_result", Value::object({{"cauldronId", "pot"}, {"kind", "fizzle"}}));
                   }});
    for (int look = 1; look <= 64; ++look) {
        static std::vector<std::string> seen;
        // The first number from 1 to 64 that gives a shape stands for it, and later numbers with
        // the same shape are passed over. So there is one pair of strips for each shape, not 64
        // pairs.
        const std::string shape = BrewRules::accident_of(look, look).shape;
        if (std::find(seen.begin(), seen.end(), shape) != seen.end()) continue;
        seen.push_back(shape);
        // Each shape is shown with a small and a wide reach, and the reach is part of the name, so
        // the two don't overwrite each other's file.
        for (const int reach : {1, 3})
            all.push_back(
                {Text::format("accident-%s-%d", shape, reach),
                 {0.08, 0.17, 0.25, 0.25, 0.5},
                 at(CASTER),
                 [pot, look, reach](Meadow& place, int picture) {
                     if (picture > 0) return;
                     pot(place);
                     // Both numbers are the same one that accident_of() was asked with above, so
                     // the shape shown is the one in the strip's name.
                     place.tell(
                         "brew_result",
                         Value::object({{"cauldronId", "pot"},
                                        {"kind", "accident"},
                                        {"blastKw", look},
                                        {"lookKw", look},
                                        {"reach", reach},
                                        {"hits", Value::array({Value::object({{"entityId", "ada"}, {"damage", 4}})})},
                                        {"tinted", Value::array({"ada"})}}));
                 }});
    }
    // For spells that touch those who stand beside the caster or all around. The first id in "on"
    // decides where the spell lands, so the list must not be empty: the burst starts at "ada" and
    // names "ben" as a second hit.
    const auto side = [&](const char* spell, const std::vector<const char*>& on) {
        all.push_back({spell, {0.1, 0.15, 0.2, 0.2, 0.2}, BETWEEN, [spell, on](Meadow& place, int picture) {
                           if (picture > 0) return;
                           place.cast(spell);
                           Value hits = Value::array();
                           for (const char* const id : on)
                               hits.push(Value::object({{"entityId", id}, {"status", "disguised"}}));
                           place.land(spell, hits, "ada", on.front());
                       }});
    };
    side("bush-disguise-near", {"ben"});
    side("bush-disguise-burst", {"ada", "ben"});
    all.push_back({"arrives", {0.1, 0.15, 0.2, 0.2}, at(CASTER), [](Meadow& place, int picture) {
                       if (picture == 0)
                           place.tell("spell_cast", Value::object({{"castId", "f"},
                                                                   {"spellId", "found-chest"},
                                                                   {"casterId", "ada"},
                                                                   {"makes", "chest"}}));
                   }});
    all.push_back({"ground", {0.1, 0.2, 0.2, 0.3}, BETWEEN, [](Meadow& place, int picture) {
                       // Told directly as well: here x and y are the target's cell, where cast()
                       // would give the caster's, and the number of cells is needed too.
                       if (picture == 0)
                           place.tell("spell_cast", Value::object({{"castId", "g"},
                                                                   {"spellId", "grass"},
                                                                   {"casterId", "ada"},
                                                                   {"delivery", "ground"},
                                                                   {"x", TARGET.x},
                                                                   {"y", TARGET.y},
                                                                   {"cells", 13}}));
                   }});
    return all;
}

// Copies pixel by pixel and replaces what was there, without blending. The target must be large
// enough, which main() sees to when it sizes the strip.
void paste(const Picture& from, Picture& to, int left, int top) {
    for (int y = 0; y < from.height(); ++y)
        for (int x = 0; x < from.width(); ++x) to.set_colour(left + x, top + y, from.colour(x, y));
}

}  // namespace

int main(int count, char** texts) {
    const Arguments arguments(count, texts);
    const std::string folder = ShotRun::folder("--to", arguments.get("to"));
    const auto zoom = static_cast<float>(ShotRun::real("--zoom", arguments.get("zoom"), 0.6));
    ShotDevice device(WIDTH, HEIGHT);
    // Ordinary lines are dropped, so that only warnings and worse reach the terminal. The text is
    // printed with its length, since a string_view need not end in a zero.
    Log::Catch quiet([](Log::Level level, std::string_view line) {
        if (level != Log::Level::LINE) std::fprintf(stderr, "%.*s\n", static_cast<int>(line.size()), line.data());
    });
    // Commas on both sides make whole names match: "fireball,marks" becomes ",fireball,marks,",
    // which contains ",fireball," but not ",bolt-fireball,". Without the option it is ",,", and
    // every strip is taken.
    const std::string only = "," + arguments.get("only") + ",";
    const bool night = !arguments.get("night").empty();
    for (const Strip& strip : strips()) {
        if (only != ",," && only.find("," + strip.name + ",") == std::string::npos) continue;
        // A new meadow for each strip, because strips clear, rename and add bodies, and effects of
        // one would still be seen in the next. Only the device is shared.
        Meadow meadow(device, night);
        meadow.settle();
        // The middle of each picture, three in a row.
        const int pictures = static_cast<int>(strip.waits.size()), rows = (pictures + ACROSS - 1) / ACROSS;
        // Whole pictures stand one below the other: two make 1280 by 1440. Cut ones fill rows of
        // three, rounded up: five need (5 + 2) / 3 = 2 rows, and the last place stays empty.
        Picture all(strip.whole ? WIDTH : ACROSS * CUT.width, strip.whole ? pictures * HEIGHT : rows * CUT.height);
        for (int i = 0; i < pictures; ++i) {
            // The order matters: first the event, then the wait, then the picture, so each wait is
            // the age of what was just played.
            strip.play(meadow, i);
            meadow.pass(strip.waits[static_cast<std::size_t>(i)]);
            const Picture seen = meadow.shoot(strip.focus, zoom);
            // For cut pictures the index gives column and row: number 4 goes to column 1 of row 1,
            // at (520, 360).
            if (strip.whole)
                paste(seen, all, 0, i * HEIGHT);
            else
                paste(seen.part(CUT), all, i % ACROSS * CUT.width, i / ACROSS * CUT.height);
        }
        // The ending keeps a night run from overwriting the day's pictures in the same folder.
        ShotRun::save(folder + "/" + strip.name + (night ? "-night" : "") + ".png", all);
    }
}
