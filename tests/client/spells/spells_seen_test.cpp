// Spells as a player sees them: messages of the area, and what hangs in its air afterwards.
#include <gtest/gtest.h>

#include "client/area/visitor.h"
#include "client/bodies/person_node.h"
#include "client/spells/status_marks.h"
#include "core/deferred.h"
#include "scene/scene.h"
#include "text/world_text.h"

namespace {

// Plays the messages of an area to a client and looks at what its scene shows some time later. The
// fixture brings the client in, hangs its view into a scene of its own and sets out two players
// and a ram; cast() and land() then write the spell messages, and hear() takes others as they are.
// Tests move time on with pass() between a message and its effect, and read the result through
// words(), flies() and in_the_air(). These three look into the area's view, so they need one that
// still stands.
struct Onlooker : Visitor {
    Onlooker() {
        come();
        client().scene->show_in(scene.root());
        update(R"({"entityId": "ada", "x": 2, "y": 5, "layer": 0, "kind": "player", "seed": "a"},
                  {"entityId": "ben", "x": 8, "y": 5, "layer": 0, "kind": "player", "seed": "b"},
                  {"entityId": "ram", "x": 5, "y": 8, "layer": 0, "kind": "ram", "hp": 12, "hpMax": 12})");
        pass(300);
    }
    // Runs whole frames, the realm's before the scene's, and the deferred calls last. A time that
    // is not a multiple of FRAME_MS is rounded up to the next frame, and 0 runs none. The scene
    // counts in seconds, hence the division.
    void pass(int ms) {
        for (; ms > 0; ms -= TestRealm::FRAME_MS) {
            realm.frame();
            scene.frame(TestRealm::FRAME_MS / 1000.0);
            Deferred::run();
        }
    }
    // The id is fixed to c1, which land() takes by default, so a cast and a landing belong
    // together unless a test says otherwise. The shots are pasted in as raw JSON and must be a
    // whole list.
    void cast(const std::string& spell, const std::string& delivery, const std::string& shots = "[]") {
        hear("spell_cast", R"({"castId": "c1", "spellId": ")" + spell + R"(", "casterId": "ada", "delivery": ")" +
                               delivery + R"(", "x": 2, "y": 5, "speed": 8, "radius": 3, "facing": "east", "shots": )" +
                               shots + "}");
    }
    // Lands shot 0 on the square where ben stands. A cast id that was never announced stands for a
    // landing whose flight this client has not seen.
    void land(const std::string& hits, const std::string& cast = "c1", const std::string& spell = "fireball") {
        hear("spell_landed", R"({"castId": ")" + cast + R"(", "spellId": ")" + spell +
                                 R"(", "shot": 0, "x": 8, "y": 5, "hits": )" + hits + "}");
    }
    // Finds the words that hang directly in the view at this moment, in the order of its children;
    // those that have faded and gone are no longer among them.
    std::vector<std::string> words() {
        std::vector<std::string> all;
        for (const auto& child : client().scene->view()->children())
            if (const auto* const word = dynamic_cast<WorldText*>(child.get())) all.push_back(word->text());
        return all;
    }
    // Goes by type for Pieces and by node name for the rest. A new kind of flying effect has to be
    // added here, or the tests that wait for an empty air will not notice it.
    std::size_t in_the_air() {
        const auto& all = client().scene->view()->children();
        return static_cast<std::size_t>(std::count_if(all.begin(), all.end(), [](const auto& child) {
            return dynamic_cast<Pieces*>(child.get()) || child->name() == "FlyingShot" || child->name() == "Shot" ||
                   child->name() == "Trail";
        }));
    }
    bool flies() { return client().scene->view()->child("FlyingShot"); }

    Scene scene;
};

using Words = std::vector<std::string>;

TEST(SpellsSeen, FlyUntilTheyLand) {
    Onlooker here;
    here.cast("fireball", "ahead", R"([{"shot": 0, "path": [{"x": 3, "y": 5}, {"x": 4, "y": 5}, {"x": 5, "y": 5}]}])");
    EXPECT_TRUE(here.flies());
    here.pass(400);
    // The number belongs to the landing, not to the flight, so there is none before the message
    // comes.
    EXPECT_EQ(here.words(), Words());
    here.land(R"([{"entityId": "ben", "damage": 6}])");
    here.pass(120);
    EXPECT_FALSE(here.flies());
    EXPECT_EQ(here.words(), Words{"-6"});
    here.pass(1500);
    EXPECT_EQ(here.in_the_air(), 0U) << "all of it has gone by itself";
}

