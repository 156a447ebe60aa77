// The map itself: drawn areas, roads and names, moved by a finger or the mouse, zoomed by two fingers or the wheel.
#pragma once

#include <optional>
#include <vector>

#include "screens/map/map_view.h"
#include "ui/control.h"

class MapCanvas final : public Control {
public:
    MapCanvas();

    void show(WorldMap map, const Value& player_info);
    void recentre();
    const MapView& view() const { return _view; }
    std::vector<Rect> names() const;    // where they stand
    std::vector<Rect> bubbles() const;  // at the player and at their house

protected:
    void paint(Pen& pen) override;
    void on_resize() override { recentre(); }
    void on_hear(ScreenEvent& event) override;

private:
    struct Name {  // measured once
        std::vector<std::string> lines;
        float width = 0;
    };
    struct Label {
        std::size_t area = 0;
        Rect rect;
        bool warns = false;  // of players who hurt each other, below the name
    };

    const MapArea& _area(int which) const { return _map.areas[static_cast<std::size_t>(which)]; }
    Rect _rect_of(const MapArea& area) const { return _view.to_screen(*area.box); }
    std::vector<Label> _labels() const;
    Rect _bubble_rect() const;
    Rect _house_bubble_rect() const;

    void _paint_road(Pen& pen, const MapRoad& road) const;
    void _paint_area(Pen& pen, const MapArea& area, bool is_selected) const;
    void _paint_label(Pen& pen, const Label& label) const;
    void _paint_house(Pen& pen) const;
    void _paint_player(Pen& pen) const;

    void _press(int finger, const glm::vec2& at);
    void _move(int finger, const glm::vec2& at);
    void _let_go(int finger, bool may_tap);
    void _tap(const glm::vec2& at);

    WorldMap _map;
    MapView _view;
    std::vector<Name> _names;
    std::optional<WorldMap::Spot> _player;
    int _selected = -1;
    bool _says_here = true, _says_house = true;  // the bubbles at the player and at their house

    struct Finger {
        int id;
        glm::vec2 at;
    };
    std::vector<Finger>::iterator _find(int finger);
    std::vector<Finger> _fingers;  // in the order in which they came; the mouse is one
    glm::vec2 _from{0}, _pan_from{0};
    bool _is_drag = false;  // by a finger that has been alone since it came
    bool _is_tap = false;   // which has hardly moved
    float _span = 0;        // between the first two
};
