// Who hears what players do, and in which order.
#include "core/clock.h"
#include "engine/ui/screen_fixture.h"
#include "ui/dragging.h"

namespace {

struct Ear : Control {
    Ear(std::string name, std::string& log, Pointer pointer = Pointer::STOPS) : Control(std::move(name)), log(log) {
        set_pointer(pointer);
    }
    void on_hear(ScreenEvent& event) override {
        static constexpr const char* KINDS[] = {"down", "move", "up", "cancel", "press", "point", "release", "wheel"};
        log += name() + ':' + (event.is_key() ? "key" : KINDS[static_cast<int>(event.type)]);
        log += event.echo ? "* " : " ";
        if (then) then(event);
    }
    std::string& log;
    std::function<void(ScreenEvent&)> then;
};

}  // namespace

struct InputTest : ScreenTest {
    Ear& ear(Control& parent, const char* name, const Rect& rect, Control::Pointer pointer = Control::Pointer::STOPS) {
        Ear& made = parent.make<Ear>(name, log, pointer);
        made.set_rect(rect);
        return made;
    }
    std::string heard() { return std::exchange(log, {}); }
    std::string log;
};

TEST_F(InputTest, GoesToTheTopmostAndUpFromThere) {
    using enum Control::Pointer;
    ear(layer, "ground", {{0, 0}, {100, 100}});
    Ear& card = ear(layer, "card", {{10, 10}, {50, 50}}, PASSES);
    Ear& part = ear(card, "part", {{0, 0}, {70, 20}}, PASSES);  // stands out of the card
    Control& words = part.make<Control>();
    words.fill();
    const auto press = [this](const glm::vec2& at) {
        pointer(InputEvent::Type::POINTER_DOWN, at);
        const std::string who = heard();
        pointer(InputEvent::Type::POINTER_UP, at);
        heard();
        return who;
    };
    EXPECT_EQ(press({15, 15}), "part:press card:press ");  // the ground behind hears nothing
    EXPECT_EQ(press({75, 15}), "part:press card:press ");
    EXPECT_EQ(press({15, 45}), "card:press ");
    EXPECT_EQ(press({5, 5}), "ground:press ");
    card.set_clips(true);
    EXPECT_EQ(press({75, 15}), "ground:press ");
    part.set_pointer(STOPS);
    EXPECT_EQ(press({15, 15}), "part:press ");
    part.set_pointer(IGNORES);
    EXPECT_EQ(press({15, 15}), "card:press ");
    part.set_pointer(PASSES);
    part.then = [](ScreenEvent& event) { event.take(); };
    EXPECT_EQ(press({15, 15}), "part:press ");
    card.set_shape([](const glm::vec2& at) { return at.y > 40; });
    EXPECT_EQ(press({15, 45}), "ground:press ");
    card.set_opacity(0);
    EXPECT_EQ(press({15, 55}), "card:press ");  // clear, but there
    card.set_deaf(true);
    EXPECT_EQ(press({15, 15}), "ground:press ");
    card.set_deaf(false);
    card.set_visible(false);
    EXPECT_EQ(press({15, 15}), "ground:press ");

    ear(scene.root().make<Layer>(5), "below", {{0, 0}, {844, 390}});
    EXPECT_EQ(press({5, 5}), "ground:press ");
    EXPECT_EQ(press({200, 5}), "below:press ");
}