TEST(SpellsSeen, GoBackToTheirCasters) {
    Onlooker here;
    here.cast("fireball", "homing", R"([{"shot": 0, "targetId": "ben"}])");
    here.pass(600);
    // One landing tells both halves: ben throws the spell back and ada takes the damage. After 100
    // ms just the first word is there; the number waits until the blow has travelled back, and is
    // there at 600 ms.
    here.land(R"([{"entityId": "ben", "rebound": true}, {"entityId": "ada", "damage": 6}])");
    here.pass(100);
    EXPECT_EQ(here.words(), Words{"Bounced!"}) << "the blow is on its way back";
    here.pass(500);
    EXPECT_EQ(here.words(), (Words{"Bounced!", "-6"}));
}

TEST(SpellsSeen, TellOfTheBlowThatKills) {
    Onlooker here;
    // The death is told before the landing that caused it, and no frame runs between the two. The
    // number must still appear, although its target is dying. The strong matchup adds the
    // exclamation mark to -12.
    here.realm.tell_client("entity_died", Value::object({{"entityId", "ram"}}));
    here.land(R"([{"entityId": "ram", "damage": 12, "matchup": "strong", "died": true}])", "unheard of");
    here.pass(40);
    EXPECT_EQ(here.words(), Words{"-12!"});
}

TEST(SpellsSeen, StrikeWhereSomebodyDiedOfIt) {
    Onlooker here;
    // An update names everyone who is there: ben is left out of this one, and so he is missing
    // from the drawn bodies below.
    here.update(R"({"entityId": "ada", "x": 1, "y": 2, "layer": 0, "kind": "player", "seed": "a"},
                  {"entityId": "ram", "x": 9, "y": 9, "layer": 0, "kind": "ram", "hp": 9, "hpMax": 12})");
    here.pass(1000);
    // The ram is gone before the bolt sets out, so the bolt must keep the place where it stood. At
    // 420 ms it is still flying and no word shows; 100 ms later it has struck and -9! appears.
    here.realm.tell_client("entity_died", Value::object({{"entityId", "ram"}}));
    here.hear("bolt", R"({"from": "ada", "to": "ram", "type": "gale", "damage": 9, "matchup": "strong"})");
    here.pass(420);
    EXPECT_TRUE(here.drawn() == std::vector<std::string>{"ada"} && here.words().empty()) << "it is on its way";
    here.pass(100);
    EXPECT_EQ(here.words(), Words{"-9!"});
}

TEST(SpellsSeen, LeaveTheDyingAsTheyAre) {
    Onlooker here;
    here.update(R"({"entityId": "ram", "x": 5, "y": 8, "layer": 0, "kind": "ram", "hp": 2, "hpMax": 12,
                    "statuses": [{"id": "invisible", "left": 9000}, {"id": "frozen", "left": 9000}]})");
    // A handle and not a reference, because the body may be freed while it dies; it is tested
    // before it is used again.
    const Handle<EntityNode> ram = here.node("ram");
    EXPECT_FALSE(ram->shown());
    // Dying takes the statuses off the body: the invisible ram is seen again, and its marks are
    // gone.
    here.realm.tell_client("entity_died", Value::object({{"entityId", "ram"}}));
    here.pass(40);
    EXPECT_TRUE(ram && ram->shown());
    EXPECT_FALSE(StatusMarks::of(*ram));
}

// A badge hangs over the name from the next row on, and a word that is there already must not lie under it.
TEST(SpellsSeen, LeaveRoomForTheBadgeThatComes) {
    // The badge may come from the hit itself, as with frozen, or from a status that is worn
    // already, as with slowed. Disguised as a hit and plain damage bring none, so their words stay
    // low.
    const struct {
        const char *worn, *hit;
        bool has_badge;
    } cases[] = {
        {"", R"({"damage": 6})", false},
        {"", R"({"status": "frozen"})", true},
        {"", R"({"status": "disguised"})", false},
        {R"({"id": "tinted", "left": 9000, "data": {"kw": 3}})", R"({"status": "frozen"})", true},
        {R"({"id": "slowed", "left": 9000})", R"({"damage": 6})", true},
    };
    for (const auto& c : cases) {
        Onlooker here;
        here.update(R"({"entityId": "ben", "x": 8, "y": 5, "layer": 0, "kind": "player", "seed": "b", "statuses": [)" +
                    std::string(c.worn) + "]}");
        // The hits in the table leave out whom they strike; ben is filled in here.
        Value hit = *Json::read(c.hit);
        hit.set("entityId", "ben");
        here.land("[" + Json::write(hit) + "]", "unheard of");
        float lift = 0;
        for (const auto& child : here.client().scene->view()->children())
            if (const auto* const word = dynamic_cast<WorldText*>(child.get())) lift = word->look().offset.y;
        // An offset above 60 counts as raised over the badge, and a lower one as the usual height.
        EXPECT_EQ(lift > 60, c.has_badge) << c.worn << c.hit;
    }
}

