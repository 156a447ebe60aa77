// Forms: typed into with a keyboard, or by way of the sheet, and what players read of refusals.
#include "engine/ui/screen_fixture.h"
#include "screens/arena/arena_question.h"
#include "screens/forms/keyboard.h"
#include "screens/forms/question_card.h"
#include "screens/forms/tev_forms.h"
#include "screens/forms/text_entry_sheet.h"
#include "screens/manual/page.h"
#include "screens/panels/cauldron_ask.h"

namespace {

// There has to be exactly one @ with something before it, and a dot after it with something on
// both sides. Spaces are refused, while letters beyond ASCII are fine.
TEST(TevForms, KnowsTheShapeOfAnEmail) {
    for (const char* good : {"oba@tev.org", "o.b@post.tev.org", "ó@tev.x"})
        EXPECT_TRUE(TevForms::looks_like_email(good));
    for (const char* bad : {"", "oba", "@tev.org", "oba@tev", "oba@tev.", "oba@.org", "o@ba@tev.org", "ob a@tev.org"})
        EXPECT_FALSE(TevForms::looks_like_email(bad)) << bad;
}

TEST(TevForms, CanBeReadInWindowsOfEveryShape) {
    const struct {
        int width, height;
        float upright, form;
    } cases[] = {{1280, 720, 1, 1},
                 {844, 390, 1, 1},
                 {667, 375, 1, 844.0f / 772},
                 {390, 844, 2, 2},
                 {390, 420, 14.0f / 13, 1.42f},
                 {768, 1024, 4.0f / 3, 4.0f / 3}};
    for (const auto& [width, height, upright, form] : cases) {
        const Manual::NotchedPhone phone(width, height, 0);
        // The tighter side sets the unit, so a window measures at least 844 by 390 units. One of
        // 390 by 844 pixels becomes 844 wide and about 1826 high.
        const glm::vec2 pixels(width, height), units = pixels / std::min(pixels.x / 844, pixels.y / 390);
        // This is height over width, kept between 1 and 2: 420 / 390 gives 14 / 13, and 844 / 390
        // would be 2.16 but stops at 2.
        EXPECT_FLOAT_EQ(TevForms::upright_scale(units), upright) << width << " x " << height;
        EXPECT_NEAR(TevForms::form_scale(units), form, 0.01f) << width << " x " << height;
    }
}

TEST(TevForms, HasWordsForRefusals) {
    // A known code has its own words, whatever the message says, except REALM_FULL, which passes
    // the message on. An unknown code is named, and its message is kept from the player. For
    // INVALID_PAYLOAD the fields listed after "validation:" count: a password brings its own
    // advice, and other names are trimmed and put in brackets.
    const struct {
        const char* code;
        const char* message;
        const char* words;
    } cases[] = {
        {"BAD_CREDENTIALS", "no such account", "incorrect email or password"},
        {"REALM_FULL", "Come back at noon", "Come back at noon"},
        {"NOT_INVITED", "", "this realm is by invitation — ask for an invite code"},
        {"NAME_LOCKED", "", "something went wrong (NAME_LOCKED)"},
        {"OUTDATED_CLIENT", "", "This build is out of date — get the new one at quillhaven.example/download"},
        {"BUSY", "", ""},
        {"NEW_ONE", "words for the log", "something went wrong (NEW_ONE)"},
        {"", "", "something went wrong"},
        {"INVALID_PAYLOAD", "validation: email, password",
         "the password needs at least 8 characters — check it and try again"},
        {"INVALID_PAYLOAD", "validation: hat ", "check the details you entered and try again (hat)"},
        {"INVALID_PAYLOAD", "password: what?", "check the details you entered and try again"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(TevForms::error_message(DirectorAnswer::error(c.code, c.message)), c.words) << c.code;
    DirectorAnswer late = DirectorAnswer::error("BUSY", "");
    // The type goes before the code: BUSY by itself gives no words, but a timeout must tell the
    // player something.
    late.type = "timeout";
    EXPECT_EQ(TevForms::error_message(late), "the realm didn't answer — check your connection and try again");
}

}  // namespace

// Builds a form of three fields that write what they report into one log, so a test can compare
// the order of events as well as their text. The fields are filled either in place or by way of
// the sheet, depending on the fake keyboard.
struct FormsTest : ScreenTest {
    // The override points at the phone in this fixture, so it must be cleared before that is
    // destroyed, or a later test would follow a dead pointer.
    ~FormsTest() override { Keyboard::override = nullptr; }

    // A name, an e-mail and a password.
    void make_form() {
        form = &layer.add(TevForms::form_container());
        std::vector<Handle<FormField>> group;
        for (const char* placeholder : {"name", "email", "password"}) {
            FormField& field = form->content_box.add(TevForms::line_edit());
            field.set_placeholder(placeholder);
            // In the log "~" marks a change and "=" an entry.
            field.changed.connect([this](const std::string& text) { log += '~' + text + ' '; });
            field.entered.connect([this](const std::string& text) { log += '=' + text + ' '; });
            fields.push_back(&field);
            group.emplace_back(field);
        }
        fields[0]->entry_title = "your name";
        // The signals are connected already, yet the first log of a test doesn't hold this text:
        // setting it from code reports no change.
        fields[0]->set_text("Óba");
        // The limit counts letters and not bytes, so the two bytes of "Ó" are one of the eight.
        fields[0]->set_longest(8);
        fields[1]->set_keyboard(Platform::Keyboard::EMAIL);
        fields[2]->set_secret(true);
        // Enter leads from field to field in the order of the group, and after the last one that
        // is visible it sends the form.
        TevForms::chain(group, [this] { log += "sent "; });
        frame();
    }
    glm::vec2 middle(int field) const { return fields[static_cast<std::size_t>(field)]->screen_rect().centre(); }
    // Hands over the log and empties it, so each check sees just what came since the last one.
    std::string heard() { return std::exchange(log, {}); }

    TextEntrySheet& sheet() { return TextEntrySheet::for_root(layer); }
    void open_sheet(int field = 0) {
        // Has to be in place before the tap, which opens the sheet only while this keyboard is the
        // one asked.
        Keyboard::override = &phone;
        make_form();
        tap(middle(field));
        sheet().completed.connect([this] { log += "completed "; });
        sheet().cancelled.connect([this] { log += "cancelled "; });
    }
    // Runs whole frames, sixty to the second, so that waiting is checked frame by frame and not in
    // one leap.
    void frames(double seconds) {
        for (int left = static_cast<int>(seconds * 60); left > 0; --left) frame();
    }

    Keyboard::Fake phone;
    FormContainer* form = nullptr;
    std::vector<FormField*> fields;
    std::string log;
};

TEST_F(FormsTest, IsFilledInWithAKeyboardAndSentOnce) {
    make_form();
    EXPECT_EQ(form->rect(), (Rect{{32, 16}, {300, 136}}));
    click(middle(0));
    // Puts the caret at the end, so that the letter is added to the name.
    key(Key::END);
    type("r");
    key(Key::ENTER);
    EXPECT_EQ(heard(), "~Óbar =Óbar ");
    EXPECT_TRUE(fields[1]->is_editing());
    type("x");
    // Leaving a field enters its text as well, but neither sends the form nor goes on to the next
    // field.
    click({800, 300});  // elsewhere
    EXPECT_EQ(heard(), "~x =x ");
    // Nothing was typed here, so the entry is empty. The form doesn't check its fields and is sent
    // all the same.
    fields[2]->focus_for_entry();
    key(Key::ENTER);
    EXPECT_EQ(heard(), "= sent ");
    EXPECT_EQ(screen.focused(), nullptr);

    // With the password hidden, the e-mail is the last field in view, and Enter there sends the
    // form.
    fields[2]->set_visible(false);
    fields[1]->focus_for_entry();
    key(Key::ENTER);
    EXPECT_EQ(heard(), "=x sent ");  // nothing comes after it that could be seen
}

TEST_F(FormsTest, IsFilledInThroughTheSheet) {
    open_sheet();
    EXPECT_TRUE(sheet().is_open());
    EXPECT_EQ(sheet().title(), "your name");
    EXPECT_EQ(sheet().editor().text(), "Óba");
    // The caret stands behind the third letter, although the text has four bytes.
    EXPECT_EQ(sheet().editor().caret(), 3u);
    EXPECT_TRUE(sheet().editor().is_editing());
    // The name has three letters and a limit of eight, so "rtyto" still fits and "olong" is
    // dropped.
    type("rtytoolong");
    key(Key::ENTER);
    EXPECT_EQ(heard(), "~Óbartyto =Óbartyto ");
    EXPECT_EQ(sheet().title(), "email");
    EXPECT_EQ(sheet().editor().keyboard(), Platform::Keyboard::EMAIL);
    key(Key::ENTER);
    EXPECT_TRUE(sheet().editor().is_secret());
    type("quill");
    // Drops the entry of the untouched e-mail. What was typed into the sheet has not reached the
    // password field yet.
    heard();
    // The buttons are the editor's siblings, so the index used below depends on their order in the
    // sheet.
    const auto& buttons = sheet().editor().above()->inside();
    tap(buttons[2]->screen_rect().centre());
    // The field gets its text first, and then the sheet says that it is done before the form is
    // sent. Going on from one field to the next reported no completion.
    EXPECT_EQ(heard(), "~quill =quill completed sent ");
    EXPECT_FALSE(sheet().is_open());
    // A closed sheet must not take keys any more, or the form would be sent twice.
    key(Key::ENTER);
    EXPECT_EQ(heard(), "");

    phone.mode_value = Keyboard::INLINE;  // the same form, with a keyboard
    click(middle(1));
    key(Key::ENTER);
    EXPECT_TRUE(fields[2]->is_editing());
    key(Key::ENTER);
    // The e-mail is still empty, and the password has kept what was entered through the sheet.
    EXPECT_EQ(heard(), "= =quill sent ");
}

TEST_F(FormsTest, ClosesTheSheetInEveryWay) {
    open_sheet(1);
    type("x");
    tap({400, 380});  // the one that opened it, once more
    EXPECT_TRUE(sheet().is_open());
    // Escape throws away what was typed: the field reports no change and stays empty.
    key(Key::ESCAPE);
    EXPECT_EQ(heard(), "cancelled ");
    EXPECT_EQ(fields[1]->text(), "");

    fields[1]->open_sheet();
    // A second field takes over the open sheet, and the log shows that this neither cancels nor
    // enters anything.
    fields[0]->open_sheet();
    EXPECT_EQ(sheet().title(), "your name");
    frames(0.5);
    EXPECT_TRUE(sheet().is_open());  // no keyboard ever came, so none was put away
    phone.height = 200;
    frames(0.1);
    // The keyboard is away for just 0.2 s, as when one gives way to another, and the sheet has to
    // stay open.
    phone.height = 0;
    frames(0.2);
    phone.height = 200;
    frames(0.1);
    EXPECT_TRUE(sheet().is_open());
    type("r");
    // Away for 0.4 s means that the player has put it away. The text is entered as with Enter, but
    // the sheet closes without going on to the next field.
    phone.height = 0;
    frames(0.4);
    EXPECT_FALSE(sheet().is_open());
    EXPECT_EQ(heard(), "~Óbar =Óbar ");

    fields[2]->open_sheet();
    // The sheet outlives the field that it writes to, so it has to notice that the form is gone
    // and cancel instead of reaching into freed memory.
    form->free_now();
    frame();
    EXPECT_FALSE(sheet().is_open());
    EXPECT_EQ(heard(), "cancelled ");
}

TEST_F(FormsTest, AsksAQuestion) {
    Control& asked = TevForms::confirm(layer, "Leave?", "Leave", "Stay", [this] { log += "left "; });
    frame();
    std::vector<Button*> answers;
    // Gathers the buttons in the order of the tree, so the one that agrees comes first. Returning
    // true lets the walk go on.
    asked.walk([&answers](Node& node) {
        if (auto* const button = dynamic_cast<Button*>(&node)) answers.push_back(button);
        return true;
    });
    // Stops here on failure, because the first answer is read below.
    ASSERT_EQ(answers.size(), 2u);
    // A tap beside the card neither answers nor closes the question.
    tap({5, 5});
    const glm::vec2 yes = answers[0]->screen_rect().centre();
    click(yes);  // the second of two, which brought the question up
    EXPECT_EQ(heard(), "");
    // Waits 0.4 s, after which the question takes answers.
    for (int i = 0; i < 4; ++i) frame(0.1);
    tap(yes);
    // The first tap has already answered, and a second in the same frame must not call the action
    // again.
    tap(yes);
    frame();
    EXPECT_EQ(heard(), "left ");
    EXPECT_EQ(layer.child("question"), nullptr);
}

TEST_F(FormsTest, AnswersEachQuestionByKeysAlone) {
    const std::function<void()> yes = [this] { log += "yes"; }, no = [this] { log += "no"; };
    // The four kinds of question log through the same two callbacks, so one table can compare
    // them. The one about a loss has no callback for Cancel, and a refusal therefore leaves the
    // log empty.
    const std::function<void()> plain = [&] { TevForms::confirm(layer, "Leave?", "Leave", "Stay", yes, no); },
                                loss = [&] { TevForms::confirm_loss(layer, "Delete?", "Delete", "Cancel", yes); },
                                ring =
                                    [&] { ArenaQuestion::ask(layer, Region(), [&](bool so) { (so ? yes : no)(); }); },
                                pot = [&] {
                                    CauldronAsk::ask(layer, {.name = "leave",
                                                             .filled = {"Keep brewing", no},
                                                             .plain = {"Tip it out", yes},
                                                             .plain_key = Key::NONE});
                                };
    const struct {
        // A reference to one of the functions above, which have to outlive the table.
        const std::function<void()>& ask;
        std::vector<Key> keys;
        const char* answer;
    } cases[] = {
        {plain, {Key::ENTER}, "yes"},
        {plain, {Key::ESCAPE}, "no"},
        {plain, {Key::TAB, Key::ENTER}, "no"},
        {loss, {Key::ENTER}, ""},
        {loss, {Key::ESCAPE}, ""},
        {loss, {Key::TAB, Key::ENTER}, "yes"},
        {ring, {Key::ENTER}, "yes"},
        {ring, {Key::ESCAPE}, "no"},
        {pot, {Key::ESCAPE, Key::ENTER}, "no"},
        {pot, {Key::TAB, Key::ENTER}, "yes"},
    };
    for (const auto& c : cases) {
        c.ask();
        frame();
        for (const Key pressed : c.keys) key(pressed);
        frame();
        // The distance from the start of the table gives the number of the case that failed.
        EXPECT_EQ(heard(), c.answer) << &c - cases;
        // Each question has to be gone before the next is asked, or it could take that one's keys.
        EXPECT_FALSE(layer.first<QuestionCard>()) << &c - cases;
    }
}

TEST_F(FormsTest, LightsOneChoice) {
    int picked = -1;
    Row& row = layer.add(TevForms::choice_row({"a", "b"}, [&picked](int index) { picked = index; }));
    // A choice counts as lit when its box at rest has the amber fill. The cast to a reference
    // throws if a child of the row is no button, which fails the test.
    const auto lit = [&row](std::size_t which) {
        return dynamic_cast<Button&>(*row.inside()[which]).box_in(Button::State::NORMAL).fill == hex("f0b429");
    };
    frame();
    tap(row.inside()[1]->screen_rect().centre());
    // The callback gets the place in the row, counted from 0.
    EXPECT_EQ(picked, 1);
    TevForms::pick(row, 1);
    EXPECT_FALSE(lit(0));
    EXPECT_TRUE(lit(1));
    // A place outside the row lights none and puts out the one that was lit.
    TevForms::pick(row, 7);
    EXPECT_FALSE(lit(1));
}
