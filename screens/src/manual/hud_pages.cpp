// What lies over the world: at rest, in a battle, and with all that there may be to say.
#include "core/clock.h"
#include "page_realm.h"
#include "screens/hud/hud.h"
#include "screens/manual/page.h"
#include "screens/player_state.h"
#include "screens/shell/top_row.h"
#include "ui/images.h"

namespace {

// Of somebody who has played for a while, on a meadow.
class PlayedHud final : public Panel {
public:
    PlayedHud(Panel& ground, const std::string& player) {
        ground.make<Gradient>(std::vector<ColourStop>{{0, TevUI::rgb(0x7fae5c)}, {1, TevUI::rgb(0x4f8546)}}).fill();
        fill();
        for (const char* const key : {"ingredients", "spells", "cauldron"}) state.unlock(key);
        std::vector<PlayerState::Pile> piles;
        for (int kw = 1; kw <= 64; ++kw)
            if (kw % 9 != 4) piles.push_back({kw, 4 + kw % 7});
        state.set_inventory(piles);
        const std::vector<std::string> spells = {"fireball",    "healing",         "shield",
                                                 "freeze-area", "lightning-tower", "fireball-homing",
                                                 "speed",       "found-chest",     "grass"};
        state.set_spells(spells);
        state.set_spell_bar(SpellBarRules::filled(spells), true);

        names = &make<TopRow>(make<PageRealm>().session);
        names->set_area_name("The Village of Tev");
        names->say("Signed in as " + player);
        names->set_menu({{"Quests", {}}, {"World Map", {}}, {"Main Menu", {}}});
        hud = &make<Hud>(&state);
        hud->set_jump(JumpPad::Does::JUMP);
        hud->quest_line.set_main_quest(Value::object({{"id", "a"}, {"line", "Four dragon scales for Master Wen"}}));
        show_link("LIVE", 0);
        every(0.1, [this] { names->give_way(hud->top_taken_until()); });
    }

    void show_link(const char* state_word, int stall_seconds) const {
        ConnectionStatus status;
        status.state = state_word;
        status.stall_seconds = stall_seconds;
        status.last_frame_age_ms = 60 + 1000 * stall_seconds;
        status.rtt_ms = 48;
        status.director = "ONLINE";
        status.area = "The Village of Tev";
        status.platform = "Android/Pixel 9";
        hud->pill.show(status);
        hud->panel.show(status);
    }

