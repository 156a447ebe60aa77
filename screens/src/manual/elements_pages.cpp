// The elements as tiles and as cards, and piles that are carried from side to side.
#include <algorithm>

#include "client/theme/element_db.h"
#include "screens/elements/bag_tiles.h"
#include "screens/elements/element_card.h"
#include "screens/elements/got_reveal.h"
#include "screens/forms/tev_forms.h"
#include "screens/manual/page.h"

using namespace TevUI;

namespace {

void tiles_page(Panel& ground, const std::string&) {
    Grid& grid = ground.make<Grid>(Manual::is_upright(ground) ? 6 : 12, glm::vec2(6, 5));
    grid.pin({0.5f, 0.5f});
    grid.set_scale(TevForms::upright_scale(ground.size()));
    for (const Element* const element : ElementDB::grid_elements()) {
        using enum ElementTile::Look;
        const int kw = element->kw;
        const auto look = kw % 11 == 5 ? HIDDEN : kw % 7 == 3 ? UNHELD : HELD;
        const int count = kw % 9 == 0 ? kw * 20 : kw % 5 * (kw % 4 + 1);
        grid.make<ElementTile>(*element, look, look == HELD ? count : 0);
    }
}

void show_cards(Panel& ground, const std::vector<std::pair<Element, bool>>& shown) {
    Grid& row = ground.make<Grid>(Manual::is_upright(ground) ? 2 : 4, glm::vec2(8, 8));
    row.pin({0.5f, 0.5f});
    row.set_scale(TevForms::upright_scale(ground.size()));
    for (const auto& [element, owned] : shown) {
        constexpr float SCALE = 0.66f;
        Panel& place = row.make<Panel>();
        place.set_least_size(ElementCard::CARD_SIZE * SCALE);
        ElementCard& card = place.make<ElementCard>(element, owned);
        card.set_pivot({0, 0});
        card.set_scale(SCALE);
        card.set_rect({{0, 0}, ElementCard::CARD_SIZE});
    }
}

// With the longest name and text.
const Element& longest_of(std::string_view rarity) {
    const auto length = [rarity](const Element* one) {
        return one->rarity == rarity ? one->name.size() * 3 + ElementDB::card_text(*one, true).size() : 0;
    };
    const auto all = ElementDB::grid_elements();
    return **std::max_element(all.begin(), all.end(), [length](auto* a, auto* b) { return length(a) < length(b); });
}

void cards_page(Panel& ground, const std::string&) {
    show_cards(ground, {{longest_of("abundant"), true},
                        {longest_of("common"), true},
                        {longest_of("uncommon"), true},
                        {longest_of("rare"), true}});
}

void precious_cards_page(Panel& ground, const std::string& player) {
    Element wordy = longest_of("mythical");
    wordy.name = "The " + player + " of the Four-leaved Clover";
    wordy.desc =
        "It grows where nobody looks for it, between the third and the fourth stone of the old bridge — and whoever "
        "takes it home has to promise the water to bring it back before the next moon is round.";
    wordy.collect_text.clear();
    show_cards(ground,
               {{longest_of("legendary"), true}, {longest_of("mythical"), true}, {wordy, true}, {wordy, false}});
}

// Whatever is dropped goes over, and both sides are filled anew.
class Swap final : public Panel {
public:
    explicit Swap(bool upright) {
        set_margins({16, 10});
        Panel& sides = upright ? static_cast<Panel&>(make<Column>(10)) : make<Row>(16);
        for (const char* const side : {"bag", "chest"}) {
            const bool is_bag = side == std::string_view("bag");
            BagSide& made =
                sides.make<BagSide>(side, nullptr, is_bag ? "Your bag" : "The chest", "Drag something over.");
            made.set_stretch(1);
            made.zone.accepts_tile = [side](const TileDrag& tile) { return tile.from != side; };
            made.zone.dropped = [this, is_bag](const TileDrag& tile) {
                _counts[is_bag ? 1 : 0].erase(tile.kw);
                _counts[is_bag ? 0 : 1][tile.kw] += tile.n;
                _fill();
            };
            _sides[is_bag ? 0 : 1] = &made;
        }
        for (int kw = 1; kw <= 30; ++kw) _counts[0][kw] = kw * kw % 23 * (kw % 9 == 0 ? 90 : 1);
        _fill();
    }

    void carry_one() const { Manual::carry(*_sides[0]->grid.inside()[6], _sides[1]->zone); }

private:
    void _fill() {
        for (std::size_t i = 0; i < _sides.size(); ++i)
            BagTiles::fill(_sides[i]->grid, _sides[i]->empty, _counts[i], _sides[i]->zone.side, [](int) {});
    }

    std::array<BagSide*, 2> _sides{};
    std::array<BagTiles::Counts, 2> _counts;
};

void carrying_page(Panel& ground, const std::string&) {
    Swap& swap = ground.make<Swap>(Manual::is_upright(ground));
    const float scale = TevForms::upright_scale(ground.size());
    swap.set_pivot({0, 0});
    swap.set_rect({{0, 0}, ground.size() / scale});
    swap.set_scale(scale);
    if (!Manual::is_played_with()) swap.carry_one();
}

// --- Something new ---

void reveal_page(Panel& ground, const std::string&) {
    const Element& found = longest_of("mythical");
    ground.make<GotReveal>(std::make_unique<ElementCard>(found, true), "You found " + found.name + "!",
                           TevForms::cast_button(true, nullptr));
}

}  // namespace

std::vector<ScreenPage> elements_pages() {
    return {{"tiles", tiles_page},
            {"cards", cards_page},
            {"precious_cards", precious_cards_page},
            {"reveal", reveal_page},
            {"carrying", carrying_page}};
}
