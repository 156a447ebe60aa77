#include "page_fields.h"

#include "core/json.h"
#include "core/page.h"
#include "core/text.h"
#include "screen_root.h"
#include "ui/field.h"

namespace {
constexpr const char* PAGE = "quillFields";
}

PageFields::PageFields(Screen& screen) : _screen(screen) {
    // The page goes on calling as long as it lives.
    const auto life = _life.watch();
    Page::bind(PAGE, "bind", [this, life](const Value::Array& told) {
        if (life.ended() || told.size() < 2) return;
        const auto id = static_cast<Node::Id>(told[0].as_int());
        auto* const field = dynamic_cast<Field*>(_screen.scene().find(id));
        if (!field) return;
        if (told[1].is_text())
            field->take_written(told[1].as_text(), static_cast<std::size_t>(told[2].as_int()),
                                static_cast<std::size_t>(told[3].as_int()));
        else
            field->stop_editing();
    });
}

PageFields::~PageFields() { Page::call(PAGE, "set", {Value::array()}); }

void PageFields::follow() {
    Value fields = Value::array();
    const float ratio = _screen.scale() / Platform::current().pixel_ratio();  // to the page's own pixels
    const auto gather = [&](const auto& self, Control& control) -> void {
        if (!control.visible() || control.is_deaf()) return;
        if (const auto* const field = dynamic_cast<Field*>(&control);
            field && field->is_focusable() && !field->is_read_only()) {
            const Rect at = field->screen_rect();
            Value told = Value::object(
                {{"id", field->id()},
                 {"x", std::round(at.at.x * ratio)},
                 {"y", std::round(at.at.y * ratio)},
                 {"width", std::round(at.size.x * ratio)},
                 {"height", std::round(at.size.y * ratio)},
                 {"kind", static_cast<int>(field->is_secret() ? Platform::Keyboard::PASSWORD : field->keyboard())}});
            if (field->is_editing()) {
                told.set("text", field->text());
                told.set("from", std::min(field->caret(), field->anchor()));
                told.set("to", std::max(field->caret(), field->anchor()));
            }
            fields.push(std::move(told));
        }
        for (Control* const inside : control.inside()) self(self, *inside);
    };
    for (const auto& root : _screen._roots)
        if (root->control.shown()) gather(gather, root->control);
    std::string text = Json::write(fields);
    if (text == _told || (_told.empty() && fields.size() == 0)) return;
    _told = std::move(text);
    Page::call(PAGE, "set", {fields});
}
