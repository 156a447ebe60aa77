// The player pays for a reply with one of several elements: carries it over to whoever asked for it, or taps it and
// says yes. It stays until its owner takes it away.
#pragma once

#include <memory>
#include <string>

#include "screens/card_panel.h"
#include "screens/elements/bag_tiles.h"
#include "ui/images.h"
#include "ui/label.h"

class GivePicker final : public CardPanel {
public:
    struct Offer {
        BagTiles::Counts counts;  // of each element that will do, what the bag holds
        std::string piece;        // what is paid for, in words
        std::string piece_kind{};
        std::string speaker{};
        Colour speaker_colour{};
        std::shared_ptr<Texture> portrait{};  // live, or nothing
    };
    explicit GivePicker(const Offer& offer);

    Signal<int> given;   // the element, once
    Signal<> cancelled;  // once, also after that

    bool is_given() const { return _is_done; }  // or cancelled
    void ask(int kw);
    void cancel();
    static std::string ask_words(const std::string& element, const std::string& piece);

    DropZone& drop_zone() const { return *_zone; }

protected:
    void go_back() override;
    void lay_out(const Rect& clear, float scale) override;

private:
    class Sides;
    class Slot;

    void _fill_head(const Offer& offer);
    void _add_bag(Panel& sides, const Offer& offer);
    void _add_speaker(Panel& sides, const Offer& offer);
    void _give(int kw);
    void _show_drag(bool on);

    const std::string _piece;
    Label *_title = nullptr, *_hint = nullptr;
    DropZone* _zone = nullptr;
    Control* _wash = nullptr;
    Slot* _slot = nullptr;
    Handle<Control> _question;
    bool _is_done = false, _is_cancelled = false;
};
