// A form's field for one line of text, however texts are typed on this device.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "screens/forms/keyboard.h"
#include "ui/field.h"

class FormField;

// Fields that are filled in one after the other, and what happens after the last.
struct FormGroup {
    std::vector<Handle<FormField>> fields;
    std::function<void()> submit;
};

class FormField : public Field {
public:
    FormField();

    // Once for each time somebody typed: it ends by Enter, by going on to another field or by a press elsewhere.
    Signal<const std::string&> entered;

    std::shared_ptr<const FormGroup> group;
    FormField* next() const;  // in its group, if it can be seen

    std::string entry_title;  // where it is typed into elsewhere; without one it is the placeholder
    const std::string& title() const { return entry_title.empty() ? placeholder() : entry_title; }

    void focus_for_entry();  // typing begins here, as if the player had pressed it
    void begin_typing();     // the same where there are keys: by itself, no keyboard comes up on a screen
    void open_sheet();
    Keyboard::Mode follow_mode();  // how it is typed into may change while the form is open

    bool is_typed_into() const { return is_editing() || _entry_active; }  // wherever the letters come from

    // --- For whoever edits it elsewhere ---

    void set_entry_active(bool active);  // a caret shows where the text goes
    void set_entry_caret(std::size_t letters_before);
    void take_entry(std::string text);  // as typed
    void end_entry();

protected:
    void on_enter() override;
    void on_hear(ScreenEvent& event) override;
    void on_step(double seconds) override;

private:
    void _place_caret();

    Control* _caret = nullptr;
    double _blink = 0;
    bool _entry_active = false;
    bool _is_entered = true;
};
