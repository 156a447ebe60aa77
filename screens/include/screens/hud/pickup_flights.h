// What the player gets is seen beside the button that it belongs to, and then slides in: all of a moment as one haul.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "ui/label.h"
#include "ui/layouts.h"

class ActionButtons;
class PlayerState;
class Texture;

class PickupFlights final : public Control {
public:
    static constexpr std::size_t FLY_MAX_KINDS = 9;  // in one haul; others wait for the next

    PickupFlights(ActionButtons& buttons, PlayerState* state);

    void show_pickup(int kw, int quantity);  // as many as the bag holds now
    void show_spell_pickup(const std::string& spell);

    std::size_t flight_kinds(std::string_view tab = "ingredients") const;
    static std::vector<glm::vec2> haul_offsets(std::size_t count, const glm::vec2& tile, float gap);

private:
    struct Arrival {
        std::string key;    // the same again only counts on
        std::string model;  // of `Models`
        Colour colour;
        std::string badge;
        std::shared_ptr<Texture> sign{};  // of a spell, in place of the model
    };
    struct Tile {
        Arrival what;
        Panel* panel;
        Label* badge;
        Control* picture = nullptr;
        glm::vec2 place{0};
        bool landed = false;
    };
    struct Haul {
        std::string_view tab;
        std::vector<Tile> tiles{};
        std::vector<Arrival> waiting{};
        bool sliding = false;
        bool pictures_due = false;
        std::int64_t shown_ms = 0;
    };

    void _fly(Haul& haul, Arrival arrival);
    Tile _make_tile(Arrival arrival);
    void _lay_out(Haul& haul);
    void _show_pictures(Haul& haul);
    void _start(Haul& haul);
    void _land(Haul& haul, Tile& tile);
    void _finish(Haul& haul);

    ActionButtons& _buttons;
    PlayerState* _state;
    Haul _bag{.tab = "ingredients"}, _book{.tab = "spells"};
};
