// Input: who hears what. Press anywhere, with several fingers too; the cards say what reached them.
#include "core/text.h"
#include "manual/flat_page.h"

namespace {

// Each card reports what it hears through note(), and so does a listener on the screen itself, so
// the log shows how far an event travelled.
class InputPage final : public FlatPage {
public:
    InputPage() : FlatPage("input") {}

protected:
    void on_build() override {
        Column& page = middle().make<Column>(10);
        Row& row = page.make<Row>(10);
        using enum Control::Pointer;
        ear(row, "stops: nobody behind hears it", STOPS);
        Control& outer = ear(row, "hears what its part passes on", STOPS);
        Control& part = ear(outer, "passes it on", PASSES);
        // The inset of 44 keeps the outer card's own label clear above the part.
        part.fill({12, 44, 12, 12});
        // ear() asked for a height of 130, but an outer card of 130 has just 130 - 44 - 12 = 74
        // left for its part. Without this the part would not fit.
        part.set_least_size({0, 0});
        ear(row, "ignores it: the world hears it", IGNORES);

        Panel& said = page.make<Panel>(card(hex("1c1426"), hex("6b5a86")));
        _log = &said.make<Label>("", TextStyle{nullptr, 12, LIGHT});
        _log->set_least_size({0, 150});
        Screen& screen = *Screen::of(scene());
        screen.listen(*this, [this](const ScreenEvent& event) { note("the world", event); });

        // Put off until later, because show() aims at places on the screen and the cards are still
        // being put together here.
        if (is_still()) later([this] { show(); });
    }

private:
    Control& ear(Control& parent, const std::string& name, Control::Pointer pointer) {
        Control& made = parent.make<Control>();
        made.set_box(card(PLUM, pointer == Control::Pointer::IGNORES ? hex("6b5a86") : GOLD));
        made.set_least_size({0, 130});
        made.set_stretch(1);
        made.set_pointer(pointer);
        Label& label = made.make<Label>(name, TextStyle{nullptr, 12, LIGHT});
        label.set_wraps();
        label.fill({12, 8, 12, 8});
        // The name is captured by value: the handler lives on after ear() has returned, when the
        // reference may be gone.
        made.heard().connect([this, name](const ScreenEvent& event) { note("“" + name + "”", event); });
        return made;
    }

    void note(const std::string& who, const ScreenEvent& event) {
        // Indexed by the number of InputEvent::Type, so the order must follow that enum, and a new
        // type there needs a word here.
        static constexpr const char* KINDS[] = {"down", "moves", "up",   "cancelled", "press", "moves",
                                                "up",   "wheel", "down", "up",        "text"};
        // Plain pointer moves would flood the log, so a move of that type counts only as an echo.
        // Finger moves have another type and pass.
        if (event.type == InputEvent::Type::POINTER_MOVE && !event.echo) return;
        // The first match wins: an event that is a touch is named by its finger, even if it is
        // also marked as an echo.
        const std::string what = event.is_touch() ? Text::format("finger %d ", event.finger)
                                 : event.is_key() ? "key "
                                 : event.echo     ? "its echo "
                                                  : "pointer ";
        const std::string line = what + KINDS[static_cast<int>(event.type)] + " — heard by " + who;
        // A dragged finger sends the same line again and again; one that equals the last is
        // dropped, so older lines are not pushed out of the eight that are kept.
        if (!_lines.empty() && _lines.back() == line) return;
        _lines.push_back(line);
        if (_lines.size() > 8) _lines.erase(_lines.begin());
        _log->set_text(Text::join(_lines, "\n"));
    }

    // For the picture: two fingers, the second on the part that passes on.
    void show() {
        Screen& screen = *Screen::of(scene());
        const auto put = [&screen](InputEvent::Type type, const glm::vec2& share, int finger) {
            InputEvent event{type};
            // Shares run from 0 to 1. On a screen of 800 by 600 at scale 2, {0.5, 0.4} becomes
            // {800, 480}.
            event.at = screen.size() * share * screen.scale();
            event.finger = finger;
            screen.put_in(event);
        };
        // The three cards share the width equally, so 0.15, 0.5 and 0.85 fall on the first, second
        // and third.
        put(InputEvent::Type::TOUCH_DOWN, {0.15f, 0.4f}, 0);
        put(InputEvent::Type::TOUCH_DOWN, {0.5f, 0.4f}, 1);
        put(InputEvent::Type::TOUCH_UP, {0.15f, 0.4f}, 0);
        put(InputEvent::Type::TOUCH_DOWN, {0.85f, 0.4f}, 2);
    }

    Label* _log = nullptr;
    std::vector<std::string> _lines;
};

}  // namespace

std::unique_ptr<GalleryPage> input_page() { return std::make_unique<InputPage>(); }
