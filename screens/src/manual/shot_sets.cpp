#include "screens/manual/shot_sets.h"

#include <algorithm>

#include "client/stage/model_still.h"
#include "client/stage/shot_rigs.h"
#include "client/stage/shot_run.h"
#include "client/theme/element_db.h"
#include "client/world_names.h"
#include "core/arguments.h"
#include "screens/elements/element_card.h"
#include "screens/elements/model_picture.h"
#include "screens/manual/page.h"
#include "screens/spells/spell_book_place.h"
#include "screens/spells/stuff_panel.h"

namespace {

constexpr int WIDTH = 1280, HEIGHT = 720;
constexpr int MODEL_PX = 320;

using Host = ScreenShots&;

void take_cards(Host host) {
    const std::string told = environment("TEV_SHOTS_CARDS");
    for (const int kw : ShotRun::wholes("TEV_SHOTS_CARDS", told.empty() ? "30,48,1,63" : told, 1, 64))
        host.shoot_card(kw, kw != 63, {}, Text::format("g-card%d", kw));
}

void take_all_cards(Host host) {
    for (const Element* const element : ElementDB::grid_elements())
        if (!element->placeholder) host.shoot_card(element->kw, true, {}, Text::format("g-card-%d", element->kw));
}

void take_spells(Host host) {
    std::vector<std::string> spells;
    for (const char* const next :
         {"lightning-tower", "mud-monster", "lightning-tower", "mud-monster", "lightning-tower"}) {
        spells.emplace_back(next);
        if (spells.size() > 2 && spells.size() < 5) continue;
        host.state.set_spells(spells);
        host.shoot(Text::format("g-spells-%d", spells.size()), [&host](Panel& ground) {
            static SpellBookPlace place;
            ground.make<StuffPanel>(host.state, place, [] { return SpellBookRules::Place(); })
                .open_tab(StuffPanel::SPELLS);
        });
    }
}

void take_hud(Host host) {
    host.shoot_page("hud", "g-hud");
    host.shoot_page("ingredients", "g-stuff");
}

void take_model(Host host) {
    const std::string model = environment("TEV_SHOTS_MODEL");
    if (model.empty()) ShotRun::give_up("TEV_SHOTS_MODEL is not set: it is the model to picture");
    host.shoot("g-model", [&model](Panel& ground) {
        auto& picture = ground.make<ModelPicture>(model, Colour(), MODEL_PX);
        picture.pin({0.5f, 0.5f});
        picture.set_least_size({MODEL_PX, MODEL_PX});
    });
}

void take_ground(Host host) {
    host.shoot_area({"village-of-tev", {24, 24}}, "g-ground");
    host.shoot_area({"village-of-tev", {33, 17}, 0.6f}, "g-ground-pond");
    host.shoot_area({"village-of-tev", {24, 24}, 2.4f}, "g-ground-far");
}

void take_wilds(Host host) {
    host.shoot_area({"ember-wilds", {24, 24}}, "g-wilds");
    host.shoot_area({"ember-wilds", {24, 24}, 2.4f}, "g-wilds-far");
}

void take_new_areas(Host host) {
    for (const char* const area :
         {"the-grove", "the-sand-ring", "the-scuffle-yard", "the-storm-peak", "the-ember-lair"})
        host.shoot_area({area, {14, 12}, 1.6f}, Text::format("g-%s", area));
}

void take_hours(Host host) {
    const struct {
        const char* name;
        double warm, cold;
    } hours[] = {{"noon", 3, 9}, {"dusk", 5.8, 6.4}, {"night", 9, 3}, {"dawn", 11.6, 0.4}};
    for (const auto& hour : hours)
        host.shoot_area({"village-of-tev", {24, 24}, 0.7f, hour.warm, hour.cold}, Text::format("g-hour-%s", hour.name));
}

// All pages of the manual that begin with one of these.
template <const char* const... Pages>
void take_pages(Host host) {
    for (const ScreenPage& page : screen_pages())
        if (((page.name == Pages || page.name.starts_with(std::string(Pages) + "_")) || ...))
            host.shoot_page(page.name);
}

void take_some_of_all(Host host) {
    host.shoot_page("title", "g-title");
    host.shoot_page("sign_up_details", "g-signup");
    host.shoot_page("sign_in", "g-signin");
    for (const char* const page : {"account", "age", "sign_up_age", "map", "hud_connection"}) host.shoot_page(page);
    take_hud(host);
    host.shoot_card(30, true, "common", "g-card30");
    host.shoot_card(48, true, "rare", "g-card48-rare");
    host.shoot_card(1, true, "legendary", "g-card1-legendary");
    host.shoot_card(63, false, "common", "g-card63-unowned");
    take_ground(host);
}

constexpr char ACCOUNT[] = "account", AGE[] = "age", SIGN_UP[] = "sign_up", BOOK[] = "book", RECIPE[] = "recipe",
               CHEST[] = "chest", CAULDRON[] = "cauldron", TALK[] = "talk", GIVE[] = "give", VERSUS[] = "versus",
               RESULT[] = "result", ARENA[] = "arena_question", WELCOME[] = "welcome", QUESTS[] = "quests",
               QUEST[] = "quest", MAP[] = "map", REALMS[] = "realms", STACK[] = "stack", TILES[] = "tiles",
               PRECIOUS[] = "precious_cards", REVEAL[] = "reveal", CHOICES[] = "hud_choices";

}  // namespace

