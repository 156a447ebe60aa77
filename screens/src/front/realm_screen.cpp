/*
 * Lists the realms to choose from, with a place for an invite below them, and passes the choice on
 * through its signals without switching anything itself. The constructor collects what is known,
 * lets RealmRows put it in order, builds a row for each realm and then pings them all. Answers
 * arrive through the directory's info_changed, and _show_info writes them into the labels that
 * _told keeps for each director.
 */
#include "screens/front/realm_screen.h"

#include <algorithm>
#include <utility>

#include "client/session/device_records.h"
#include "client/session/realm_address.h"
#include "client/theme/tev_ui.h"
#include "invite_block.h"
#include "screens/forms/tev_forms.h"
#include "ui/scroller.h"

using namespace TevUI;

namespace {

constexpr const char* NOTE = "Each realm is its own world — your things stay where they are.";
constexpr const char* DEFAULT_MARK = "this build's default";
constexpr Colour ROW_GROUND = PLUM.with_alpha(0.55f);
constexpr Colour SKY_INK = rgb(0x1a3a52);

constexpr struct {
    std::string_view word;
    Colour colour;
} HOW_IT_DOES[] = {{"open", LEAF_BRIGHT}, {"busy", GOLD}, {"full", rgb(0xed93b1)}, {"closed", TAB_INACTIVE}};

// A word that is not in the table gets the plain text colour.
Colour colour_of(std::string_view word) {
    const auto found = std::find_if(std::begin(HOW_IT_DOES), std::end(HOW_IT_DOES),
                                    [word](const auto& one) { return one.word == word; });
    return found == std::end(HOW_IT_DOES) ? PANEL_TEXT : found->colour;
}

class Chevron final : public Control {
public:
    // Asks for a width only. paint() draws around the middle of whatever height the row gives it.
    Chevron() { set_least_size({14, 0}); }

protected:
    void paint(Pen& pen) override {
        const glm::vec2 middle = pen.size() / 2.0f;
        pen.polyline({middle + glm::vec2(-4, -7), middle + glm::vec2(4, 0), middle + glm::vec2(-4, 7)}, GOLD_LABEL,
                     2.5f);
    }
};

void add_tag(Row& row, const std::string& words, const Colour& ground, const Colour& ink) {
    Panel& tag = row.make<Panel>(box(ground, {}, 0, 6, {7, 1}));
    tag.set_align(Align::FILL, Align::CENTRE);
    tag.make<Label>(words, label_settings(nullptr, 11, ink));
}

}  // namespace

RealmScreen::RealmScreen(RealmDirectory& directory, Options options)
    : FramedScreen("RealmScreen"),
      _options(std::move(options)),
      _window(content.make<Scroller>()),
      _column(_window.make<Column>(8)) {
    style_bar(_window);
    Column& column = _column;
    column.add(TevForms::heading("Realm", 22));
    Label& note = column.make<Label>(NOTE, label_settings(nullptr, 13, PANEL_TEXT));
    note.set_wraps();

    // Everything is read from _options, since the options parameter has been moved from and may be
    // empty.
    RealmRows::About about{.listed = directory.realms(),
                           .index = DeviceRecords::load_realm_index(),
                           .alternatives = _options.alternatives,
                           .dev = _options.dev,
                           .under_13 = _options.under_13,
                           .debug = BuildSettings::DEBUG,
                           .build_default = _options.build_default,
                           .current = _options.current};
    // Has to come before the next line, where the player's own address falls back on this one.
    if (about.build_default.empty()) about.build_default = RealmAddress::default_director_url();
    about.own = _options.own.empty() ? about.build_default : _options.own;
    const std::vector<RealmChoice> rows = RealmRows::rows_for(about);
    Column& list = column.make<Column>(6);
    std::string_view heading;
    for (const RealmChoice& row : rows) {
        // exchange() hands back the heading of the row before, so a label is made only where it
        // changes, and for the first row, as heading starts empty. Rows of one section have to lie
        // together, or their heading would appear twice.
        if (const std::string_view next = RealmRows::heading(row.section); std::exchange(heading, next) != next)
            list.make<Label>(std::string(next), label_settings(nullptr, 12, TAB_INACTIVE));
        _add_row(list, row);
        // Shows at once what the directory already knows; the pings below bring newer answers.
        _show_info(row.director, directory.info_of(row.director));
    }

    _invites = &column.make<InviteBlock>(directory, _options.dev);
    _invites->invite_entered.connect(
        [this](const std::string& director, const std::string& code) { invite_entered(director, code); });
    // Tied to this screen because the directory outlives it, and would otherwise call into a
    // screen that is gone.
    directory.info_changed.connect(*this, [this](const std::string& director, const std::optional<RealmInfo>& info) {
        _show_info(director, info);
    });
    // Comes last, when all rows are in _told and the signal is connected, so that no answer can be
    // missed, however soon it comes.
    for (const RealmChoice& row : rows) directory.ping(row.director);
}

