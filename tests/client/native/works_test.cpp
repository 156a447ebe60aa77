// A witch's day on a lake's shore. Another player watches, and the realm breaks down after everything that she does.
#include "client/area/belongings.h"
#include "client/area/entities.h"
#include "client/area/ground_edits.h"
#include "client/spells/spell_news.h"
#include "real_realm.h"
#include "rules/things/kinds.h"

namespace {

// Plays a table of deeds on a real realm with two guests. After each deed both must see its
// result, then the realm process is killed and opened again on the same port, and both must see
// the same result once more. Deeds go out through insist(), which repeats a refused one and
// depends on the handlers that listen() connects, so listen() has to run first. The deeds build on
// one another, in places, elements and learnt spells, and cannot change their order.
constexpr Cell SHORE{3, 26}, HILL{3, 23};  // deep water lies east of the shore
constexpr int GRASS = 2, HIGH_GROUND = 26;

struct Works : RealRealm {
    Guest wren{director()}, rowan{director()};
    std::optional<bool> granted;  // nothing: not answered yet
    int paid = 0;
    std::string learnt;

    using Seen = std::function<bool(const Guest&)>;
    // Asks where a guest is before asking what it sees, so that one who is still on the way back
    // from a breakdown is waited for and its half-loaded area is not looked at.
    bool all_see(const Seen& seen) {
        return until([&] {
            return std::ranges::all_of(
                guests, [&](const Guest* guest) { return guest->is_in("The Ember Wilds") && seen(*guest); });
        });
    }
    // In the real ones nobody may: the realm opens with these the next time.
    void let_people_shape_the_wilds() {
        // A copy takes the change, and the content that other tests read stays as it was.
        content = folder + "/content";
        std::filesystem::copy("content", content, std::filesystem::copy_options::recursive);
        const std::string path = content + "/quillhaven.world.json";
        Value world = Json::read(NativeFiles::read(path).content).value();
        // Each list is set to itself to get hold of the one inside the world: a push to a mere
        // copy would be missing from what is written below.
        for (Value& area : world.set("areas", world["areas"]).items())
            if (text_of(area, "slug") == "ember-wilds") area.set("rules", area["rules"]).push("cast:terraforming");
        NativeFiles::write(path, Json::write(world));
    }
    void break_down() {
        // The realm gets a second and a half to save what was done, for SIGKILL leaves it no time
        // to save on the way out.
        const std::int64_t saved_ms = Clock::now_ms() + 1500;
        until([&] { return Clock::now_ms() > saved_ms; });
        realm->send(SIGKILL);
        realm->wait();
        // Both guests must have noticed the loss first. Otherwise the check after the breakdown
        // could pass on what they still remember from before it.
        ASSERT_TRUE(until([&] { return !wren.is_in("The Ember Wilds") && !rowan.is_in("The Ember Wilds"); }));
        open(port);
    }

    void say(std::string_view type, const Value& payload = Value::object()) { wren.client->game.send(type, payload); }
    // Until it is granted: a frog can sit in the way.
    void insist(std::string_view type, const Value& payload = Value::object()) {
        // The flag starts as false, so the first look sends at once, and is then empty until an
        // answer comes. A refusal after 20 ms is followed by the next try 500 ms after the last
        // one. While no answer comes, nothing is sent again.
        std::int64_t next_ms = 0;
        granted = false;
        EXPECT_TRUE(until([&] {
            if (granted == false && Clock::now_ms() >= next_ms) {
                granted.reset();
                next_ms = Clock::now_ms() + 500;
                say(type, payload);
            }
            return granted == true;
        })) << type;
    }
    void cast(std::string_view spell, const Cell& at = SHORE) {
        insist("cast_spell", Value::object({{"spellId", spell}, {"x", at.x}, {"y", at.y}}));
    }
    void step(Way way) {
        // Worked out before the intent is sent, as her cell changes with the answer. Unlike
        // insist(), a step is asked for once.
        const Cell to = wren.client->me.cell + step_of(way);
        say("move_intent",
            Value::object({{"entityId", wren.client->me.id}, {"direction", word_of(way)}, {"seq", ++wren.seq}}));
        EXPECT_TRUE(until([&] { return wren.client->me.cell == to; })) << word_of(way);
    }

    void listen() {
        // Both kinds of answer set the same flag, so only one insisted request may be open at a
        // time.
        for (const char* answer : {"cast_result", "cauldron_opened"})
            wren.client->game.messages.on(answer, [this](const Value& told) { granted = flag_of(told, "ok"); });
        // Counts updates of the bag of whatever kind. It tells something only when compared with
        // its value from just before a deed, as brew_a_tree() does.
        wren.client->belongings->inventory_item_updated.connect([this](int, int, bool) { ++paid; });
        wren.client->spells->spell_learned.connect([this](const std::string& spell, bool) { learnt = spell; });
    }