    PlayerState state;
    TopRow* names = nullptr;
    Hud* hud = nullptr;
};

PlayedHud& played(Panel& ground, const std::string& player) {
    return ground.add(std::make_unique<PlayedHud>(ground, player));
}

Status status(std::string_view id, int seconds, Value data = {}) {
    return {.id = std::string(id), .ends_ms = Clock::now_ms() + seconds * 1000, .data = std::move(data)};
}

void hud_page(Panel& ground, const std::string& player) { played(ground, player); }

void hud_battle_page(Panel& ground, const std::string& player) {
    PlayedHud& page = played(ground, player);
    Hud& hud = *page.hud;
    Statuses statuses;
    statuses.put(status(Statuses::SLOWED, 7));
    statuses.put(status(Statuses::SHIELDED, 18));
    statuses.put(status(Statuses::TINTED, 21, Value::object({{"kw", 22}})));
    hud.statuses.set_statuses(statuses);
    page.state.set_stamina(0.4);
    hud.tag.set_tag_playing(true);
    hud.tag.set_tag(Value::object({{"hasIt", true}, {"itName", player}, {"playingNow", 3}}));
    const Value boss = Value::object({{"name", "Old Ember"}, {"hp", 140}, {"hpMax", 500}});
    hud.round.show(Value::object({{"boss", boss}}));
    hud.after(0.4, [&page, &hud] {
        page.state.set_health(11, 20);
        hud.vitals.pulse_health();
        hud.spell_bar.rest(0.8);
        hud.stick.pose(Way::NORTHEAST, true, {170, hud.stick.size().y - 130});
    });
    Manual::hold_down(hud.jump);
}

// Before a fight, with a tower on the way.
void hud_ready_page(Panel& ground, const std::string& player) {
    PlayedHud& page = played(ground, player);
    Hud& hud = *page.hud;
    Statuses statuses;
    for (const std::string_view id : {"shielded", "rebound", "hearty", "vigour"}) statuses.put(status(id, 25));
    hud.statuses.set_statuses(statuses);
    hud.spell_bar.set_placing("lightning-tower");
    hud.placing.say("Tap where you want the Lightning Tower");
    hud.connection.say("Reconnecting…");
    hud.later([&hud] { hud.toast.show("No room in your bag", Toast::SECONDS, "You can't carry any more Mushroom"); });
}

void hud_notices_page(Panel& ground, const std::string& player) {
    PlayedHud& page = played(ground, player);
    Hud& hud = *page.hud;
    page.show_link("CONNECTING", 12);
    hud.set_carrying("chest");
    hud.put_down.set_burns(true);
    hud.spell_bar.set_placing("lightning-tower");
    hud.placing.say("There's no deep water near enough — tap another spot");
    hud.tip.show("lightning-tower", "Use your Lightning Tower spell\nto stop the golems");
    hud.connection.say("This place is closing for a moment — you'll be brought back.");
    const Value won =
        Value::object({{"won", true}, {"rewardName", "Heart Shaped Leaf"}, {"treeHp", 8}, {"treeHpMax", 10}});
    hud.round.show(won);
    hud.later([&hud] {
        hud.toast.show("You don't have the ingredients", Toast::SECONDS,
                       "Missing ingredients:\nFire Crystal, Ice Crystal, Stone, Smooth Pebble, Mushroom, Oak Leaf");
    });
}

void hud_choices_page(Panel& ground, const std::string& player) {
    Hud& hud = *played(ground, player).hud;
    LandView::TapChoices chest;
    chest.pick_up = chest.open = true;
    hud.carry.show(chest, true);
    hud.quest_cards.show_quest_complete("A rug for the cat", {"Give Bodkin a Reed, Wild Flowers or a Pigeon Feather",
                                                              "Tell Tansy in the garden that it is done"});
    hud.after(0.4, [&hud] {
        for (int kw = 1; kw <= 5; ++kw) hud.flights.show_pickup(kw, kw * kw);
        hud.flights.show_spell_pickup("freeze-area");
    });
}

void profile_menu_page(Panel& ground, const std::string& player) {
    const PlayedHud& page = played(ground, player);
    page.names->after(0.2, [&names = *page.names] { names.first<Button>()->press(); });
}

void hud_tip_page(Panel& ground, const std::string& player) {
    played(ground, player).hud->tip.show("lightning-tower", "Use your Lightning Tower spell\nto stop the golems");
}

void hud_tag_page(Panel& ground, const std::string& player) {
    Hud& hud = *played(ground, player).hud;
    hud.tag.set_tag_playing(true);
    hud.tag.set_tag(Value::object({{"hasIt", true}, {"youAreIt", true}, {"playingNow", 12}}));
    hud.sign.show_sign({.title = "The square",
                        .short_line = {},
                        .text = "North: the great door. West: the garden and the pond. South: the grove. East: the "
                                "workshop, and houses for whoever stays.",
                        .spell = {}});
    hud.later([&hud] {
        hud.toast.show("You are it! Run and catch somebody.", Toast::SECONDS,
                       "Drag on the right to look around,\ntap on people to talk");
    });
}

// What lies under the thumbs, in all its states.
void hud_thumbs_page(Panel& ground, const std::string&) {
    ground.make<Gradient>(std::vector<ColourStop>{{0, TevUI::rgb(0x7fae5c)}, {1, TevUI::rgb(0x4f8546)}}).fill();
    Grid& grid = ground.make<Grid>(Manual::is_upright(ground) ? 2 : 5, glm::vec2(8, 12));
    grid.pin({0.5f, 0.5f});
    const auto place = [&grid]() -> Control& {
        Control& made = grid.make<Control>();
        made.set_least_size({150, 150});
        return made;
    };
    for (const auto& [way, runs] :
         {std::pair(Way::NONE, false), {Way::NORTH, false}, {Way::SOUTHEAST, false}, {Way::WEST, true}})
        place().make<TouchStick>().pose(way, runs, {75, 75});
    for (const JumpPad::Does does : {JumpPad::Does::JUMP, JumpPad::Does::FLY, JumpPad::Does::LAND}) {
        JumpPad& pad = place().make<JumpPad>();
        pad.pin({0.5f, 0.5f});
        pad.set_does(does);
    }
    for (const char* const kind : {"chest", "bed", "lamp"}) {
        PutDownPad& pad = place().make<PutDownPad>();
        pad.pin({0.5f, 0.5f});
        pad.set_carries(kind);
        pad.set_burns(kind == std::string_view("lamp"));
    }
}

void hud_connection_page(Panel& ground, const std::string& player) {
    const PlayedHud& page = played(ground, player);
    page.show_link("STALLED", 4);
    page.hud->panel.set_open(true);
    page.hud->panel.show_diagnostics_result(false);
}

void sign_page(Panel& ground, const std::string& player) {
    Hud& hud = *played(ground, player).hud;
    hud.arena_line.set_line("2:47 left");
    hud.sign.show_sign({.title = "The Sand Ring",
                        .short_line = "One against one",
                        .text = "One against one, a fight to the death. Attack spells can be used in here. You leave "
                                "victorious or dead.",
                        .spell = {}});
}

void sign_spell_page(Panel& ground, const std::string& player) {
    Hud& hud = *played(ground, player).hud;
    hud.arena_line.set_line("0:07 left", true);
    hud.sign.show_sign({.title = {}, .short_line = {}, .text = {}, .spell = "fireball-homing"});
}

}  // namespace

std::vector<ScreenPage> hud_pages() {
    return {{"hud", hud_page},
            {"hud_battle", hud_battle_page},
            {"hud_ready", hud_ready_page},
            {"hud_notices", hud_notices_page},
            {"hud_choices", hud_choices_page},
            {"profile_menu", profile_menu_page},
            {"hud_tip", hud_tip_page},
            {"hud_tag", hud_tag_page},
            {"hud_thumbs", hud_thumbs_page},
            {"hud_connection", hud_connection_page},
            {"sign", sign_page},
            {"sign_spell", sign_spell_page}};
}
