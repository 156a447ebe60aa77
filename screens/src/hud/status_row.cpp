/*
 * Shows the running statuses as a row of chips with a picture, a word and the seconds left.
 * Setting the statuses refreshes the row at once, and a timer then refreshes it again while any
 * chip is left. A refresh keeps the chips whose picture still holds, brings them into the new
 * order, and then fits their words to the room there is.
 */
#include "screens/hud/status_row.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "client/spells/spell_signs.h"
#include "client/theme/tev_ui.h"
#include "core/clock.h"
#include "core/text.h"
#include "screens/hud/tint_swatch.h"
#include "ui/images.h"

using namespace TevUI;

namespace {

constexpr float PICTURE = 24, CHIPS_APART = 5;

// The same chip as long as it has the same picture: its seconds don't count.
bool is_same(const StatusChip& a, const StatusChip& b) { return a.id == b.id && a.data == b.data; }

std::shared_ptr<Texture> picture_of(const StatusChip& status) {
    constexpr int SWATCH_PX = 48;
    // A tint without a kw above 0 gets no swatch and falls through to the ordinary sign of its
    // status.
    const int kw = int_of<int>(status.data, "kw");
    if (status.id == Statuses::TINTED && kw > 0) return TintSwatch::texture(kw, SWATCH_PX);
    if (status.id != Statuses::DISGUISED) return SpellSigns::sign_of_status(status.id);
    return SpellSigns::sign_of_disguise(status.data["kind"].as_text(SpellLooks::DISGUISE_FALLBACK));
}

}  // namespace

StatusRow::StatusRow() : Row(CHIPS_APART) {
    set_name("StatusChips");
    set_visible(false);
    _timer = timer([this] { _refresh(); });
}

void StatusRow::set_statuses(const Statuses& statuses) {
    _statuses = statuses;
    _refresh();
}

void StatusRow::_refresh() {
    constexpr double EVERY_SEC = 0.25;
    const std::vector<StatusChip> now = SpellLooks::chips(_statuses, Clock::now_ms());
    // The panel is freed before its entry goes, since the entry holds only a plain pointer to it.
    std::erase_if(_chips, [&now](const Chip& chip) {
        const bool stays =
            std::any_of(now.begin(), now.end(), [&](const StatusChip& is) { return is_same(is, chip.is); });
        if (!stays) chip.panel->free_now();
        return !stays;
    });
    // After each turn the chips up to place match now in order, which _fit relies on when it reads
    // both by one index. With A B C on show and C A B wanted, C is found at 2 and rotated to 0,
    // and A and B already stand right.
    for (std::size_t place = 0; place < now.size(); ++place) {
        const auto old = std::find_if(_chips.begin() + static_cast<std::ptrdiff_t>(place), _chips.end(),
                                      [&](const Chip& chip) { return is_same(now[place], chip.is); });
        const auto at = _chips.begin() + static_cast<std::ptrdiff_t>(place);
        if (old == _chips.end())
            _chips.insert(at, _make(now[place]));
        else
            std::rotate(at, old, old + 1);
        _chips[place].panel->move_to_place(place);
    }
    _fit(now);
    set_visible(!now.empty());
    now.empty() ? _timer->stop() : _timer->start(EVERY_SEC);
}

// Where there is no room for the words of all, picture and seconds do. What still finds none is left out.
void StatusRow::_fit(const std::vector<StatusChip>& now) {
    // Without a room callback the width has no bound, so the worded pass takes all chips.
    const float most = room ? room() : std::numeric_limits<float>::max();
    for (const bool worded : {true, false}) {
        // Starting one gap below zero cancels the gap before the first chip: three chips of 40
        // come to 130, not 135.
        float width = -CHIPS_APART;
        for (std::size_t i = 0; i < now.size(); ++i) {
            const Chip& chip = _chips[i];
            const std::string words =
                worded ? Text::format("%s %d", now[i].word, now[i].seconds) : std::to_string(now[i].seconds);
            width += CHIPS_APART + chip.around + std::ceil(chip.words->style().width(words));
            // Words already set in this pass are overwritten by the next one, which goes through
            // every chip.
            if (worded && width > most) break;
            chip.words->set_text(words);
            chip.panel->set_visible(width <= most);
        }
        if (width <= most) return;
    }
}

StatusRow::Chip StatusRow::_make(const StatusChip& status) {
    Panel& panel = make<Panel>(TevUI::box(CARD_BG, status.bad ? PINK : GOLD_OUTLINE, 2, 999, {5, 4, 10, 4}));
    Row& row = panel.make<Row>(4);
    if (auto picture = picture_of(status)) {
        row.make<Image>(std::move(picture)).set_least_size(glm::vec2(PICTURE));
    } else {
        Control& disc = row.make<Control>();
        disc.set_least_size(glm::vec2(PICTURE));
        disc.set_box(TevUI::box(status.colour.with_alpha(0.35f), status.colour, 2, 999));
    }
    Label& words = row.make<Label>("", label_settings(pixel_font(), 12, INK));
    words.set_align(Align::BEGIN, Align::CENTRE);
    // Measured while the label is still empty, so around is the chip's width without its words.
    return {status, &panel, &words, panel.least_size().x};
}
