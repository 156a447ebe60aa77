#include "screens/manual/shot_sets.h"

#include <algorithm>
#include <set>

#include "client/models/models.h"
#include "client/stage/model_still.h"
#include "client/stage/shot_run.h"
#include "client/theme/element_db.h"
#include "core/arguments.h"
#include "screens/elements/element_card.h"
#include "screens/elements/model_picture.h"
#include "screens/manual/page.h"
#include "screens/spells/spell_book_place.h"
#include "screens/spells/stuff_panel.h"

namespace {

constexpr int MODEL_PX = 320;

using Shots = ScreenShots&;
using Take = std::function<void(Shots)>;

// All pages of the manual that begin with one of these.
Take pages(std::vector<std::string> beginnings) {
    return [beginnings = std::move(beginnings)](Shots shots) {
        const auto is_meant = [](const std::string& page, const std::string& beginning) {
            return page == beginning || page.starts_with(beginning + "_");
        };
        for (const std::string& beginning : beginnings)
            for (const ScreenPage& page : screen_pages())
                if (is_meant(page.name, beginning)) shots.page(page.name);
    };
}

void take_cards(Shots shots) {
    const std::string told = environment("TEV_SHOTS_CARDS");
    for (const int kw : ShotRun::wholes("TEV_SHOTS_CARDS", told.empty() ? "30,48,1,63" : told, 1, 64))
        shots.card(kw, kw != 63, {}, Text::format("card%d", kw));
}

void take_all_cards(Shots shots) {
    for (const Element* const element : ElementDB::grid_elements())
        if (!element->placeholder) shots.card(element->kw, true, {}, Text::format("card-%d", element->kw));
}

void take_spells(Shots shots) {
    std::vector<std::string> spells;
    for (const char* const next :
         {"lightning-tower", "mud-monster", "lightning-tower", "mud-monster", "lightning-tower"}) {
        spells.emplace_back(next);
        if (spells.size() > 2 && spells.size() < 5) continue;
        shots.state.set_spells(spells);
        shots.screen(Text::format("spells-%d", spells.size()), [&shots](Panel& ground) {
            static SpellBookPlace place;
            ground.make<StuffPanel>(shots.state, place, [] { return SpellBookRules::Place(); })
                .open_tab(StuffPanel::SPELLS);
        });
    }
}

void take_hud(Shots shots) {
    shots.page("hud", "hud");
    shots.page("ingredients", "stuff");
}

void take_model(Shots shots) {
    const std::string model = environment("TEV_SHOTS_MODEL");
    if (model.empty()) ShotRun::give_up("TEV_SHOTS_MODEL is not set: it is the model to picture");
    if (!Models::make(model, Colour())) ShotRun::give_up("TEV_SHOTS_MODEL: there is no model \"%s\"", model);
    shots.screen("model", [&model](Panel& ground) {
        auto& picture = ground.make<ModelPicture>(model, Colour(), MODEL_PX);
        picture.pin({0.5f, 0.5f});
        picture.set_least_size({MODEL_PX, MODEL_PX});
    });
}

void take_some_of_all(Shots shots) {
    shots.page("title");
    shots.page("sign_up_details", "signup");
    shots.page("sign_in", "signin");
    for (const char* const page : {"account", "age", "sign_up_age", "map", "profile_menu"}) shots.page(page);
    shots.page("hud");
    for (const char* const page : {"hud_tip", "hud_connection"}) shots.page(page);
    shots.page("ingredients", "stuff");
    shots.card(30, true, "common", "card30");
    shots.card(48, true, "rare", "card48-rare");
    shots.card(1, true, "legendary", "card1-legendary");
    shots.card(63, false, "common", "card63-unowned");
    shots.take_set("ground");
}

void take_nothing(Shots) { ShotRun::give_up("TEV_SHOTS_ONLY: no part of the game is called so"); }

std::vector<ShotSet> all_sets() {
    std::vector<ShotSet> sets = {
        {"cards", take_cards},
        {"rarity", pages({"precious_cards", "cards"})},
        {"bag", pages({"tiles", "ingredients", "carrying"})},
        {"allcards", take_all_cards},
        {"cardinplace", pages({"stack"})},
        {"model", take_model},
        {"tag", pages({"account", "hud_tag"})},
        {"spellstab", take_spells},
        {"chest", pages({"chest"})},
        {"realms", pages({"realms"})},
        {"chardefault", pages({"sign_up"})},
        {"hud", take_hud},
        {"pickup", pages({"reveal", "hud_choices"})},
        {"thumbstick", pages({"hud_thumbs"})},
        {"controls", pages({"hud_battle", "hud_choices"})},
        {"spellbar", pages({"hud_battle", "hud_notices"})},
        {"spellbook", pages({"book"})},
        {"spellrecipes", pages({"recipe", "sign_spell"})},
        {"cauldron", pages({"cauldron"})},
        {"duel", pages({"arena_question", "versus", "result"})},
        {"dialogue", pages({"talk", "give"})},
        {"welcome", pages({"welcome"})},
        {"questlist", pages({"quests"})},
        {"questline", pages({"quest", "hud"})},
        {"picklist", pages({"give", "book_fills"})},
        {"map", pages({"map"})},
        {"map", take_world_map},
        {"title", pages({"title"})},
        {"tip", pages({"hud_tip"})},
        {"age", pages({"age", "sign_up_age"})},
    };
    for (const char* const name : {"lanef", "stage3c", "round3"}) sets.push_back({name, take_nothing});
    for (const auto& room :
         {ShotSets::ground(), ShotSets::sky(), ShotSets::people(), ShotSets::creatures(), ShotSets::things(),
          ShotSets::homes(), ShotSets::spells(), ShotSets::travel(), ShotSets::control()})
        for (const WorldSet& set : room) sets.push_back({set.name, set.take});
    return sets;
}

}  // namespace

