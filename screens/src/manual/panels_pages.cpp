// The panels in which elements go from one place to another, with few, some and all kinds of them.
#include "screens/manual/page.h"
#include "screens/panels/cauldron_panel.h"
#include "screens/panels/chest_panel.h"
#include "screens/player_state.h"
#include "ui/images.h"

namespace {

ChestPanel::Piles piles(int kinds, int most) {
    ChestPanel::Piles made;
    for (int kw = 1; kw <= kinds; ++kw) made.push_back({kw * 7 % 64 + 1, kw * kw % most + 1});
    return made;
}

// Whatever is asked for happens.
class OpenChest final : public Panel {
public:
    OpenChest(int in_bag, int in_chest) {
        fill();
        state.set_inventory(piles(in_bag, 30));
        _items = piles(in_chest, 1200);
        panel = &make<ChestPanel>(state, "carry-1", _items);
        panel->move_requested.connect(
            [this](int kw, int n, const std::string& to) { _move(kw, to == "bag" ? n : -n); });
    }

    PlayerState state;
    ChestPanel* panel;

private:
    void _move(int kw, int into_bag) {
        bool found = false;
        for (ElementPile& pile : _items)
            if (pile.kw == kw) found = true, pile.quantity -= into_bag;
        if (!found) _items.push_back({kw, -into_bag});
        panel->apply_move(true, kw, state.inventory_count(kw) + into_bag, _items);
    }

    ChestPanel::Piles _items;
};

class OpenCauldron final : public Panel {
public:
    explicit OpenCauldron(int in_bag, BrewRules::Tosses tosses = {}) : _tosses(std::move(tosses)) {
        fill();
        make<Gradient>(std::vector<ColourStop>{{0, TevUI::rgb(0x8ecdf2)}, {1, TevUI::rgb(0x7cc46a)}}).fill();
        state.set_inventory(piles(in_bag, 30));
        panel = &make<CauldronPanel>(state, _tosses);
        panel->drop_requested.connect([this](int kw) {
            _tosses.push_back(kw);
            state.set_inventory_one(kw, state.inventory_count(kw) - 1);
            panel->set_seq(_tosses);
        });
    }

    PlayerState state;
    CauldronPanel* panel;

private:
    BrewRules::Tosses _tosses;
};

void chest_empty_page(Panel& ground, const std::string&) { ground.make<OpenChest>(0, 0); }
void chest_page(Panel& ground, const std::string&) { ground.make<OpenChest>(3, 9); }
void chest_full_page(Panel& ground, const std::string&) { ground.make<OpenChest>(64, 64); }

void cauldron_page(Panel& ground, const std::string&) {
    OpenCauldron& open = ground.make<OpenCauldron>(3, BrewRules::Tosses{30, 22});
    open.panel->want_drop(8);
    open.state.set_inventory_one(8, 0);
    open.panel->show_refusal("You don't have any more of that", 8);
}

void cauldron_empty_page(Panel& ground, const std::string&) { ground.make<OpenCauldron>(0); }

void cauldron_full_page(Panel& ground, const std::string&) {
    CauldronPanel& panel = *ground.make<OpenCauldron>(64, BrewRules::Tosses{30, 22}).panel;
    if (!Manual::is_played_with()) Manual::carry(*panel.pouch().grid.inside()[5], panel.zone());
}

void cauldron_ask_page(Panel& ground, const std::string&) { ground.make<OpenCauldron>(12).panel->want_drop(8); }

void cauldron_leave_page(Panel& ground, const std::string&) {
    ground.make<OpenCauldron>(12, BrewRules::Tosses{30, 22}).panel->request_close();
}

}  // namespace

std::vector<ScreenPage> panels_pages() {
    return {{"chest", chest_page},
            {"chest_empty", chest_empty_page},
            {"chest_full", chest_full_page},
            {"cauldron", cauldron_page},
            {"cauldron_empty", cauldron_empty_page},
            {"cauldron_full", cauldron_full_page},
            {"cauldron_ask", cauldron_ask_page},
            {"cauldron_leave", cauldron_leave_page}};
}
