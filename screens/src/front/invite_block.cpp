#include "invite_block.h"

#include "client/build_settings.h"
#include "client/theme/tev_ui.h"
#include "core/text.h"
#include "screens/forms/tev_forms.h"
#include "screens/front/invite_code.h"

using namespace TevUI;

namespace {

constexpr Colour ERROR_INK = rgb(0xed93b1);
constexpr float FIELD_HEIGHT = 48;

std::unique_ptr<FormField> field(const std::string& placeholder, const std::string& title) {
    auto made = TevForms::line_edit();
    made->set_least_size({0, FIELD_HEIGHT});
    made->set_placeholder(placeholder);
    made->entry_title = title;
    return made;
}

}  // namespace

// Points to where the form is, or will be.
class InviteBlock::Disclosure final : public Control {
public:
    void set_open(bool open) {
        _open = open;
        redraw();
    }

protected:
    void paint(Pen& pen) override {
        const glm::vec2 middle = pen.size() / 2.0f;
        const float tip = _open ? -3.5f : 3.5f;
        pen.polyline({middle + glm::vec2(-7, -tip), middle + glm::vec2(0, tip), middle + glm::vec2(7, -tip)},
                     GOLD_LABEL, 2.5f);
    }

private:
    bool _open = false;
};

InviteBlock::InviteBlock(RealmDirectory& directory, bool dev)
    : Column(6), _directory(directory), _form(make<Column>(4)) {
    Button& opener = add_at(0, TevForms::action_button("Enter an invite code"));
    opener.set_least_size({0, FIELD_HEIGHT});
    opener.set_pointer(Pointer::PASSES);
    opener.pressed.connect([this] { _form.visible() ? _close() : open(true); });
    _disclosure = &opener.make<Disclosure>();
    _disclosure->set_edges({1, 0, 1, 1}, {-40, 0, -12, 0});
    _form.set_visible(false);

    Row& line = _form.make<Row>(8);
    _code = &line.add(field("XXXX-XXXX", "invite code"));
    _code->set_stretch(1);
    _code->set_longest(24);
    _code->changed.connect([this](const std::string& typed) {
        const std::string tidy = InviteCode::format_code_typing(typed);
        if (tidy == typed) return;
        _code->set_text(tidy);
        _code->set_caret(std::string::npos);
    });
    Button& go = line.add(TevForms::action_button("Go"));
    go.set_text_align(TextAlign::CENTRE);
    go.set_least_size({64, FIELD_HEIGHT});
    go.set_text_style(label_settings(pixel_font(), 17, GOLD_LABEL));

    _form.add(TevForms::hint_label()).set_text("A code comes from the realm's owner.");
    std::vector<Handle<FormField>> fields{*_code};
    if (dev) {
        _form.add(TevForms::hint_label()).set_text("Realm address (developers) — tried when the code is not found");
        _address = &_form.add(field(Text::format("oak, or oak.%s", BuildSettings::GAME_DOMAIN), "realm address"));
        fields.emplace_back(*_address);
    }
    _failure = &_form.add(TevForms::error_label());
    _failure->set_colour(ERROR_INK);

    const auto submit = [this] {
        if (!_resolving) _tasks.start(_go());
    };
    go.pressed.connect(submit);
    TevForms::chain(fields, submit);
}

void InviteBlock::open(bool begins_typing) {
    _form.set_visible(true);
    _disclosure->set_open(true);
    if (begins_typing) _code->focus_for_entry();
    later([this] { Scroller::reveal(_form); });
}

void InviteBlock::_close() {
    _form.set_visible(false);
    _disclosure->set_open(false);
}

void InviteBlock::type(const std::string& code, const std::string& address) {
    _code->set_text(InviteCode::format_code_typing(code));
    if (_address) _address->set_text(address);
}

// The site knows best. What a developer typed beside the code counts only when it doesn't know.
Task<> InviteBlock::_go() {
    const InviteCode::Read read = InviteCode::parse_code(_code->text());
    if (!read.error.empty()) co_return _refuse(read.error, *_code);
    _code->set_text(read.code);
    const std::string address = _address ? Text::trim(_address->text()) : "";

    _resolving = true;
    _failure->set_text("Looking for that code…");
    const InvitedTo found = co_await _directory.resolve_invite(read.code);
    _resolving = false;
    if (!found.director.empty()) co_return _enter(found.director, read.code);
    if (address.empty()) co_return _refuse(InviteCode::failure_words(found), *_code);
    const InviteCode::Read tried = InviteCode::parse_invite(address, read.code);
    if (!tried.error.empty()) co_return _refuse(tried.error, *_address);
    _enter(tried.director, tried.code);
}

void InviteBlock::_refuse(const std::string& why, FormField& at_fault) {
    _failure->set_text(why);
    at_fault.begin_typing();
}

void InviteBlock::_enter(const std::string& director, const std::string& code) {
    _failure->set_text("");
    invite_entered(director, code);
}
