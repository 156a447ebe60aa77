#include "screens/forms/web_keyboard.h"

#include <algorithm>

#include "core/json.h"
#include "core/page.h"
#include "core/text.h"
#include "ui/screen.h"

namespace {

constexpr const char* PAGE = "tevTextInput";

int keyboard_type(const FormField& field) {
    if (field.is_secret()) return 6;
    switch (field.keyboard()) {
        case Platform::Keyboard::TEXT:
            return 0;
        case Platform::Keyboard::NUMBER:
            return 2;
        case Platform::Keyboard::EMAIL:
            return 5;
        case Platform::Keyboard::PASSWORD:
            return 6;
    }
    return 0;
}

Rect seen_part(const Control& control) {
    Rect seen = control.screen_rect();
    for (const Control* above = control.above(); above; above = above->above()) {
        if (!above->clips()) continue;
        const Rect window = above->screen_rect();
        const glm::vec2 from = glm::max(seen.at, window.at), to = glm::min(seen.end(), window.end());
        seen = {glm::min(from, window.end()), glm::max(to - from, 0.0f)};
    }
    return seen;
}

// What hears a finger in its place, somewhere in that part of it.
const Control* cover_of(const Control& control, const Rect& part) {
    const Rect within = part.grown(-1);
    for (const glm::vec2 share : {glm::vec2(0.5f), {0, 0}, {1, 0}, {0, 1}, {1, 1}, {0.5f, 0}, {0.5f, 1}}) {
        const Control* const found = control.screen()->at(within.at + within.size * share);
        if (found && found != &control && !found->is_under(control) && !control.is_under(*found)) return found;
    }
    return nullptr;
}

// The largest part beside a cover.
Rect beside(const Rect& whole, const Rect& cover) {
    const glm::vec2 from = glm::clamp(cover.at, whole.at, whole.end()), to = glm::clamp(cover.end(), from, whole.end());
    const Rect parts[] = {{whole.at, {from.x - whole.at.x, whole.size.y}},
                          {{to.x, whole.at.y}, {whole.end().x - to.x, whole.size.y}},
                          {whole.at, {whole.size.x, from.y - whole.at.y}},
                          {{whole.at.x, to.y}, {whole.size.x, whole.end().y - to.y}}};
    return *std::max_element(std::begin(parts), std::end(parts),
                             [](const Rect& a, const Rect& b) { return a.size.x * a.size.y < b.size.x * b.size.y; });
}

// The part of it that a finger can hit.
Rect free_part(const Control& control) {
    Rect part = seen_part(control);
    for (int covers = 0; covers < 8 && part.size.x > 2 && part.size.y > 2; ++covers) {
        const Control* const cover = cover_of(control, part);
        if (!cover) return part;
        part = beside(part, cover->screen_rect());
    }
    return {};
}

std::string id_of(const FormField* field) { return field ? std::to_string(field->id()) : std::string(); }

Value describe(const FormField& field, const Rect& at, const glm::vec2& screen) {
    return Value::object({{"x", at.at.x / screen.x},
                          {"y", at.at.y / screen.y},
                          {"w", at.size.x / screen.x},
                          {"h", at.size.y / screen.y},
                          {"text", field.text()},
                          {"placeholder", field.title()},
                          {"secret", field.is_secret()},
                          {"isNew", field.is_new_login()},
                          {"maxLength", field.longest()},
                          {"next", id_of(field.next())},
                          {"keyboardType", keyboard_type(field)}});
}

class PageTyping final : public Node {
public:
    static constexpr const char* NAME = "tev_web_keyboard";

    PageTyping() : Node(NAME) {
        set_stepping(true);
        // The page goes on calling as long as it lives.
        const auto life = static_cast<const Lifetime&>(*this).watch();
        Page::bind(PAGE, "bind", [this, life](const Value::Array& told) {
            if (!life.ended() && told.size() >= 2) _hear(told);
        });
    }

    void add(FormField& field) {
        if (std::find(_fields.begin(), _fields.end(), &field) == _fields.end()) _fields.emplace_back(field);
    }

private:
    void on_step(double) override {
        std::erase_if(_fields, [](const Handle<FormField>& field) { return !field; });
        Value all = Value::object();
        for (const Handle<FormField>& field : _fields) {
            if (field->follow_mode() != Keyboard::WEB_TOUCH || !field->shown() || field->is_read_only() ||
                !field->screen())
                continue;
            // One that is scrolled out of sight can still be the next; one that lies under something can't.
            if (const Rect part = free_part(*field); !part.empty() || seen_part(*field).empty())
                all.set(id_of(field.get()), describe(*field, part, field->screen()->size()));
        }
        std::string text = Json::write(all);
        if (text == _told) return;
        _told = std::move(text);
        Page::call(PAGE, "setFields", {_told});
    }

    // The field, its text, whether that was submitted, and whether the page has closed its own field.
    void _hear(const Value::Array& told) {
        const auto id = Text::to_int(told[0].as_text());
        const Handle<FormField> field =
            id && scene() ? dynamic_cast<FormField*>(scene()->find(static_cast<Node::Id>(*id))) : nullptr;
        if (!field) return;
        const auto says = [&told](std::size_t which) { return told.size() > which && told[which].as_bool(); };
        _activate(says(3) ? nullptr : field.get());
        if (says(3) || !field) return;
        field->unfocus();
        const std::string& typed = told[1].as_text();
        field->take_entry(typed);
        if (field && field->text() != typed) _told.clear();  // the page writes what became of it
        if (!field || !says(2)) return;
        field->end_entry();
        const std::string text = field ? field->text() : std::string();
        if (field) field->submitted(text);
    }

    void _activate(FormField* field) {
        if (_active == field) return;
        const Handle<FormField> before = std::exchange(_active, Handle<FormField>(field));
        if (before) before->end_entry();
        if (before) before->set_entry_active(false);
        if (_active) _active->set_entry_active(true);
    }

    std::vector<Handle<FormField>> _fields;
    Handle<FormField> _active;
    std::string _told;
};

}  // namespace

bool WebKeyboard::available() { return Page::exists() && Page::member(PAGE, "touch").as_bool(); }

void WebKeyboard::attach(FormField& field) {
    if (!Page::exists()) return;
    View& root = field.scene()->root();
    auto* const typing = root.child<PageTyping>(PageTyping::NAME);
    (typing ? *typing : root.make<PageTyping>()).add(field);
}
