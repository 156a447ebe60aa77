/*
 * Lists the owned spells by chapter in lines that draw themselves, with page numbers, a dot for
 * those on the bar and a last line for the circle if there is one. build makes the lines anew, and
 * the other methods find a line and change how it looks or where the list stands. New lines are
 * neither chosen nor dotted, so mark, mark_circle and show_bar are needed again after each build.
 * Presses are only reported; folding and marking are left to whoever hears them.
 */
#include "screens/spells/book_contents.h"

#include <algorithm>
#include <cmath>

#include "client/spells/spell_signs.h"
#include "client/theme/tev_ui.h"
#include "core/text.h"
#include "rules/spells/spells.h"
#include "screens/spells/fitted_names.h"

using namespace TevUI;

namespace {

constexpr float ROW_H = 27, ROW_INDENT = 4, SIGN_ROW = 22, PAGE_NO_W = 18, NUMBER_GAP = 6, BAR_W = 4, LINE_GAP = 4;
constexpr float NAME_PX = 13, DOT = 8;

void paint_dot(Pen& pen, const glm::vec2& middle) {
    pen.disc(middle, 3.6f, GOLD_OUTLINE);
    pen.disc(middle, 2.6f, GOLD);
}

TextStyle name_letters(bool chosen) {
    return label_settings(chosen ? Font::standard()->bold() : nullptr, NAME_PX, INK);
}

// All lines in the middle of the height.
void write(Pen& pen, float x, const std::string& text, const TextStyle& style) {
    const std::vector<std::string> lines = Text::split(text, "\n");
    const float line = style.line_height();
    // Half of the height left over goes above the text, and the ascent leads on to the baseline:
    // two lines of 16 in a height of 43 start from 5.5.
    float y = (pen.size().y - line * static_cast<float>(lines.size())) / 2 + style.face().ascent(style.size);
    for (const std::string& one : lines) {
        pen.text({x, y}, one, style);
        y += line;
    }
}

}  // namespace

// Each draws itself whole, since a long book has many.
class BookContents::Line final : public Button {
public:
    explicit Line(float height) {
        set_least_size({0, height});
        set_pointer(Pointer::PASSES);
        set_focusable(false);
    }

    // Must be set before the first paint, as calling an empty std::function throws.
    std::function<void(Pen&, const Line&)> draws;
    // Setting these does not redraw the line, unlike choose; whoever sets them calls redraw.
    bool is_folded = false, on_bar = false;
    bool is_chosen() const { return _is_chosen; }
    void choose(bool on) {
        _is_chosen = on;
        set_box(TevUI::box(GOLD.with_alpha(on ? 1 : 0), {}, 0, 4));
        redraw();
    }

private:
    void paint(Pen& pen) override { draws(pen, *this); }
    bool _is_chosen = false;
};

BookContents::BookContents() : Column(4), list(make<Scroller>()), _rows(list.make<Column>(1)) {
    // The scroller was made in the initialiser list and is already a child, so the heading and the
    // rule are put in before it by index.
    add_at(0, std::make_unique<Label>("Contents", label_settings(pixel_font(), 15, INK)));
    Control& rule = add_at(1, std::make_unique<Control>());
    rule.set_box(TevUI::box(LINE));
    rule.set_least_size({0, 1});
    list.set_stretch(1);
    list.set_bar(BAR_W, {}, TevUI::box(GOLD_OUTLINE.with_alpha(0.35f), {}, 0, 2));
    Row& legend = make<Row>(5);
    Control& dot = legend.make<Control>();
    dot.set_least_size({DOT, 0});
    dot.set_drawing([](Pen& pen) { paint_dot(pen, pen.size() / 2.0f); });
    legend.make<Label>("on your bar", label_settings(nullptr, 11, INK_SOFT));
}

BookContents::Line& BookContents::_add(Control& to, float height) { return to.make<Line>(height); }

