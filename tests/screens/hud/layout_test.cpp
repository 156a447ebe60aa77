// Everything that is up at once finds its place on every screen.
#include <gtest/gtest.h>

#include <algorithm>
#include <optional>

#include "core/text.h"
#include "rules/wire/content.h"
#include "rules/wire/quests.h"
#include "scene/platform.h"
#include "scene/scene.h"
#include "screens/hud/hud.h"
#include "screens/manual/page.h"
#include "screens/player_state.h"

namespace {

// Whatever takes presses gets them, wherever it can be hit.
void expect_free(const Control& control, const std::string& where) {
    if (!control.visible() || control.is_deaf()) return;
    const bool yields = dynamic_cast<const JumpPad*>(&control);  // its circle is larger than what is seen of it
    constexpr int STEPS = 8;
    for (int i = 0; i < STEPS * STEPS && !yields && control.pointer() != Control::Pointer::IGNORES; ++i) {
        const glm::vec2 own = control.size() * (glm::vec2(i % STEPS, i / STEPS) + 0.5f) / static_cast<float>(STEPS);
        if (!control.is_hit(own)) continue;
        const glm::vec2 at = control.to_screen(own);
        const Control* const hears = control.screen()->at(at);
        if (hears == &control || (hears && hears->is_under(control))) continue;
        ADD_FAILURE() << where << ": " << control.name() << control.marks["census"].as_text() << " lies under "
                      << (hears ? hears->name() + hears->marks["census"].as_text() : "nothing") << " at " << at.x
                      << ", " << at.y;
        break;
    }
    for (const Control* const inside : control.inside()) expect_free(*inside, where);
}

// What is to be read stands on the screen, and clear of each other.
void expect_readable(const Hud& hud, const std::string& where) {
    std::vector<const Control*> all = {&hud.toast, &hud.placing,  &hud.connection, &hud.round,
                                       &hud.sign,  &hud.statuses, &hud.pill};
    for (const char* const spell : {"found-chest", "freeze-area"}) all.push_back(hud.spell_bar.button(spell));
    if (const Control* const card = hud.quest_cards.first<Panel>()) all = {card};  // which lies over spells, upright
    std::erase_if(all, [](const Control* one) { return !one || !one->shown(); });
    for (const Control* const one : all) {
        const Rect rect = one->screen_rect();
        EXPECT_TRUE(rect.at.x >= 0 && rect.end().x <= hud.screen()->size().x) << where << ": " << one->name();
        for (const Rect& thumb : hud.toast.thumbs()) {
            const Control& layer = *hud.toast.above();
            const Rect drawn{layer.to_screen(thumb.at), layer.to_screen(thumb.end()) - layer.to_screen(thumb.at)};
            EXPECT_FALSE(one == &hud.connection && rect.meets(drawn)) << where << ": it lies under the thumbs";
        }
        for (const Control* const other : all)
            EXPECT_FALSE(one != other && rect.meets(other->screen_rect()))
                << where << ": " << one->name() << " on " << other->name();
    }
}

TEST(HudLayout, LeavesEveryPressToWhomItIsMeantFor) {
    Content::load();
    const struct {
        int width, height, notch;
        const char* player = "Esmeralda";
    } phones[] = {{844, 390, 0},   {740, 360, 44}, {390, 844, 0},
                  {2560, 1080, 0}, {1280, 800, 0}, {844, 390, 0, "ほしぞらをわたるまほうつかいのこどもたち"},
                  {768, 1024, 0},  {700, 700, 0}};
    for (const ScreenPage& page : screen_pages()) {
        if (!page.name.starts_with("hud") || page.name == "hud_connection") continue;  // whose panel may cover others
        for (const auto& phone : phones) {
            const Manual::NotchedPhone glass(phone.width, phone.height, phone.notch);
            Scene scene;
            scene.root().set_size(phone.width, phone.height);
            const Screen screen(scene);
            Panel& ground = scene.root().make<Layer>(10).make<Panel>();
            ground.fill();
            page.build(ground, phone.player);
            for (int i = 0; i < 40; ++i) scene.frame(1.0 / 60);
            const std::string where = Text::format("%s on %d × %d", page.name, phone.width, phone.height);
            expect_free(ground, where);
            if (const Hud* const hud = ground.first<Hud>()) expect_readable(*hud, where);
        }
    }
}

TEST(HudLayout, LeavesTheHealthClearOfALongQuest) {
    const Manual::NotchedPhone glass(640, 360, 0);
    Scene scene;
    scene.root().set_size(640, 360);
    const Screen screen(scene);
    PlayerState state;
    Hud& hud = scene.root().make<Layer>(10).make<Hud>(&state);
    hud.quest_line.set_main_quest(Value::object({{"line", "Ask Aldous in the square about mushrooms"}}));
    scene.frame(0.1);
    EXPECT_FALSE(hud.quest_line.first<Panel>()->screen_rect().meets(hud.vitals.first<Panel>()->screen_rect()));
}

// Held sideways, and free at both ends, whichever of them has the notch.
struct LongPhone final : Platform {
    LongPhone() { _become_current(); }
    ~LongPhone() override { _stop_being_current(); }
    PixelRect window() const override { return {0, 0, 852, 393}; }
    PixelRect safe_area() const override { return {59, 0, 734, 393}; }
};

TEST(HudLayout, TellsEveryTaskWhole) {
    Content::load();
    const LongPhone glass;
    Scene scene;
    scene.root().set_size(852, 393);
    const Screen screen(scene);
    PlayerState state;
    Hud& hud = scene.root().make<Layer>(10).make<Hud>(&state);
    for (const std::string& quest : Quests::main_order())
        for (const std::string& task : Quests::step_titles_of(quest)) {
            hud.quest_line.set_main_quest(Value::object({{"line", task}}));
            scene.frame(0.1);
            const Label& words = *hud.quest_line.first<Label>();
            EXPECT_GE(words.size().x, words.style().width(task)) << task;
        }
}

TEST(HudLayout, NamesSpellsClearOfTheRound) {
    Content::load();
    Scene scene;
    const Screen screen(scene);
    PlayerState state;
    const std::vector<std::string> spells = {"fireball",    "healing",         "shield",
                                             "freeze-area", "lightning-tower", "speed"};
    state.set_spells(spells);
    state.set_spell_bar(SpellBarRules::filled(spells), true);
    Hud& hud = scene.root().make<Layer>(10).make<Hud>(&state);
    hud.round.show(Value::object({{"won", true}, {"rewardName", "Heart Shaped Leaf"}}));
    scene.frame(0.1);
    EXPECT_EQ(hud.round.first<Label>()->line_count(), 2u);
    for (int place = 0; place < 6; ++place) {
        InputEvent event{.type = InputEvent::Type::KEY_DOWN};
        event.key = static_cast<Key>(static_cast<int>(Key::DIGIT_1) + place);
        scene.put_in(event);
        scene.frame(0.1);
        const Control& name = *hud.spell_bar.inside().back();
        EXPECT_TRUE(name.shown());
        EXPECT_FALSE(name.screen_rect().meets(hud.round.screen_rect())) << name.first<Label>()->text();
    }
}

TEST(HudLayout, MovesWordsAsThePhoneIsTurned) {
    Scene scene;
    const Screen screen(scene);
    Hud& hud = scene.root().make<Layer>(10).make<Hud>();
    hud.set_jump(JumpPad::Does::JUMP);
    for (const glm::ivec2& turned : {glm::ivec2(390, 844), glm::ivec2(844, 390)}) {
        hud.toast.show("Walk with your left thumb");
        scene.frame(0.1);
        scene.root().set_size(turned.x, turned.y);
        for (int i = 0; i < 3; ++i) scene.frame(0.1);
        const Rect moved = hud.toast.screen_rect();
        hud.toast.show("Walk with your left thumb");
        scene.frame(0.1);
        EXPECT_EQ(moved.at, hud.toast.screen_rect().at) << "at a height of " << turned.y;
    }
}

TEST(HudLayout, TellsTheDeadWhyItStaysDark) {
    Scene scene;
    const Screen screen(scene);
    const Hud& hud = scene.root().make<Layer>(10).make<Hud>();
    const auto all = hud.inside();
    const auto place = [&](const Control* part) { return std::find(all.begin(), all.end(), part); };
    EXPECT_LT(place(&hud.veil), place(&hud.connection));
}

}  // namespace