const std::vector<ShotSet>& shot_sets() {
    static const std::vector<ShotSet> sets = {
        {"ground", take_ground},
        {"cards", take_cards},
        {"rarity", take_pages<PRECIOUS>},
        {"bag", take_pages<TILES>},
        {"allcards", take_all_cards},
        {"cardinplace", take_pages<STACK>},
        {"badlands", take_wilds},
        {"model", take_model},
        {"tag", take_pages<ACCOUNT>},
        {"spellstab", take_spells},
        {"chest", take_pages<CHEST>},
        {"realms", take_pages<REALMS>},
        {"atmosphere", take_hours},
        {"chardefault", take_pages<SIGN_UP>},
        {"hud", take_hud},
        {"pickup", take_pages<REVEAL>},
        {"controls", take_pages<CHOICES>},
        {"spellbook", take_pages<BOOK>},
        {"spellrecipes", take_pages<RECIPE>},
        {"cauldron", take_pages<CAULDRON>},
        {"duel", take_pages<ARENA, VERSUS, RESULT>},
        {"dialogue", take_pages<TALK, GIVE>},
        {"welcome", take_pages<WELCOME>},
        {"questlist", take_pages<QUESTS>},
        {"questline", take_pages<QUEST>},
        {"newareas", take_new_areas},
        {"map", take_pages<MAP>},
        {"title", [](Host host) { host.shoot_page("title", "g-title"); }},
        {"age", take_pages<AGE>},
    };
    return sets;
}

// --- The run ---

ScreenShots::ScreenShots()
    : _folder(ShotRun::folder("TEV_SHOTS_DIR", environment("TEV_SHOTS_DIR"))),
      _scale(ShotRun::real("TEV_SHOTS_SCALE", environment("TEV_SHOTS_SCALE"), 1)),
      _settle(ShotRun::real("TEV_SHOTS_SETTLE_SEC", environment("TEV_SHOTS_SETTLE_SEC"), 0)),
      _device(std::max(1, static_cast<int>(WIDTH * _scale)), std::max(1, static_cast<int>(HEIGHT * _scale))) {
    for (const char* const key : {"ingredients", "spells", "quests"}) state.unlock(key);
}

void ScreenShots::take() {
    const std::string wanted = environment("TEV_SHOTS_ONLY");
    if (wanted.empty()) return take_some_of_all(*this);
    for (const ShotSet& set : shot_sets())
        if (set.name == wanted) return set.take(*this);
    std::vector<std::string> names;
    for (const ShotSet& set : shot_sets()) names.emplace_back(set.name);
    ShotRun::give_up("TEV_SHOTS_ONLY: there is no set \"%s\" (there are: %s)", wanted, Text::join(names, ", "));
}

Picture ScreenShots::settled(ShotScene& scene, double seconds) {
    constexpr int FRAMES = 42;
    scene.pass(FRAMES * ShotScene::FRAME + seconds);
    Picture picture;
    for (int left = 2; left > 0 || ModelStill::awaited(scene.world); --left) picture = scene.shoot(ShotScene::FRAME);
    return picture;
}

void ScreenShots::_save(const std::string& name, ShotScene& scene) const {
    ShotRun::save(Text::format("%s/%s.png", _folder, name), settled(scene, _settle));
    Log::line("SHOT %s", name);
}

void ScreenShots::shoot(const std::string& name, const Build& build) {
    ShotScene scene(_device);
    Manual::show(scene.scene, build);
    _save(name, scene);
}

void ScreenShots::shoot_page(const std::string& page, const std::string& name) {
    const auto& pages = screen_pages();
    const auto found =
        std::find_if(pages.begin(), pages.end(), [&](const ScreenPage& one) { return one.name == page; });
    shoot(name.empty() ? "g-" + page : name, [found](Panel& ground) { found->build(ground, "Oba"); });
}

void ScreenShots::shoot_card(int kw, bool owned, std::string_view rarity, const std::string& name) {
    const Element* const known = ElementDB::by_kw(kw);
    if (!known) ShotRun::give_up("there is no element %d", kw);
    Element element = *known;
    if (!rarity.empty()) element.rarity = rarity;
    shoot(name, [&](Panel& ground) {
        ElementCard& card = ground.make<ElementCard>(element, owned);
        card.set_least_size(ElementCard::CARD_SIZE);
        card.pin({0.5f, 0.5f});
    });
}

void ScreenShots::shoot_area(const Spot& spot, const std::string& name) {
    const auto grid = ShotRigs::ground_grid_of(spot.area);
    const auto placed = ShotRigs::placed_in(spot.area);
    if (!grid || !placed) ShotRun::end();
    ShotScene scene(_device);
    const bool has_hour = spot.warm >= 0;
    Node3D& root = ShotRigs::world_root(scene.world, {has_hour ? "" : SkyPainted::DEFAULT});
    WorldNames::show_on(
        &ShotRigs::chase_camera(root, {spot.at.x, ShotRigs::standing_y(*grid, spot.at), spot.at.y}, spot.zoom), false);
    AreaView& view = ShotRigs::area_view(root, grid);
    if (has_hour) ShotRigs::hang_hour(root, view, spot.area, {spot.warm, spot.cold, 500});
    int count = 0;
    for (const Value& row : (*placed)["placements"].items())
        if (text_of(row, "kind") == "object" && text_of(row, "objectKind") != HouseRules::KIND)
            ShotRigs::place(root, *grid, row, Text::format("obj-%d", ++count));
    _save(name, scene);
}