TEST_F(InputTest, TellsTouchesFirstAndThenTheirEcho) {
    Ear& a = ear(layer, "a", {{0, 0}, {50, 50}});
    ear(layer, "b", {{50, 0}, {50, 50}});
    std::string seen;
    screen.watched.connect(
        [&seen](const ScreenEvent& event) { seen += event.echo ? 'e' : static_cast<char>('0' + event.finger); });

    down({10, 10}, 0);
    down({60, 10}, 1);  // only the first finger is a pointer too
    move({70, 10}, 0);  // outside, but held by the one where it went down
    up({10, 10}, 1);
    up({200, 10}, 0);
    EXPECT_EQ(heard(), "a:down a:press* b:down a:move a:point* b:up a:up a:release* ");
    EXPECT_EQ(seen, "0e10e10e");

    // What a touch brings about does not turn its echo elsewhere.
    a.then = [&a](ScreenEvent&) { a.set_visible(false); };
    tap({10, 10});
    EXPECT_EQ(heard(), "a:down a:press* a:up a:release* ");
    a.set_visible(true);
    a.then = [&a](ScreenEvent&) { a.free_later(); };
    ear(layer, "under", {{0, 0}, {50, 50}}).move_to_place(0);
    down({10, 10});
    frame();
    up({10, 10});
    EXPECT_EQ(heard(), "a:down ");  // what it held is nobody else's
    tap({10, 10});
    EXPECT_EQ(heard(), "under:down under:press* under:up under:release* ");
}

TEST_F(InputTest, OffersWhatNobodyTookFromTheTopDown) {
    Node& world = scene.root().make<Node>("world");
    Control& screen_above = layer.make<Control>("panel");
    Control& upper = scene.root().make<Layer>(20);
    const auto listen = [this](Node& node, const char* name, bool takes) {
        screen.listen(node, [this, name, takes](ScreenEvent& event) {
            log += std::string(name) + (event.is_key() ? ":key " : event.echo ? ":echo " : ":touch ");
            if (takes && event.key == Key::DIGIT_1) event.take();
        });
    };
    listen(world, "world", false);
    listen(screen_above, "panel", true);
    listen(upper, "upper", false);
    screen.bind_action("jump", {Key::SPACE, Key::J});
    key(Key::DIGIT_2);
    EXPECT_EQ(heard(), "upper:key panel:key world:key upper:key panel:key world:key ");
    key(Key::DIGIT_1);
    EXPECT_EQ(heard(), "upper:key panel:key upper:key panel:key ");
    down({10, 10});
    EXPECT_EQ(heard(), "upper:touch panel:touch world:touch upper:echo panel:echo world:echo ");

    // A press on the world stays the world's, whatever it passes over.
    ear(layer, "ear", {{50, 0}, {50, 50}});
    move({60, 10});
    EXPECT_EQ(heard(), "upper:touch panel:touch world:touch upper:echo panel:echo world:echo ");
    upper.free_now();
    up({60, 10});
    EXPECT_EQ(heard(), "panel:touch world:touch panel:echo world:echo ");

    InputEvent space{InputEvent::Type::KEY_DOWN};
    space.key = Key::SPACE;
    EXPECT_TRUE(screen.is_action(ScreenEvent(space), "jump"));
    EXPECT_FALSE(screen.is_action(ScreenEvent(space), "run"));
    screen.put_in(space);
    EXPECT_TRUE(screen.action_held("jump"));
    space.type = InputEvent::Type::KEY_UP;
    screen.put_in(space);
    EXPECT_FALSE(screen.action_held("jump"));

    // What else is held makes it the browser's or the desktop's.
    heard();
    space.type = InputEvent::Type::KEY_DOWN;
    for (bool InputEvent::* const with : {&InputEvent::control, &InputEvent::alt, &InputEvent::meta}) {
        space.*with = true;
        screen.put_in(space);
        EXPECT_EQ(heard(), "");
        EXPECT_FALSE(screen.action_held("jump"));
        space.*with = false;
    }
}