void RealmScreen::_add_row(Column& list, const RealmChoice& row) {
    const bool is_here = row.director == _options.current;
    BoxStyle look = TevUI::box(ROW_GROUND, row.lit ? SKY : GOLD, 2, 10, {16, 6, 12, 6});
    // Either a panel or a button, so that the contents below are built in one way for both. The
    // realm the player is at gets the panel, as there is nothing to press.
    Panel* place = nullptr;
    if (is_here) {
        look.border = LEAF_BRIGHT;
        look.border_width = {4, 0, 0, 0};
        place = &list.make<Panel>(look);
    } else {
        Button& button = list.make<Button>();
        style_button(button, look, nullptr, 14, PANEL_TEXT);
        button.set_pointer(Pointer::PASSES);  // the list can be dragged by it
        // The address is copied into the handler: row belongs to a list that is gone once the
        // constructor ends.
        button.pressed.connect([this, director = row.director] { chosen(director); });
        place = &button;
    }
    place->set_least_size({0, ROW_HEIGHT});

    Row& line = place->make<Row>(10);
    Column& names = line.make<Column>(2);
    names.set_stretch(1);
    names.set_align(Align::FILL, Align::CENTRE);
    Row& title = names.make<Row>(8);
    Label& name = title.make<Label>(row.name, label_settings(pixel_font(), 17, GOLD_LABEL));
    if (is_here) add_tag(title, "You're here", LEAF_DEEP, PANEL_TEXT);
    // A realm can be both lit and the current one, and then only "You're here" is shown.
    if (row.lit && !is_here) add_tag(title, "Try this one", SKY, SKY_INK);
    if (row.is_default) add_tag(title, DEFAULT_MARK, PANEL_RULE, PANEL_TEXT.with_alpha(0.8f));
    const bool shows_address = row.section == RealmChoice::Section::DEV;
    names.make<Label>(shows_address ? row.director : std::string(RealmRows::kind_words(row.kind)),
                      label_settings(nullptr, 12, TAB_INACTIVE));

    // Empty until _show_info fills it, which finds it through _told.
    Label& word = line.make<Label>("", label_settings(nullptr, 13, PANEL_TEXT));
    word.set_align(Align::FILL, Align::CENTRE);
    if (!is_here) line.make<Chevron>();
    // The name label is kept only for private realms, whose names were made up from their
    // addresses or remembered. For the others it is null, and the listed name stays.
    _told[row.director] = {&word, row.kind == "private" ? &name : nullptr};
}

void RealmScreen::_show_info(const std::string& director, const std::optional<RealmInfo>& info) {
    const auto told = _told.find(director);
    // The directory also tells of realms that have no row here.
    if (told == _told.end()) return;
    const std::string_view word = RealmList::word_for(info);
    told->second.word->set_text(std::string(RealmList::word_label(word)));
    told->second.word->set_colour(colour_of(word));
    // Without info, or with an empty name in it, the name already shown stays.
    if (told->second.name && info && !info->name.empty()) told->second.name->set_text(info->name);
}

void RealmScreen::debug_open_invite(const std::string& code, const std::string& address) {
    _invites->open(false);
    _invites->type(code, address);
}

// Beside the button that closes it there is room for more of the list, unless the screen is narrow.
void RealmScreen::on_resize() {
    constexpr float LEAST_WIDTH = 500;
    FramedScreen::on_resize();
    is_upright() ? _window.fill() : _window.fill({0, -28, 20, -36});
    _column.set_align(is_upright() ? Align::FILL : Align::CENTRE, Align::FILL);
    // On a wide screen the column is centred and at least 500 wide. An upright one may be narrower
    // than that, so there the minimum is dropped.
    _column.set_least_size({is_upright() ? 0 : LEAST_WIDTH, 0});
}
