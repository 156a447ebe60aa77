// Carrying things: tiles from one side to the other. The chest takes no quills.
#include "manual/flat_page.h"
#include "ui/dragging.h"

namespace {

// A tile that can be carried off. What travels is not the tile but its name and colour as data,
// from which the zone that takes the drop makes a new tile.
class Tile final : public Button, public DragSource {
public:
    Tile(std::string thing, const Colour& colour) : Button("", {}), _thing(std::move(thing)), _colour(colour) {
        Button::set_box(BoxStyle{.fill = _colour, .border = FlatPage::GOLD, .border_width = 2, .radius = 8});
        set_text_style(TextStyle{nullptr, 11, FlatPage::INK});
        // Uses the member, as the parameter has already been moved from.
        set_text(_thing);
        set_least_size({76, 56});
        set_pointer(Pointer::PASSES);
    }

    std::optional<Drag> begin_drag(const glm::vec2&) override {
        // A second tile, slightly clear and larger, follows the pointer in place of this one.
        auto preview = std::make_unique<Tile>(_thing, _colour);
        preview->set_opacity(0.85f);
        preview->set_scale(1.08f);
        Drag drag{Value::object({{"thing", _thing}, {"colour", _colour.to_hex()}}), std::move(preview)};
        // Only marked to go, since this method still runs on the tile and freeing it at once would
        // pull it away from under its caller.
        free_later();  // the drag goes on
        return drag;
    }

private:
    std::string _thing;
    Colour _colour;
};

// A side that holds tiles and takes new ones, except the one kind named by _refused. During a
// drag, on_drag lights it up if it would accept the data, and on_drag_end puts the plain look
// back.
class Zone final : public Panel, public DropTarget {
public:
    explicit Zone(std::string refused) : _refused(std::move(refused)) {
        set_pointer(Pointer::PASSES);
        _show(false);
        _tiles = &make<Grid>(3, glm::vec2(8, 8));
        set_stretch(1);
        set_least_size({0, 150});
    }

    void put(const std::string& thing, const Colour& colour) { _tiles->make<Tile>(thing, colour); }

    bool accepts(const Value& data, const glm::vec2&) override { return text_of(data, "thing") != _refused; }
    void drop(const Value& data, const glm::vec2&) override {
        // Counts on the colour being text that from_hex can read; begin_drag writes it with
        // to_hex.
        put(text_of(data, "thing"), *Colour::from_hex(text_of(data, "colour")));
    }
    // An empty place will do, as accepts looks only at the data. The chest thus stays dim while a
    // quill is carried.
    void on_drag(const Value& data) override { _show(accepts(data, {})); }
    void on_drag_end() override { _show(false); }

private:
    void _show(bool ready) {
        // Starts from a fresh card each time, so the glow of the ready state needs no undoing.
        BoxStyle box = FlatPage::card(FlatPage::PLUM, ready ? FlatPage::GOLD : hex("6b5a86"));
        if (ready) {
            box.shadow = FlatPage::GOLD.with_alpha(0.5f);
            box.shadow_size = 10;
            box.shadow_offset = {};
        }
        set_box(box);
    }

    std::string _refused;
    Grid* _tiles = nullptr;
};

// Two zones side by side, filled with a few tiles. The page itself takes no part in the dragging:
// tiles and zones meet through the interfaces that they implement.
class DraggingPage final : public FlatPage {
public:
    DraggingPage() : FlatPage("dragging") {}

protected:
    void on_build() override {
        Column& page = middle().make<Column>(10);
        page.make<Label>("Carry a tile to the other side. The chest takes no quills.",
                         TextStyle{pixel_font(), 16, LIGHT});
        Row& sides = page.make<Row>(16);
        Zone& bag = sides.make<Zone>("");
        Zone& chest = sides.make<Zone>("Quill");
        bag.put("Fire", hex("f2b49a"));
        bag.put("Quill", hex("e6dcc8"));
        bag.put("Water", hex("a9c8ee"));
        bag.put("Moss", hex("b6d79e"));
        chest.put("Stone", hex("cfc6bb"));
        if (is_still())
            later([&bag] {  // for the picture
                Screen& screen = *bag.screen();
                // Places are worked out in the screen's units and scaled for the event, as put_in
                // expects. The left button is set for the move too, since it is still held then.
                const auto put = [&screen](InputEvent::Type type, const glm::vec2& at) {
                    InputEvent event{type};
                    event.at = at * screen.scale();
                    event.button = PointerButton::LEFT;
                    screen.put_in(event);
                };
                // Far enough in from the bag's corner to fall on its first tile, which is at least
                // 76 by 56.
                const glm::vec2 from = bag.screen_rect().at + glm::vec2(50, 40);
                put(InputEvent::Type::POINTER_DOWN, from);
                // Moves 330 across and 60 down, towards the chest. No release follows, so the
                // picture shows the tile in the middle of its way.
                put(InputEvent::Type::POINTER_MOVE, from + glm::vec2(330, 60));
            });
    }
};

}  // namespace

std::unique_ptr<GalleryPage> dragging_page() { return std::make_unique<DraggingPage>(); }