    void brew_a_tree() {
        insist("cauldron_open");
        // Each drop waits until the bag has changed for the one before, which keeps the elements
        // in this order. The brew must stand before it can be kept as a spell.
        for (const int kw : {42, 21, 21, 2}) {
            const int before = paid;
            say("cauldron_drop", Value::object({{"kw", kw}}));
            ASSERT_TRUE(until([&] { return paid > before; })) << kw;
        }
        ASSERT_TRUE(all_see(stand("large-tree", 1)));
        say("cauldron_keep", Value::object({{"spellId", "large-tree"}}));
        EXPECT_TRUE(until([&] { return learnt == "large-tree"; }));
    }
    // Three go into the water, and three come down at her feet: she saves one of these.
    void save_a_fish() {
        // A step away and back ends on the shore again, with her last step taken toward the water
        // in the east.
        step(Way::WEST);
        step(Way::EAST);
        cast("narwhal-blast");
        ASSERT_TRUE(all_see(stand("narwhal", 3)));
        cast("narwhal-blast-self");
        ASSERT_TRUE(all_see(stand("narwhal", 6)));
        // One fish within reach is enough. The count falls from 6 to 5 while she carries it and is
        // 6 again when she has stepped into the water. The table then expects 4: the three that
        // began in the water and the one she saved.
        for (const auto& [id, entity] : wren.client->entities->all)
            if (entity.may_be_carried && entity.cell == SHORE) {
                say("pick_up_intent", Value::object({{"entityId", id}}));
                break;
            }
        ASSERT_TRUE(all_see(stand("narwhal", 5)));
        step(Way::EAST);
        ASSERT_TRUE(all_see(stand("narwhal", 6)));
        step(Way::WEST);
    }

    // So many, counting what spells have made alone.
    static Seen stand(std::string_view kind, int count) {
        // The stem is a string of its own, since the lambda is kept in the table long after the
        // call. Its dash ends the kind's name, so that a longer name with the same beginning does
        // not count.
        return [stem = std::string(kind) + "-", count](const Guest& guest) {
            int standing = 0;
            // Creatures count only as familiars, so wild ones that wander by do not disturb the
            // number. Other things count by their id alone.
            for (const auto& [id, entity] : guest.client->entities->all)
                standing += id.starts_with(stem) && (entity.kind->family != Family::CREATURE || entity.look.familiar);
            return standing == count;
        };
    }
    static Seen lies(int ground) {
        return [ground](const Guest& guest) { return guest.client->area.grid->ground_at(HILL) == ground; };
    }
};

}  // namespace

TEST_F(Works, OutliveEveryBreakdown) {
    guests = {&wren, &rowan};
    sign_up(wren, "wrenny");
    sign_up(rowan, "rowan");
    let_people_shape_the_wilds();
    // The first account rewritten starts at x = 3, on the shore, and the exchange leaves 0 for the
    // next, three cells to the west and out of the way.
    rewrite_accounts([x = SHORE.x](Value& account) mutable {
        Value bag = Value::array();
        for (const int kw : {2, 3, 8, 21, 23, 26, 27, 30, 42, 48, 52, 55, 57, 62, 64})
            bag.push(Value::object({{"kw", kw}, {"quantity", 20}}));
        account.set("bag", std::move(bag));
        account.set("spells", Value::array({"lightning-tower", "fire-hound", "narwhal-blast", "narwhal-blast-self",
                                            "raise-ground", "lower-ground"}));
        account.set("areaId", "ember-wilds");
        account.set("body", Value::object({{"entityId", account["bodyId"]},
                                           {"accountId", account["id"]},
                                           {"x", std::exchange(x, SHORE.x - 3)},
                                           {"y", SHORE.y}}));
    });
    wren.enter();
    rowan.enter();
    // The signals belong to the client, so she has to have entered before they can be connected.
    listen();
    ASSERT_TRUE(all_see(lies(GRASS)));

    // The counts add up over the day: the brewed tree is the first large-tree, and the one cast
    // with the spell learnt from it is the second.
    const struct {
        const char* what;
        std::function<void()> deed;
        Seen seen;
    } day[] = {
        {"a tower", [&] { cast("lightning-tower", {2, 25}); }, stand("lightning-tower", 1)},
        {"a brew", [&] { brew_a_tree(); }, stand("large-tree", 1)},
        {"what she has learnt of it", [&] { cast("large-tree", {2, 27}); }, stand("large-tree", 2)},
        {"a friend", [&] { cast("fire-hound", {3, 25}); }, stand("fire-hound", 1)},
        {"fish", [&] { save_a_fish(); }, stand("narwhal", 4)},
        {"a hill", [&] { cast("raise-ground", HILL); }, lies(HIGH_GROUND)},
        {"no hill", [&] { cast("lower-ground", HILL); }, lies(GRASS)},
    };
    for (const auto& [what, deed, seen] : day) {
        deed();
        ASSERT_TRUE(all_see(seen)) << what;
        break_down();
        // The numbers must match exactly, so a thing that comes back twice fails just as one that
        // is lost.
        ASSERT_TRUE(all_see(seen)) << what << ", after the night";
    }
    // Raising and lowering the same ground must cancel out and leave no edit behind, even with the
    // one who only watched.
    EXPECT_EQ(rowan.client->ground_edits->count(), 0U);
}
