// The manual of the screens: each page shows what something looks like, in every state.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "client/theme/tev_ui.h"
#include "scene/platform.h"
#include "ui/layouts.h"
#include "ui/screen.h"

struct ScreenPage {
    std::string name;
    std::function<void(Panel& ground, const std::string& player)> build;
};

const std::vector<ScreenPage>& screen_pages();

// --- What the pages share ---

namespace Manual {

// On a layer of its own, behind which the game would be.
void show(Scene& scene, const std::function<void(Panel& ground)>& page);

bool is_upright(const Panel& ground);
bool is_played_with();  // else it shows itself in use
Grid& cards(Panel& ground, int columns, int columns_upright = 1);
Column& card(Grid& cards, const std::string& title, bool on_light = false);
Column& framed(Panel& ground);     // a form's column, as the front screens have it
void hold_down(Control& control);  // as a finger does, from the next frame on, while nobody plays

// While it is there, so much of the screen's left side can't be seen, in pixels.
class NotchedPhone final : public Platform {
public:
    NotchedPhone(int width, int height, int notch, float ratio = 1)
        : _window{0, 0, width, height}, _notch(notch), _ratio(ratio) {
        _become_current();
    }
    ~NotchedPhone() override { _stop_being_current(); }
    PixelRect window() const override { return _window; }
    PixelRect safe_area() const override { return {_notch, 0, _window.width - _notch, _window.height}; }
    float pixel_ratio() const override { return _ratio; }

private:
    PixelRect _window;
    int _notch;
    float _ratio;
};

}  // namespace Manual

// The pages, by file.
void palette_page(Panel& ground, const std::string& player);
void looks_page(Panel& ground, const std::string& player);
void buttons_page(Panel& ground, const std::string& player);
void fields_page(Panel& ground, const std::string& player);
void form_page(Panel& ground, const std::string& player);
void question_page(Panel& ground, const std::string& player);
void sheet_page(Panel& ground, const std::string& player);
void tiles_page(Panel& ground, const std::string& player);
void cards_page(Panel& ground, const std::string& player);
void precious_cards_page(Panel& ground, const std::string& player);
void reveal_page(Panel& ground, const std::string& player);
void carrying_page(Panel& ground, const std::string& player);
void sign_in_page(Panel& ground, const std::string& player);
void sign_up_age_page(Panel& ground, const std::string& player);
void sign_up_stores_page(Panel& ground, const std::string& player);
void sign_up_details_page(Panel& ground, const std::string& player);
void sign_up_character_page(Panel& ground, const std::string& player);
void welcome_page(Panel& ground, const std::string& player);
void welcome_child_page(Panel& ground, const std::string& player);
void account_page(Panel& ground, const std::string& player);
void account_dev_page(Panel& ground, const std::string& player);
void age_page(Panel& ground, const std::string& player);
void title_page(Panel& ground, const std::string& player);
void title_new_page(Panel& ground, const std::string& player);
void title_full_page(Panel& ground, const std::string& player);
void title_closed_page(Panel& ground, const std::string& player);
void title_wait_page(Panel& ground, const std::string& player);
void title_old_page(Panel& ground, const std::string& player);
void realms_page(Panel& ground, const std::string& player);
void realms_invite_page(Panel& ground, const std::string& player);
void hud_page(Panel& ground, const std::string& player);
void hud_battle_page(Panel& ground, const std::string& player);
void hud_ready_page(Panel& ground, const std::string& player);
void hud_notices_page(Panel& ground, const std::string& player);
void hud_choices_page(Panel& ground, const std::string& player);
void profile_menu_page(Panel& ground, const std::string& player);
void hud_tip_page(Panel& ground, const std::string& player);
void hud_tag_page(Panel& ground, const std::string& player);
void hud_thumbs_page(Panel& ground, const std::string& player);
void hud_connection_page(Panel& ground, const std::string& player);
void sign_page(Panel& ground, const std::string& player);
void sign_spell_page(Panel& ground, const std::string& player);
void arena_question_page(Panel& ground, const std::string& player);
void versus_page(Panel& ground, const std::string& player);
void versus_unknown_page(Panel& ground, const std::string& player);
void result_page(Panel& ground, const std::string& player);
void result_beast_page(Panel& ground, const std::string& player);
void result_tie_page(Panel& ground, const std::string& player);
void runner_page(Panel& ground, const std::string& player);
void runner_day_page(Panel& ground, const std::string& player);
void runner_night_page(Panel& ground, const std::string& player);
void runner_over_page(Panel& ground, const std::string& player);
void runner_full_page(Panel& ground, const std::string& player);
void ingredients_page(Panel& ground, const std::string& player);
void book_page(Panel& ground, const std::string& player);
void book_first_page(Panel& ground, const std::string& player);
void book_kind_page(Panel& ground, const std::string& player);
void book_circle_page(Panel& ground, const std::string& player);
void book_word_page(Panel& ground, const std::string& player);
void book_fills_page(Panel& ground, const std::string& player);
void book_carry_page(Panel& ground, const std::string& player);
void recipe_page(Panel& ground, const std::string& player);
void spells_none_page(Panel& ground, const std::string& player);
void stack_page(Panel& ground, const std::string& player);
void stack_spell_page(Panel& ground, const std::string& player);
void chest_page(Panel& ground, const std::string& player);
void chest_empty_page(Panel& ground, const std::string& player);
void chest_full_page(Panel& ground, const std::string& player);
void cauldron_page(Panel& ground, const std::string& player);
void cauldron_empty_page(Panel& ground, const std::string& player);
void cauldron_full_page(Panel& ground, const std::string& player);
void cauldron_ask_page(Panel& ground, const std::string& player);
void cauldron_leave_page(Panel& ground, const std::string& player);
void talk_page(Panel& ground, const std::string& player);
void talk_long_page(Panel& ground, const std::string& player);
void talk_list_page(Panel& ground, const std::string& player);
void talk_nine_page(Panel& ground, const std::string& player);
void talk_thirty_page(Panel& ground, const std::string& player);
void give_page(Panel& ground, const std::string& player);
void quests_page(Panel& ground, const std::string& player);
void quests_none_page(Panel& ground, const std::string& player);
void quest_page(Panel& ground, const std::string& player);
void map_page(Panel& ground, const std::string& player);
void map_sixty_page(Panel& ground, const std::string& player);
void map_silent_page(Panel& ground, const std::string& player);

Value many_areas(const std::string& player);  // a map of sixty