TEST_F(InputTest, PressesButtonsWithEveryFinger) {
    const auto button = [this](const char* name, float x) -> Button& {
        Button& made = layer.make<Button>();
        made.set_rect({{x, 0}, {50, 50}});
        made.pressed_down.connect([this, name] { log += std::string(name) + ":down "; });
        made.let_go.connect([this, name] { log += std::string(name) + ":up "; });
        made.left.connect([this, name] { log += std::string(name) + ":left "; });
        made.pressed.connect([this, name] { log += std::string(name) + ":pressed "; });
        return made;
    };
    Button& a = button("a", 0);
    Button& b = button("b", 60);
    down({10, 10}, 0);
    tap({70, 10}, 1);
    tap({20, 10}, 2);  // another finger on a button that is held
    EXPECT_TRUE(a.is_down());
    up({10, 10}, 0);
    EXPECT_EQ(heard(), "a:down b:down b:up b:pressed a:up a:pressed ");
    down({10, 10});
    move({10, 80});
    EXPECT_FALSE(a.is_down());
    up({10, 80});
    EXPECT_EQ(heard(), "a:down a:left a:up ");
    click({10, 10});
    EXPECT_EQ(heard(), "a:down a:up a:pressed ");
    down({10, 10});
    a.set_visible(false);
    up({10, 10});
    EXPECT_EQ(heard(), "a:left a:down a:up ");  // the pointer rested there
    b.set_disabled(true);
    tap({70, 10});
    EXPECT_EQ(heard(), "");
    a.set_visible(true);
    down({10, 10});
    Platform::current().focused(false);  // where the finger goes up is not told any more
    EXPECT_EQ(heard(), "a:down a:up ");
    tap({10, 10});
    EXPECT_EQ(heard(), "a:down a:up a:pressed ");
    b.set_disabled(false);
    b.focus();
    pointer(InputEvent::Type::POINTER_MOVE, {70, 10});  // also where the pointer rests
    EXPECT_EQ(b.state(), Button::State::FOCUSED);
    key(Key::SPACE);
    EXPECT_EQ(heard(), "b:pressed ");
}

TEST_F(InputTest, ScrollsUnderAFingerInsteadOfPressing) {
    Scroller& scroller = layer.make<Scroller>();
    scroller.set_rect({{0, 0}, {100, 100}});
    Column& list = scroller.make<Column>();
    int presses = 0;
    for (int i = 0; i < 10; ++i) {
        Button& row = list.make<Button>();
        row.set_least_size({0, 40});
        row.pressed.connect([&presses] { ++presses; });
    }
    down({10, 80});
    move({10, 74});
    EXPECT_EQ(scroller.offset(), 0);
    move({10, 60});
    move({10, 50});
    EXPECT_EQ(scroller.offset(), 30);
    up({10, 50});
    EXPECT_EQ(presses, 0);
    tap({10, 50});
    EXPECT_EQ(presses, 1);
    for (int part = 0; part < 25; ++part) wheel({10, 50}, -1.0f / 25);
    EXPECT_EQ(scroller.offset(), 70);
    pointer(InputEvent::Type::POINTER_DOWN, {10, 80});  // the pointer presses; it scrolls by the bar
    pointer(InputEvent::Type::POINTER_MOVE, {10, 50});
    pointer(InputEvent::Type::POINTER_UP, {10, 50});
    EXPECT_EQ(scroller.offset(), 70);
    pointer(InputEvent::Type::POINTER_DOWN, {97, 30});
    pointer(InputEvent::Type::POINTER_MOVE, {97, 300});
    pointer(InputEvent::Type::POINTER_UP, {97, 300});
    EXPECT_EQ(scroller.offset(), scroller.farthest());

    scroller.set_offset(0);  // it follows the finger whatever its scale
    scroller.set_pivot({0, 0});
    scroller.set_scale(2);
    down({10, 160});
    move({10, 130});
    move({10, 100});
    EXPECT_EQ(scroller.offset(), 30);
    up({10, 100});
}

