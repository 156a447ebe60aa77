#include "screens/manual/page.h"

#include "scene/platform.h"
#include "screens/forms/tev_forms.h"
#include "ui/images.h"

using namespace TevUI;

const std::vector<ScreenPage>& screen_pages() {
    static const std::vector<ScreenPage> pages = {
        {"palette", palette_page},
        {"looks", looks_page},
        {"buttons", buttons_page},
        {"fields", fields_page},
        {"form", form_page},
        {"question", question_page},
        {"sheet", sheet_page},
        {"tiles", tiles_page},
        {"cards", cards_page},
        {"precious_cards", precious_cards_page},
        {"reveal", reveal_page},
        {"carrying", carrying_page},
        {"sign_in", sign_in_page},
        {"sign_up_age", sign_up_age_page},
        {"sign_up_stores", sign_up_stores_page},
        {"sign_up_details", sign_up_details_page},
        {"sign_up_character", sign_up_character_page},
        {"welcome", welcome_page},
        {"welcome_child", welcome_child_page},
        {"account", account_page},
        {"account_dev", account_dev_page},
        {"age", age_page},
        {"title", title_page},
        {"title_new", title_new_page},
        {"title_full", title_full_page},
        {"title_closed", title_closed_page},
        {"title_wait", title_wait_page},
        {"title_old", title_old_page},
        {"realms", realms_page},
        {"realms_invite", realms_invite_page},
        {"hud", hud_page},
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
        {"sign_spell", sign_spell_page},
        {"arena_question", arena_question_page},
        {"versus", versus_page},
        {"versus_unknown", versus_unknown_page},
        {"result", result_page},
        {"result_beast", result_beast_page},
        {"result_tie", result_tie_page},
        {"runner", runner_page},
        {"runner_day", runner_day_page},
        {"runner_night", runner_night_page},
        {"runner_over", runner_over_page},
        {"runner_full", runner_full_page},
        {"ingredients", ingredients_page},
        {"book", book_page},
        {"book_first", book_first_page},
        {"book_kind", book_kind_page},
        {"book_circle", book_circle_page},
        {"book_word", book_word_page},
        {"book_fills", book_fills_page},
        {"book_carry", book_carry_page},
        {"recipe", recipe_page},
        {"spells_none", spells_none_page},
        {"stack", stack_page},
        {"stack_spell", stack_spell_page},
        {"chest", chest_page},
        {"chest_empty", chest_empty_page},
        {"chest_full", chest_full_page},
        {"cauldron", cauldron_page},
        {"cauldron_empty", cauldron_empty_page},
        {"cauldron_full", cauldron_full_page},
        {"cauldron_ask", cauldron_ask_page},
        {"cauldron_leave", cauldron_leave_page},
        {"talk", talk_page},
        {"talk_long", talk_long_page},
        {"talk_list", talk_list_page},
        {"talk_nine", talk_nine_page},
        {"talk_thirty", talk_thirty_page},
        {"give", give_page},
        {"quests", quests_page},
        {"quests_none", quests_none_page},
        {"quest", quest_page},
        {"map", map_page},
        {"map_sixty", map_sixty_page},
        {"map_silent", map_silent_page},
    };
    return pages;
}

void Manual::show(Scene& scene, const std::function<void(Panel& ground)>& page) {
    Layer& layer = scene.root().make<Layer>(10);
    layer.make<Gradient>(std::vector<ColourStop>{{0, rgb(0x5b4a78)}, {1, rgb(0x1c1426)}}).fill();
    Panel& ground = layer.make<Panel>();
    ground.fill();
    ground.set_pointer(Control::Pointer::STOPS);
    page(ground);
}

bool Manual::is_upright(const Panel& ground) { return ground.size().y > ground.size().x; }

bool Manual::is_played_with() {
    const Platform& device = Platform::current();
    return !device.window().empty() && !dynamic_cast<const NotchedPhone*>(&device);
}

Grid& Manual::cards(Panel& ground, int columns, int columns_upright) {
    const float scale = TevForms::upright_scale(ground.size());
    const float half = (ground.size().x / 2 - 14) / scale;
    Grid& grid = ground.make<Grid>(is_upright(ground) ? columns_upright : columns, glm::vec2(12, 12));
    grid.set_edges({0.5f, 0.5f, 0.5f, 0.5f}, {-half, 0, half, 0}, {0.5f, 0.5f});
    grid.set_scale(scale);
    return grid;
}

Column& Manual::card(Grid& cards, const std::string& title, bool on_light) {
    BoxStyle look = on_light ? box(CARD_BG, LINE, 2, 12, {14, 10}) : box(PLUM, GOLD_OUTLINE, 2, 12, {14, 10});
    drop_shadow(look, SCRIM.with_alpha(0.5f), 4);
    Panel& panel = cards.make<Panel>(look);
    panel.set_stretch(1);
    Column& column = panel.make<Column>(8);
    column.make<Label>(title, label_settings(pixel_font(), 15, on_light ? GOLD_OUTLINE : GOLD_LABEL));
    return column;
}

Column& Manual::framed(Panel& ground) {
    Panel& frame = ground.make<Panel>(box(PLUM, GOLD_OUTLINE, 4, 18));
    frame.fill(10);
    Column& column = frame.make<Column>(8);
    column.set_edges({0.5f, 0.5f, 0.5f, 0.5f}, {-150, 0, 150, 0}, {0.5f, 0.5f});
    frame.resized().connect(column, [&frame, &column] { column.set_scale(TevForms::form_scale(frame.size())); });
    return column;
}

void Manual::hold_down(Control& control) {
    if (is_played_with()) return;
    control.later([&control] {
        InputEvent event{InputEvent::Type::TOUCH_DOWN};
        event.finger = static_cast<int>(control.id());  // each by a finger of its own
        event.at = control.screen_rect().centre() * control.screen()->scale();
        control.screen()->put_in(event);
    });
}
