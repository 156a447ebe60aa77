#include "screens/manual/page.h"

#include "scene/platform.h"
#include "screens/forms/tev_forms.h"
#include "ui/images.h"

using namespace TevUI;

const std::vector<ScreenPage>& screen_pages() {
    static const std::vector<ScreenPage> pages = [] {
        std::vector<ScreenPage> all = {
            {"palette", palette_page}, {"looks", looks_page}, {"buttons", buttons_page}, {"fields", fields_page}};
        for (const auto& some :
             {form_pages(), elements_pages(), account_pages(), title_pages(), realm_pages(), hud_pages(), arena_pages(),
              runner_pages(), spell_pages(), panels_pages(), talk_pages(), quest_pages(), map_pages()})
            all.insert(all.end(), some.begin(), some.end());
        return all;
    }();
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

void Manual::carry(const Control& from, const Control& to) {
    from.screen()->scene().root().later([&from, &to] {
        Screen& screen = *from.screen();
        const glm::vec2 begin = from.screen_rect().centre();
        for (const auto& [type, at] : {std::pair{InputEvent::Type::POINTER_DOWN, begin},
                                       {InputEvent::Type::POINTER_MOVE, begin + glm::vec2(20, 0)},
                                       {InputEvent::Type::POINTER_MOVE, to.screen_rect().centre()}}) {
            InputEvent event{type};
            event.at = at * screen.scale();
            if (type == InputEvent::Type::POINTER_DOWN) event.button = PointerButton::LEFT;
            screen.put_in(event);
        }
    });
}
