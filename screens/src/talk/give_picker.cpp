/*
 * Lets the player give one thing from the bag to whoever asks for it. A tile can be dragged onto
 * the speaker's side, which gives it at once, or tapped, which asks first; both ways end in _give.
 * That reports through given a single time, while leaving goes through cancel and reports
 * cancelled. _is_done and _question keep a second gift or question from starting.
 */
#include "screens/talk/give_picker.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "client/models/models.h"
#include "client/theme/element_db.h"
#include "client/theme/tev_ui.h"
#include "core/text.h"
#include "rules/things/kinds.h"
#include "screens/elements/model_picture.h"
#include "screens/hud/action_buttons.h"
#include "screens/panels/cauldron_ask.h"
#include "screens/talk/speaker_portrait.h"

using namespace TevUI;

namespace {

std::unique_ptr<Control> picture_of(int kw) {
    const Element* const element = ElementDB::by_kw(kw);
    // An unknown element gets an empty control, so callers can size and place the result without
    // checking for null.
    if (!element) return std::make_unique<Control>();
    return std::make_unique<ModelPicture>(element->model, hex(element->colour));
}

std::unique_ptr<Control> picture_of(const std::string& kind) {
    const KindRow& row = Kinds::row(kind);
    return std::make_unique<ModelPicture>(row.model, Colour::from_hex(row.colour).value_or(Colour()));
}

}  // namespace

// The bag and whoever asks, with a line between them: side by side, or upright one below the other.
class GivePicker::Sides final : public Panel {
protected:
    // Splits the longer side of the room. At 400 wide each half gets (400 - 2) / 2 - 14 = 185, and
    // 185 + 14 + 2 + 14 + 185 fills the room exactly.
    void arrange(const Rect& room) override {
        constexpr float BESIDE = 14, DIVIDER = 2;
        const int way = room.size.y > room.size.x ? 1 : 0;
        Rect part = room;
        const float half = (room.size[way] - DIVIDER) / 2 - BESIDE;
        for (std::size_t i = 0; i < inside().size(); ++i) {
            // The child at index 1 is taken for the line, so the constructor has to add bag, line
            // and speaker in that order.
            part.size[way] = i == 1 ? DIVIDER : half;
            place(*inside()[i], part);
            part.at[way] += part.size[way] + BESIDE;
        }
    }
};

// The empty place that waits for the gift.
class GivePicker::Slot final : public Panel {
public:
    Slot() : _sign(make<Label>("?", label_settings(pixel_font(), 22, REST))) {
        set_least_size(ElementTile::BASE_SIZE);
        set_margins(6);
        _sign.set_text_align(TextAlign::CENTRE, Align::CENTRE);
        set_drawing([this](Pen& pen) {
            const Rect edge = Rect{{0, 0}, pen.size()}.grown(-1);
            const glm::vec2 corners[] = {edge.at, {edge.end().x, edge.at.y}, edge.end(), {edge.at.x, edge.end().y}};
            for (std::size_t i = 0; i < 4; ++i) pen.dashes(corners[i], corners[(i + 1) % 4], _line, 2, 6, 4);
        });
    }

    void light(bool on) {
        constexpr double BEAT_SEC = 0.45;
        _line = on ? GOLD : REST;
        _sign.set_colour(_line);
        // The dashed edge takes its colour from _line while drawing, so a changed colour needs a
        // new drawing.
        redraw();
        const std::shared_ptr<Tween> pulse = tween("pulse");
        // Set before the early return, so a light that goes out in the middle of a pulse doesn't
        // leave the slot faded.
        set_opacity(1);
        if (!on) return;
        // Fades to 0.45 and back, 0.45 seconds each way, until the light goes out.
        pulse->to(Drive::opacity(*this), 0.45f, BEAT_SEC, Curve::SINE_IN_OUT)
            .then()
            .to(Drive::opacity(*this), 1, BEAT_SEC, Curve::SINE_IN_OUT)
            .loop();
    }

    void take(std::unique_ptr<Control> gift) {
        _sign.set_visible(false);
        add(std::move(gift));
    }

private:
    static constexpr Colour REST = PANEL_TEXT.with_alpha(0.5f);
    Colour _line = REST;
    Label& _sign;
};

GivePicker::GivePicker(const Offer& offer)
    : CardPanel("GivePicker", TevUI::box(PLUM, GOLD_OUTLINE, 3), {8, 10}), _piece(offer.piece) {
    _parts.set_margins(12);
    // Sets _title and _hint, which lay_out uses, so it must run before the first layout.
    _fill_head(offer);
    Sides& sides = _parts.make<Sides>();
    sides.set_stretch(1);
    _add_bag(sides, offer);
    sides.make<Control>().set_box(TevUI::box(PANEL_RULE));
    _add_speaker(sides, offer);
}

// A long title leaves room for the way out.
void GivePicker::lay_out(const Rect& clear, float scale) {
    constexpr float BESIDE_TITLE = 140;
    // Title and margin are measured unscaled, so the clear width is divided by the scale: 900 at
    // 1.5 gives 600 and leaves 460 for the title. The extra unit keeps rounding from cutting off a
    // title that just fits.
    const float wanted = std::ceil(_title->style().width(_piece)) + 1, room = clear.size.x / scale - BESIDE_TITLE;
    _title->set_least_size({std::min(wanted, room), 0});
    // Made see-through and not hidden, so it still takes up the spare width and holds the way out
    // at the far end.
    _hint->set_opacity(wanted < room ? 1 : 0);
    put(_card, clear, scale);
}

