// Where phones and tablets type: a bar at the top of the screen, out of their keyboard's way. It goes through a form's
// fields one after the other.
#pragma once

#include "screens/forms/form_field.h"
#include "ui/button.h"
#include "ui/label.h"
#include "ui/screen.h"

class TextEntrySheet final : public Layer {
public:
    static constexpr const char* META_KEY = "tev_text_entry_sheet";  // its name below the scene's root
    static constexpr int SHEET_LAYER = 100;
    static constexpr double DISMISS_DEBOUNCE_S = 0.3;    // that the keyboard is gone before it counts as put away
    static constexpr std::int64_t SCRIM_GRACE_MS = 250;  // in which a press beside the bar is the one that opened it
    static constexpr float BAR_INSET = 12;

    static TextEntrySheet& for_root(const Node& anchor);  // there is one, made when it is first needed

    TextEntrySheet();
    void open(const std::vector<Handle<FormField>>& fields, FormField& start, std::function<void()> submit);
    bool is_open() const { return visible(); }

    Signal<const FormField&, const std::string&> field_committed;
    Signal<> completed;  // the last field, too
    Signal<> cancelled;

    const std::string& title() const { return _title.text(); }
    const Field& editor() const { return _editor; }
    static inline bool names_steps = false;  // in the log, for whoever plays by it

protected:
    void on_step(double seconds) override;

private:
    FormField* _current() const { return _at < _fields.size() ? _fields[_at].get() : nullptr; }
    void _place_bar();
    void _go_to(std::size_t at);
    void _next();
    void _commit();
    void _cancel();
    void _hide(const char* reason);

    Control& _scrim;
    Panel& _bar;
    Row& _row;
    Label& _title;
    Field& _editor;
    Button& _action;

    std::vector<Handle<FormField>> _fields;
    std::size_t _at = 0;
    std::function<void()> _submit;
    std::int64_t _opened_ms = 0;
    bool _keyboard_was_up = false;
    double _keyboard_gone = 0;  // seconds
};