TEST_F(InputTest, TypesIntoAField) {
    Field& field = layer.make<Field>("your name", counting());
    Field& next = layer.make<Field>("next", counting());
    field.set_rect({{0, 0}, {200, 30}});
    next.set_rect({{0, 40}, {200, 30}});
    field.changed.connect([this](const std::string& text) { log += text + ' '; });
    field.submitted.connect([this](const std::string& text) { log += '<' + text + "> "; });
    field.set_text("Óba");
    EXPECT_EQ(heard(), "");
    tap({12, 10});
    EXPECT_TRUE(field.is_editing());
    EXPECT_EQ(field.caret(), 1u);
    type("x");
    key(Key::END);
    key(Key::BACKSPACE);
    EXPECT_EQ(heard(), "Óxba Óxb ");
    field.set_longest(4);
    type("yz");
    key(Key::LEFT, true);
    key(Key::LEFT, true);
    EXPECT_EQ(field.selected(), "by");
    type("é");
    EXPECT_EQ(heard(), "Óxby Óxé ");
    key(Key::A, false, true);
    EXPECT_EQ(field.selected(), "Óxé");
    key(Key::HOME);
    key(Key::DELETE);
    key(Key::ENTER);
    EXPECT_EQ(heard(), "xé <xé> ");
    EXPECT_TRUE(field.has_focus());
    EXPECT_FALSE(field.is_editing());
    type("lost");
    EXPECT_EQ(field.text(), "xé");

    field.set_stays_editing(true);
    field.edit();
    key(Key::ENTER);
    EXPECT_TRUE(field.is_editing());
    key(Key::TAB);
    EXPECT_TRUE(next.is_editing());
    EXPECT_FALSE(field.is_editing());
    tap({400, 300});  // on the world
    EXPECT_EQ(screen.focused(), nullptr);
    field.set_read_only(true);
    tap({12, 10});
    type("no");
    EXPECT_EQ(field.text(), "xé");
    field.set_read_only(false);
    field.set_secret(true);
    field.set_caret(2);
    EXPECT_FLOAT_EQ(field.caret_rect().at.x, counting().width("••"));
}

TEST_F(InputTest, MovesAndCutsByWords) {
    Field& field = layer.make<Field>("", counting());
    field.set_text("an old  oak");
    field.edit();
    const struct {
        Key pressed;
        std::size_t caret;
        const char* text;
    } cases[] = {{Key::HOME, 0, "an old  oak"}, {Key::RIGHT, 3, "an old  oak"}, {Key::RIGHT, 8, "an old  oak"},
                 {Key::LEFT, 3, "an old  oak"}, {Key::DELETE, 3, "an oak"},     {Key::BACKSPACE, 0, "oak"},
                 {Key::BACKSPACE, 0, "oak"},    {Key::END, 3, "oak"},           {Key::RIGHT, 3, "oak"}};
    for (const auto& c : cases) {
        key(c.pressed, false, true);
        EXPECT_EQ(field.caret(), c.caret) << c.text;
        EXPECT_EQ(field.text(), c.text);
    }
}

TEST_F(InputTest, EndsTheFocusByAPressElsewhere) {
    using enum Control::Pointer;
    ear(layer, "ground", {{0, 0}, {844, 390}});
    Field& field = layer.make<Field>("", counting());
    Field& next = layer.make<Field>("", counting());
    Button& button = layer.make<Button>();
    Panel& keys = layer.make<Panel>();
    keys.set_keeps_focus(true);
    Button& key = keys.make<Button>();
    field.set_rect({{0, 0}, {100, 30}});
    next.set_rect({{0, 50}, {100, 30}});
    button.set_rect({{200, 0}, {50, 30}});
    keys.set_rect({{300, 0}, {50, 30}});
    EXPECT_EQ(key.size(), keys.size());
    const struct {
        const char* story;
        glm::vec2 at;
        const Control* focused;
    } cases[] = {
        {"itself", {50, 10}, &field},     {"a key that serves it", {320, 10}, &field}, {"the next", {50, 60}, &next},
        {"a button", {220, 10}, nullptr}, {"the ground", {500, 300}, nullptr},
    };
    for (const auto& c : cases) {
        field.edit();
        tap(c.at);
        EXPECT_EQ(screen.focused(), c.focused) << c.story << " by a finger";
        field.edit();
        click(c.at);
        EXPECT_EQ(screen.focused(), c.focused) << c.story << " by the pointer";
        EXPECT_EQ(field.is_editing(), c.focused == &field) << c.story;
    }
}

