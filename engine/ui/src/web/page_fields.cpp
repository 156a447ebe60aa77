#include "page_fields.h"

#include "core/json.h"
#include "core/page.h"
#include "core/text.h"
#include "ui/field.h"

namespace {

constexpr const char* PAGE = "quillFields";

bool is_writable(const Field* field) {
    return field && field->shown() && field->is_focusable() && !field->is_read_only();
}

Platform::Keyboard kind_of(const Field& field) {
    return field.is_secret() ? Platform::Keyboard::PASSWORD : field.keyboard();
}

// In the page's own pixels.
Value describe(const Field& field, float ratio) {
    const Rect at = field.screen_rect();
    return Value::object({{"id", field.id()},
                          {"x", std::round(at.at.x * ratio)},
                          {"y", std::round(at.at.y * ratio)},
                          {"width", std::round(at.size.x * ratio)},
                          {"height", std::round(at.size.y * ratio)},
                          {"kind", static_cast<int>(kind_of(field))},
                          {"isNew", field.is_new_login()},
                          {"placeholder", field.placeholder()}});
}

// The field that makes a login with this one.
const Field* other_half(const Field& field) {
    using enum Platform::Keyboard;
    const Platform::Keyboard kind = kind_of(field), wanted = kind == EMAIL ? PASSWORD : EMAIL;
    const Field* found = nullptr;
    if (kind != EMAIL && kind != PASSWORD) return found;
    const Control* root = &field;
    while (root->above()) root = root->above();
    root->walk([&found, wanted](Node& node) {
        const auto* const one = dynamic_cast<Field*>(&node);
        if (!found && is_writable(one) && kind_of(*one) == wanted) found = one;
        return !found;
    });
    return found;
}

}  // namespace

PageFields::PageFields(Screen& screen) : _screen(screen) {
    // The page goes on calling as long as it lives.
    const auto life = _life.watch();
    Page::bind(PAGE, "hearTouches", [this, life](const Value::Array& told) {
        if (!life.ended() && told.size() == 2) _answer({told[0].as_real(), told[1].as_real()});
    });
    Page::bind(PAGE, "hearWriting", [this, life](const Value::Array& told) {
        if (life.ended() || told.empty()) return;
        auto* const field = dynamic_cast<Field*>(_screen.scene().find(static_cast<Node::Id>(told[0].as_int())));
        if (!field) return;
        if (told.size() == 4)
            return field->take_written(told[1].as_text(), static_cast<std::size_t>(told[2].as_int()),
                                       static_cast<std::size_t>(told[3].as_int()));
        if (told.size() == 2) {  // beside the one that is edited
            field->select(0, Text::length(field->text()));
            return field->type(told[1].as_text());
        }
        _told.clear();  // the page has closed its field
        field->stop_editing();
    });
}

PageFields::~PageFields() { Page::call(PAGE, "edit", {nullptr}); }

float PageFields::_ratio() const { return _screen.scale() / Platform::current().pixel_ratio(); }

void PageFields::_answer(const glm::vec2& at) {
    const auto* const field = dynamic_cast<Field*>(_screen.at(at / _ratio()));
    Page::call(PAGE, "answer", {is_writable(field) ? describe(*field, _ratio()) : Value()});
}

void PageFields::follow() {
    const auto* const field = dynamic_cast<Field*>(_screen.focused());
    Value told;
    if (is_writable(field) && field->is_editing()) {
        told = describe(*field, _ratio());
        told.set("text", field->text());
        told.set("from", std::min(field->caret(), field->anchor()));
        told.set("to", std::max(field->caret(), field->anchor()));
        if (const Field* const beside = other_half(*field))
            told.set("beside", Value::object({{"id", beside->id()}, {"text", beside->text()}}));
    }
    std::string text = Json::write(told);
    if (text == _told) return;
    _told = std::move(text);
    Page::call(PAGE, "edit", {told});
}