void GivePicker::_fill_head(const Offer& offer) {
    // A kind without a model gets no picture, and the head begins with the title.
    if (Models::has(Kinds::row(offer.piece_kind).model)) {
        Control& still = _head.add(picture_of(offer.piece_kind));
        still.set_least_size({40, 34});
    }
    _title = &_head.make<Label>(offer.piece, label_settings(pixel_font(), 24, GOLD));
    _title->set_ellipsis();
    _title->set_align(Align::FILL, Align::CENTRE);
    _hint = &_head.make<Label>("Drag one across to give it · tap to choose", label_settings(nullptr, 13, PANEL_TEXT));
    _hint->set_stretch(1);
    _hint->set_ellipsis();
    _hint->set_align(Align::FILL, Align::CENTRE);
    add_way_out(_head, "give_close");
}

void GivePicker::_add_bag(Panel& sides, const Offer& offer) {
    BagSide& bag =
        sides.make<BagSide>("bag", ActionButtons::make_icon("ingredients"), "Your bag", "Nothing here to give");
    // A tap on a tile leads to the question, unlike a drop on the speaker's side.
    BagTiles::fill(bag.grid, bag.empty, offer.counts, "bag", [this](int kw) { ask(kw); }, 1);
}

void GivePicker::_add_speaker(Panel& sides, const Offer& offer) {
    Column& side = sides.make<Column>(6);
    side.make<Label>(offer.speaker, label_settings(pixel_font(), 18, offer.speaker_colour))
        .set_text_align(TextAlign::CENTRE);
    _zone = &side.make<DropZone>("them");
    _zone->set_stretch(1);
    // Keeps its own copy of the counts, because the offer needn't live longer than the
    // constructor. Tiles are refused once a gift is made or while a question is open, and so are
    // things that weren't offered.
    _zone->accepts_tile = [this, counts = offer.counts](const TileDrag& tile) {
        return !_is_done && !_question && tile.from == "bag" && counts.contains(tile.kw);
    };
    _zone->dropped = [this](const TileDrag& tile) { _give(tile.kw); };
    _zone->drag_changed = [this](bool on) { _show_drag(on); };
    _wash = &_zone->make<Control>();
    _wash->set_box(TevUI::box(GOLD.with_alpha(0.07f), {}, 0, 12));
    _wash->set_visible(false);

    Column& stack = _zone->make<Column>(6);
    stack.set_margins(8);
    Image& portrait = stack.make<Image>(offer.portrait);
    portrait.set_shader(SpeakerPortrait::soft_edges());
    portrait.set_stretch(1);
    Row& trade = stack.make<Row>(14);
    trade.set_packed(Align::CENTRE);
    _slot = &trade.make<Slot>();
    trade.make<Label>("→", label_settings(nullptr, 26, GOLD)).set_align(Align::FILL, Align::CENTRE);
    Panel& card = trade.make<Panel>(TevUI::box(lift_colour(rgb(0xa8743f)), GOLD_OUTLINE, 2, 8));
    card.set_least_size(ElementTile::BASE_SIZE);
    Column& piece = card.make<Column>();
    piece.add(picture_of(offer.piece_kind)).set_stretch(1);
    Panel& plate = piece.make<Panel>(TevUI::box(CARD_BG));
    Label& words = plate.make<Label>(offer.piece, label_settings(nullptr, 11, INK));
    words.set_ellipsis();
    words.set_text_align(TextAlign::CENTRE);
}

// --- Giving ---

std::string GivePicker::ask_words(const std::string& element, const std::string& piece) {
    // Gives "Give the coal for the lamp?" for coal and lamp, or just "Give the coal?" when the
    // piece has no words.
    return piece.empty() ? Text::format("Give the %s?", element)
                         : Text::format("Give the %s for the %s?", element, piece);
}

void GivePicker::ask(int kw) {
    if (_is_done || _question) return;
    std::unique_ptr<Control> still = picture_of(kw);
    still->set_least_size({64, 64});
    const auto give = [this, kw] {
        // Cleared first, so the question no longer counts as open when the gift is reported.
        _question = nullptr;
        _give(kw);
    };
    _question = CauldronAsk::ask(*this, {.name = "give:ask",
                                         .top = std::move(still),
                                         .text = ask_words(ElementDB::name_of(kw, "it"), _piece),
                                         .filled = {"Give it", give},
                                         .plain = {"Not yet"}});
}

void GivePicker::_give(int kw) {
    // Only the first gift passes; the flag also turns away later drops and taps.
    if (std::exchange(_is_done, true)) return;
    _show_drag(false);
    _slot->take(picture_of(kw));
    // Comes last, when the slot already shows the gift, so listeners find the picker in its final
    // state.
    given(kw);
}

void GivePicker::_show_drag(bool on) {
    _wash->set_visible(on);
    _slot->light(on);
}

void GivePicker::go_back() {
    // With a question open, going back doesn't cancel the picker underneath it.
    if (!_question) cancel();
}

void GivePicker::cancel() {
    if (std::exchange(_is_cancelled, true)) return;
    // Nothing can be given once the picker is cancelled, even if it lives on for a moment before
    // it is freed. Cancelling after a gift still works, as only _is_cancelled is checked.
    _is_done = true;
    cancelled();
}
