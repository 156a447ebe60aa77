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
Column& framed(Panel& ground);                       // a form's column, as the front screens have it
void hold_down(Control& control);                    // as a finger does, from the next frame on, while nobody plays
void carry(const Control& from, const Control& to);  // as a hand does, from the next frame on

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
std::vector<ScreenPage> form_pages();
std::vector<ScreenPage> elements_pages();
std::vector<ScreenPage> account_pages();
std::vector<ScreenPage> title_pages();
std::vector<ScreenPage> realm_pages();
std::vector<ScreenPage> hud_pages();
std::vector<ScreenPage> arena_pages();
std::vector<ScreenPage> runner_pages();
std::vector<ScreenPage> spell_pages();
std::vector<ScreenPage> panels_pages();
std::vector<ScreenPage> talk_pages();
std::vector<ScreenPage> quest_pages();
std::vector<ScreenPage> map_pages();

Value many_areas(const std::string& player);  // a map of sixty