const std::vector<ShotSet>& shot_sets() {
    static const std::vector<ShotSet> sets = all_sets();
    return sets;
}

// --- The run ---

ScreenShots::ScreenShots() {
    for (const char* const key : {"ingredients", "spells", "quests"}) state.unlock(key);
}

void ScreenShots::run() {
    const std::string wanted = environment("TEV_SHOTS_ONLY");
    if (wanted.empty()) {
        take_some_of_all(*this);
    } else if (!take_set(wanted)) {
        std::set<std::string> names;
        for (const ShotSet& set : shot_sets()) names.emplace(set.name);
        ShotRun::give_up("TEV_SHOTS_ONLY: there is no set \"%s\" (there are: %s)", wanted,
                         Text::join({names.begin(), names.end()}, ", "));
    }
    if (!has_taken()) ShotRun::give_up("TEV_SHOTS_PICK: no picture of these is called so");
}

bool ScreenShots::take_set(std::string_view name) {
    bool found = false;
    for (const ShotSet& set : shot_sets()) {
        if (set.name != name) continue;
        set.take(*this);
        found = true;
    }
    return found;
}

Picture ScreenShots::settled(ShotScene& scene, double seconds) {
    constexpr int FRAMES = 42;
    scene.pass(FRAMES * ShotScene::FRAME + seconds);
    Picture picture;
    for (int left = 2; left > 0 || ModelStill::awaited(scene.world); --left) picture = scene.shoot(ShotScene::FRAME);
    return picture;
}

void ScreenShots::screen(const std::string& name, const Build& build) {
    take(name, [&] {
        ShotScene scene(device);
        Manual::show(scene.scene, build);
        return settled(scene, settle_seconds());
    });
}

void ScreenShots::page(const std::string& page, const std::string& name) {
    const auto& pages = screen_pages();
    const auto found =
        std::find_if(pages.begin(), pages.end(), [&](const ScreenPage& one) { return one.name == page; });
    screen(name.empty() ? page : name, [found](Panel& ground) { found->build(ground, "Oba"); });
}

void ScreenShots::card(int kw, bool owned, std::string_view rarity, const std::string& name) {
    const Element* const known = ElementDB::by_kw(kw);
    if (!known) ShotRun::give_up("there is no element %d", kw);
    Element element = *known;
    if (!rarity.empty()) element.rarity = rarity;
    screen(name, [&](Panel& ground) {
        ElementCard& card = ground.make<ElementCard>(element, owned);
        card.set_least_size(ElementCard::CARD_SIZE);
        card.pin({0.5f, 0.5f});
    });
}