TEST_F(InputTest, KeepsKeysAwayFromWhatIsCovered) {
    Scroller& scroller = layer.make<Scroller>();
    scroller.set_rect({{0, 0}, {100, 50}});
    Column& list = scroller.make<Column>();
    const auto button = [this](Control& parent, const char* name) -> Button& {
        Button& made = parent.make<Button>();
        made.set_least_size({0, 40});
        made.pressed.connect([this, name] { log += std::string(name) + ' '; });
        return made;
    };
    Button& first = button(list, "first");
    Button& last = button(list, "last");
    first.focus();
    key(Key::TAB);  // out of sight is not covered
    EXPECT_EQ(screen.focused(), &last);
    EXPECT_EQ(scroller.offset(), 30);

    Control& question = layer.make<Control>();
    question.fill();
    question.set_pointer(Control::Pointer::STOPS);
    Button& yes = button(question, "yes");
    Button& no = button(question, "no");
    no.set_position({200, 0});
    frame();
    key(Key::ENTER);
    EXPECT_EQ(heard(), "");
    yes.focus();
    key(Key::TAB);
    key(Key::TAB);
    EXPECT_EQ(screen.focused(), &yes);
    key(Key::ENTER);
    EXPECT_EQ(heard(), "yes ");
    question.free_now();
    EXPECT_FALSE(last.is_covered());
}

namespace {

struct Tile : Button, DragSource {
    std::optional<Drag> begin_drag(const glm::vec2&) override {
        if (count == 0) return std::nullopt;
        auto preview = std::make_unique<Control>("preview");
        preview->set_size({20, 20});
        return Drag{Value::object({{"n", count}}), std::move(preview)};
    }
    int count = 0;
};

struct Zone : Panel, DropTarget {
    explicit Zone(std::string& log) : log(log) { set_pointer(Pointer::PASSES); }
    bool accepts(const Value& data, const glm::vec2&) override { return int_of(data, "n") >= least; }
    void drop(const Value& data, const glm::vec2& at) override {
        log += Text::format("%s got %d at %d ", name(), int_of(data, "n"), at.x);
    }
    void on_drag(const Value&) override { log += name() + " on "; }
    void on_drag_end() override { log += name() + " off "; }
    std::string& log;
    int least = 1;
};

}  // namespace

TEST_F(InputTest, CarriesThingsFromOneControlToAnother) {
    Tile& tile = layer.make<Tile>();
    tile.set_rect({{0, 0}, {40, 40}});
    tile.pressed.connect([this] { log += "pressed "; });
    Zone& chest = layer.make<Zone>(log);
    chest.set_name("chest");
    chest.set_rect({{100, 0}, {100, 100}});
    Button& inside = chest.make<Button>();  // stands in the way, but takes nothing
    Zone& bag = layer.make<Zone>(log);
    bag.set_name("bag");
    bag.set_rect({{300, 0}, {100, 100}});
    bag.least = 9;

    down({10, 10});
    move({60, 10});
    up({120, 10});
    EXPECT_EQ(heard(), "");  // there was nothing to carry, and the tile was left
    tile.count = 5;
    down({10, 10});
    move({18, 10});
    EXPECT_FALSE(screen.is_dragging());
    move({60, 10});
    EXPECT_TRUE(screen.is_dragging());
    const auto* const preview = dynamic_cast<Control*>(scene.root().find("preview"));
    ASSERT_TRUE(preview);
    EXPECT_EQ(preview->rect(), (Rect{{50, 0}, {20, 20}}));
    tile.free_now();  // the drag goes on
    move({130, 20});
    EXPECT_EQ(preview->position(), glm::vec2(120, 10));
    up({130, 20});
    frame();
    EXPECT_EQ(heard(), "chest on bag on chest got 5 at 30 chest off bag off ");
    EXPECT_EQ(scene.root().find("preview"), nullptr);

    Tile& other = layer.make<Tile>();
    other.set_rect({{0, 0}, {40, 40}});
    other.count = 5;
    bool taken = true;
    screen.drag_ended.connect([&taken](bool was) { taken = was; });
    pointer(InputEvent::Type::POINTER_DOWN, {10, 10});
    pointer(InputEvent::Type::POINTER_MOVE, {320, 20});
    chest.set_visible(false);  // it hears of the end all the same
    pointer(InputEvent::Type::POINTER_UP, {320, 20});
    EXPECT_EQ(heard(), "chest on bag on chest off bag off ");
    EXPECT_FALSE(taken);
    EXPECT_FALSE(inside.is_down());
}

