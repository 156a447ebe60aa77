#include "screens/elements/bag_tiles.h"

#include "client/theme/element_db.h"
#include "core/text.h"
#include "screens/player_state.h"
#include "ui/scroller.h"

using namespace TevUI;

Value TileDrag::write() const { return Value::object({{"kw", kw}, {"n", n}, {"from", from}}); }

TileDrag TileDrag::read(const Value& data) {
    return {int_of<int>(data, "kw"), int_of<int>(data, "n"), text_of(data, "from")};
}

// --- Tiles ---

DragTile::DragTile(const Element& element, std::string from, int drag_n)
    : ElementTile(element), _from(std::move(from)), _drag_n(drag_n) {
    pressed.connect([this] {
        const auto tapped = _on_tap;  // which may take the tile away
        if (tapped) tapped(kw);
    });
}

void DragTile::stand_for(std::string from, int drag_n, std::function<void(int)> on_tap) {
    _from = std::move(from);
    _drag_n = drag_n;
    _on_tap = std::move(on_tap);
}

void DragTile::show_pile(int count) {
    set_count(count);
    set_spent(count <= 0);
    marks.set("census", Text::format("%s:%d:%d", _from, kw, count));
}

std::optional<Drag> DragTile::begin_drag(const glm::vec2&) {
    if (count() <= 0) return std::nullopt;
    const bool whole = _drag_n < 0;
    auto preview = std::make_unique<ElementTile>(*ElementDB::by_kw(kw), Look::HELD, whole ? count() : 0);
    preview->set_opacity(0.85f);
    preview->set_scale(screen_rect().size.x / size().x);
    return Drag{TileDrag{kw, whole ? count() : _drag_n, _from}.write(), std::move(preview)};
}

// --- Zones ---

DropZone::DropZone(std::string side)
    : Panel(BagTiles::zone_style()),
      side(std::move(side)),
      idle_style(BagTiles::zone_style()),
      ready_style(BagTiles::zone_ready_style()) {
    marks.set("census", "zone:" + this->side);
    set_pointer(Pointer::PASSES);
}

bool DropZone::accepts(const Value& data, const glm::vec2&) {
    return accepts_tile && accepts_tile(TileDrag::read(data));
}

void DropZone::drop(const Value& data, const glm::vec2&) {
    if (dropped) dropped(TileDrag::read(data));
}

void DropZone::on_drag(const Value& data) {
    if (!accepts(data, {})) return;
    if (ready_style) set_box(*ready_style);
    if (drag_changed) drag_changed(true);
}

void DropZone::on_drag_end() {
    if (idle_style) set_box(*idle_style);
    if (drag_changed) drag_changed(false);
}

// --- Sides ---

BagSide::BagSide(std::string side, std::unique_ptr<Control> picture, std::string name, std::string empty_words)
    : Column(6),
      head(make<Row>(8)),
      zone(make<DropZone>(std::move(side))),
      grid(zone.make<Scroller>().make<Column>().make<Grid>(BagTiles::COLUMNS, glm::vec2(7, 7))),
      empty(grid.above()->make<Label>(std::move(empty_words), label_settings(nullptr, 14, TAB_INACTIVE))) {
    head.set_packed(Align::CENTRE);
    if (picture) head.add(std::move(picture)).set_align(Align::FILL, Align::CENTRE);
    head.make<Label>(std::move(name), label_settings(pixel_font(), 18, GOLD_LABEL))
        .set_align(Align::FILL, Align::CENTRE);
    zone.set_stretch(1);
    zone.set_margins(4);
    style_bar(dynamic_cast<Scroller&>(*grid.above()->above()));
    dynamic_cast<Panel&>(*grid.above()).set_margins(8);
    grid.set_align(Align::CENTRE, Align::BEGIN);
    empty.set_text_align(TextAlign::CENTRE);
    empty.set_wraps();
}

BagTiles::Counts BagTiles::bag_counts(const PlayerState& player) {
    Counts counts = player.inventory();
    std::erase_if(counts, [](const auto& pile) { return pile.second <= 0; });
    return counts;
}

BoxStyle BagTiles::zone_style() { return box(PANEL_RULE.with_alpha(0.55f), PANEL_RULE, 2, 12); }
BoxStyle BagTiles::zone_ready_style() { return box(PANEL_RULE.with_alpha(0.55f), GOLD, 2, 12); }

DragTile* BagTiles::pile_of(const Grid& grid, int kw) {
    for (Control* const child : grid.inside())
        if (auto* const tile = dynamic_cast<DragTile*>(child); tile && tile->kw == kw) return tile;
    return nullptr;
}

void BagTiles::shake(const Grid& grid, int kw) {
    DragTile* const pile = pile_of(grid, kw);
    if (!pile) return;
    Scroller::reveal(*pile);
    pile->shake();
}

void BagTiles::fill(Grid& grid, Label& empty, const Counts& counts, const std::string& from,
                    const std::function<void(int)>& on_tap, int drag_n) {
    std::map<int, DragTile*> there;
    for (const auto& child : grid.children())
        if (auto* const tile = dynamic_cast<DragTile*>(child.get()); tile && !tile->going()) there[tile->kw] = tile;
    for (const auto& [kw, tile] : there)
        if (!counts.contains(kw)) tile->free_now();

    std::size_t place = 0;
    for (const auto& [kw, count] : counts) {
        const Element* const element = ElementDB::by_kw(kw);
        if (!element) continue;
        DragTile* tile = there.contains(kw) ? there[kw] : nullptr;
        if (!tile) tile = &grid.add_at(place, std::make_unique<DragTile>(*element, from, drag_n));
        tile->stand_for(from, drag_n, on_tap);
        tile->show_pile(count);
        ++place;
    }
    empty.set_visible(counts.empty());
}
