// Piles of elements that are carried from one side of a panel to the other.
#pragma once

#include <functional>
#include <map>
#include <optional>

#include "screens/elements/element_tile.h"
#include "ui/dragging.h"

class PlayerState;

// What is carried.
struct TileDrag {
    int kw = 0;
    int n = 0;
    std::string from{};  // the side

    Value write() const;
    static TileDrag read(const Value& data);
};

class DragTile final : public ElementTile, public DragSource {
public:
    static constexpr int WHOLE_PILE = -1;

    DragTile(const Element& element, std::string from, int drag_n = WHOLE_PILE);
    // May change while it stands.
    void stand_for(std::string from, int drag_n, std::function<void(int)> on_tap);
    void show_pile(int count);
    std::optional<Drag> begin_drag(const glm::vec2& own_point) override;

private:
    std::string _from;
    int _drag_n;  // how many go at once
    std::function<void(int)> _on_tap;
};

// The panel that it stands in decides what it takes.
class DropZone final : public Panel, public DropTarget {
public:
    explicit DropZone(std::string side);

    const std::string side;
    std::optional<BoxStyle> idle_style, ready_style;  // while it could take what is carried; one may have no frame
    std::function<bool(const TileDrag&)> accepts_tile;
    std::function<void(const TileDrag&)> dropped;
    std::function<void(bool)> drag_changed;  // something that it takes is on its way, or nothing any more

    bool accepts(const Value& data, const glm::vec2& own_point) override;
    void drop(const Value& data, const glm::vec2& own_point) override;
    void on_drag(const Value& data) override;
    void on_drag_end() override;
};

// One side: its picture and name, and below them a zone with its tiles.
class BagSide final : public Column {
public:
    BagSide(std::string side, std::unique_ptr<Control> picture, std::string name, std::string empty_words);

    Row& head;
    DropZone& zone;
    Grid& grid;
    Label& empty;
};

namespace BagTiles {

inline constexpr int COLUMNS = 4;

using Counts = std::map<int, int>;  // by element
Counts bag_counts(const PlayerState& player);

BoxStyle zone_style();
BoxStyle zone_ready_style();

// Tiles that are there already stay, so that a finger on one keeps it while the piles change. The words show when there
// is nothing.
void fill(Grid& grid, Label& empty, const Counts& counts, const std::string& from,
          const std::function<void(int)>& on_tap, int drag_n = DragTile::WHOLE_PILE);
DragTile* pile_of(const Grid& grid, int kw);  // nothing where there is none
void shake(const Grid& grid, int kw);         // in sight, wherever its side was scrolled to

}  // namespace BagTiles