// On this one V is typed where others have the full stop, and K where they have V.
TEST_F(InputTest, TakesCommandsByTheirLetters) {
    struct Dvorak final : Platform {
        Dvorak() { _become_current(); }
        ~Dvorak() override { _stop_being_current(); }
        std::string clipboard() const override { return "invite"; }
        Key letter_on(Key key) const override {
            return key == Key::PERIOD ? Key::V : key == Key::V ? Key::K : Platform::letter_on(key);
        }
    } const keyboard;
    Field& field = layer.make<Field>("", counting());
    field.edit();
    key(Key::V, false, true);
    EXPECT_EQ(field.text(), "");
    key(Key::PERIOD, false, true);
    EXPECT_EQ(field.text(), "invite");
}

TEST_F(InputTest, ShowsWhatIsComposed) {
    Field& field = layer.make<Field>("", counting());
    field.set_rect({{0, 0}, {200, 30}});
    field.set_text("an oak");
    field.set_longest(8);
    field.edit();
    field.select(3, 6);
    const struct {
        InputEvent::Type type;
        const char* text;
        const char* shown;
        std::size_t caret;
    } story[] = {
        {InputEvent::Type::COMPOSED, "", "an oak", 6},  // whoever selects composes nothing
        {InputEvent::Type::COMPOSED, "き", "an き", 4},
        {InputEvent::Type::COMPOSED, "きの", "an きの", 5},
        {InputEvent::Type::TEXT, "木の", "an 木の", 5},
        {InputEvent::Type::COMPOSED, "", "an 木の", 5},
        {InputEvent::Type::COMPOSED, "きのした", "an 木のきのし", 8},  // no more than it holds
        {InputEvent::Type::COMPOSED, "", "an 木の", 5},                // thought better of
    };
    for (const auto& step : story) {
        InputEvent event{step.type};
        event.text = step.text;
        screen.put_in(event);
        EXPECT_EQ(field.text(), step.shown) << &step - story;
        EXPECT_EQ(field.caret(), step.caret) << &step - story;
    }

    // A press meanwhile doesn't leave half a word behind.
    field.set_longest(0);
    for (const char* so_far : {"き", "きの"}) {
        InputEvent event{InputEvent::Type::COMPOSED};
        event.text = so_far;
        screen.put_in(event);
        tap({1, 1});
    }
    EXPECT_EQ(field.text(), "an 木のきの");
}

TEST_F(InputTest, TellsTheTipOfWhatIsSeenUnderThePointer) {
    Clock::ByHand clock;
    ear(layer, "one", {{10, 10}, {120, 60}}).set_tip("Health (4)");
    const auto tells = [&] {
        clock.advance_ms(700);
        frame();
        frame();
        const auto* const top = scene.root().child<Layer>("Top");
        return top && top->first<Label>();
    };
    pointer(InputEvent::Type::POINTER_MOVE, {20, 20});
    EXPECT_TRUE(tells());
    Panel& card = layer.make<Panel>();
    card.set_pointer(Control::Pointer::STOPS);
    card.fill();
    EXPECT_FALSE(tells());
    card.free_now();
    EXPECT_TRUE(tells());
}