void BookContents::build(const SpellBookRules::Owned& owned, const SpellBookRules::Folded& folded, float width) {
    constexpr float TAKEN = 112, LEAST_NAME = 60;  // by all else on a line
    while (!_rows.children().empty()) _rows.children().back()->free_now();
    // Both maps hold pointers into the rows just freed.
    _chapters.clear();
    _spells.clear();
    // At 260 wide the names get 148; below 172 they keep 60.
    const float room = std::max(width - TAKEN, LEAST_NAME);
    const TextStyle number = label_settings(tiny_font(), 8, INK_SOFT);
    const auto write_number = [number](Pen& pen, int value) {
        const std::string text = std::to_string(value);
        // Numbers end at one edge, and what is returned is the left edge of their column, whatever
        // their digits: 200 wide gives 190 and 172.
        const float end = pen.size().x - BAR_W - NUMBER_GAP;
        write(pen, end - number.width(text), text, number);
        return end - PAGE_NO_W;
    };

    int page = 0;
    for (const SpellBookRules::Chapter& chapter : SpellBookRules::chapters(owned)) {
        Chapter& kept = _chapters[chapter.id];
        kept.heading = &_add(_rows, ROW_H);
        // Name and count are copied in, as painting comes after this loop has moved on.
        kept.heading->draws = [=, colour = SpellSigns::key_colour(chapter.id), name = chapter.name,
                               count = static_cast<int>(chapter.spells.size())](Pen& pen, const Line& line) {
            pen.rect({{0, 0}, {3, pen.size().y}}, colour);
            const TextStyle arrow = label_settings(pixel_font(), 12, INK_SOFT);
            const std::string_view sign = line.is_folded ? ">" : "v";
            write(pen, 3 + LINE_GAP + 6 - arrow.width(sign) / 2, std::string(sign), arrow);
            write(pen, 3 + 2 * LINE_GAP + 12, name, label_settings(pixel_font(), 14, INK));
            write_number(pen, count);
        };
        kept.heading->pressed.connect([this, id = chapter.id] { chapter_pressed(id); });
        kept.spells = &_rows.make<Column>(1);
        for (const std::string& spell : chapter.spells) {
            const std::string name =
                FittedNames::name_lines(std::string(Spells::name_of(spell)), room - 2, name_letters(true), 3);
            const auto breaks = static_cast<float>(std::count(name.begin(), name.end(), '\n'));
            Line& line = _add(*kept.spells, ROW_H + breaks * std::ceil(name_letters(false).line_height()));
            _spells[spell] = &line;
            // Numbered while building and on across chapters: after a chapter of 4 spells the next
            // begins at 5, folded or not.
            line.draws = [=, sign = SpellSigns::small_sign_of(spell), number = ++page](Pen& pen, const Line& own) {
                const float middle = pen.size().y / 2;
                pen.picture(sign, {{ROW_INDENT, middle - SIGN_ROW / 2}, glm::vec2(SIGN_ROW)});
                const float from = ROW_INDENT + SIGN_ROW + LINE_GAP + 2;
                const TextStyle letters = name_letters(own.is_chosen());
                write(pen, from, name, letters);
                float at = from + LINE_GAP;
                for (const std::string& part : Text::split(name, "\n"))
                    at = std::max(at, from + letters.width(part) + LINE_GAP);
                if (own.on_bar) paint_dot(pen, {at + DOT / 2, middle});
                at += own.on_bar ? DOT + LINE_GAP : 0;
                const float end = write_number(pen, number);
                constexpr float DOTS = 5;
                // The dots stop short of the number column: with 172 from write_number, the last
                // one starts before 168.
                for (; at < end - LINE_GAP; at += DOTS)
                    pen.rect({{at, middle + 3}, {1.5f, 1.5f}}, LINE.mixed({0, 0, 0, 1}, 0.15f));
            };
            line.pressed.connect([this, spell] { spell_pressed(spell); });
        }
        fold(chapter.id, folded.contains(chapter.id));
    }

    // The old line went with the rows. Without a circle this stays null, and mark_circle does
    // nothing.
    _circle = nullptr;
    if (Spells::circle().empty()) return;
    _circle = &_add(_rows, ROW_H);
    _circle->draws = [](Pen& pen, const Line&) {
        constexpr float ICON = 14;
        float x = 3 + LINE_GAP;
        for (const std::string& nature : Spells::circle()) {
            if (const auto icon = SpellSigns::nature_mark(nature))
                pen.picture(icon, {{x, (pen.size().y - ICON) / 2}, glm::vec2(ICON)});
            x += ICON + LINE_GAP;
        }
        write(pen, x, "The Circle", name_letters(false));
    };
    _circle->pressed.connect([this] { circle_pressed(); });
}

void BookContents::fold(const std::string& chapter, bool folded) {
    const auto known = _chapters.find(chapter);
    if (known == _chapters.end()) return;
    // The lines are only hidden, so they keep what mark and show_bar set while the chapter is
    // folded.
    known->second.spells->set_visible(!folded);
    known->second.heading->is_folded = folded;
    known->second.heading->redraw();
}

void BookContents::mark(const std::string& spell) {
    // Goes over the line marked before and then the new one. A spell that has no line just clears
    // the old mark.
    for (const std::string& one : {std::exchange(_marked, spell), spell})
        if (const auto line = _spells.find(one); line != _spells.end()) line->second->choose(one == spell);
}

void BookContents::mark_circle(bool on) {
    if (_circle) _circle->choose(on);
}

void BookContents::show_bar(const SpellBarRules::Bar& bar) {
    for (const auto& [spell, line] : _spells) {
        const bool on = SpellBarRules::slot_of(bar, spell) >= 0;
        if (std::exchange(line->on_bar, on) != on) line->redraw();
    }
}

void BookContents::reveal(const std::string& spell) {
    // A folded chapter stays folded, so it has to be unfolded first for its line to be seen.
    if (const auto line = _spells.find(spell); line != _spells.end()) list.bring_into_view(*line->second);
}