TEST(SpellsSeen, EndWithTheirArea) {
    // The area is forgotten at three moments: with no frame run since the messages, after 100 ms
    // and after 400 ms. Shots, a bolt, a cauldron drop and a brewing accident are then at
    // different stages, and none of them may keep the old view alive or reach for it once it is
    // gone.
    for (const int ms : {0, 100, 400}) {
        Onlooker here;
        here.cast("fireball", "homing", R"([{"shot": 0, "targetId": "ben"}])");
        here.hear("bolt", R"({"from": "ada", "to": "ben", "type": "rock-blast", "damage": 5})");
        here.hear("cauldron_dropped", R"({"by": "ada", "kw": 30, "cauldronId": "pot"})");
        here.hear("brew_result",
                  R"({"kind": "accident", "lookKw": 30, "blastKw": 30, "x": 4, "y": 4, "tinted": ["ben"]})");
        here.land(R"([{"entityId": "ben", "damage": 6}])");
        here.pass(ms);
        here.client().forget_area();  // it is seen until the next one stands
        here.pass(2000);
        EXPECT_FALSE(here.client().scene->view());
    }
}

TEST(SpellsSeen, SurviveNonsense) {
    Onlooker here;
    // Five types with four payloads each make twenty messages: empty, null, fields of the wrong
    // type, and lists with wrong entries in them. Whatever they do set off must have ended by
    // itself after eight seconds.
    for (const char* const type : {"spell_cast", "spell_landed", "bolt", "cauldron_dropped", "brew_result"})
        for (
            const char* const payload :
            {"{}", "null",
             R"({"hits": "nonsense", "shots": 7, "delivery": "ahead", "tinted": 3, "kind": "accident", "reach": -4})",
             R"({"hits": [4, null, {}], "shots": [0, {"path": [1]}], "delivery": "homing", "kind": "fizzle", "by": "ada", "kw": 900})"})
            here.hear(type, payload);
    here.pass(8000);
    EXPECT_EQ(here.in_the_air(), 0U);
}

TEST(SpellsSeen, MarkTheBodiesOnWhichTheyLie) {
    Onlooker here;
    // Each call replaces the whole list of ben's statuses, so one that is not named again ends,
    // and an empty text ends them all.
    const auto wear = [&](const std::string& statuses) {
        here.update(R"({"entityId": "ben", "x": 8, "y": 5, "layer": 0, "kind": "player", "seed": "b", "statuses": [)" +
                    statuses + "]}");
        here.pass(40);
    };
    // The reference is kept through the updates below, so they must change this body and not put a
    // new one in its place.
    const auto& ben = dynamic_cast<PersonNode&>(*here.node("ben"));
    const auto name_is_seen = [&] { return ben.child("Overhead")->shown(); };

    wear(R"({"id": "invisible", "left": 9000})");
    EXPECT_FALSE(ben.shown());
    wear(
        R"({"id": "disguised", "left": 9000, "data": {"kind": "bed"}}, {"id": "tinted", "left": 9000, "data": {"kw": 22}},
           {"id": "shielded", "left": 9000, "amount": 6})");
    EXPECT_TRUE(ben.shown());
    EXPECT_TRUE(StatusMarks::of(ben)->child("Disguise"));
    // The flash would add a child to the marks; with the disguise on, the disguise stays the
    // single one.
    StatusMarks::of(ben)->flash_shield();
    EXPECT_EQ(StatusMarks::of(ben)->children().size(), 1U) << "a bed has no shield";
    EXPECT_FALSE(name_is_seen());
    EXPECT_TRUE(ben.tint()) << "under it";
    wear(R"({"id": "tinted", "left": 9000, "data": {"kw": 22}})");
    EXPECT_TRUE(name_is_seen());
    EXPECT_FALSE(StatusMarks::of(ben)->child("Disguise"));
    wear("");
    EXPECT_FALSE(StatusMarks::of(ben) || ben.tint());
}

}  // namespace
