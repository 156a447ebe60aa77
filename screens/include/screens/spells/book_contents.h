// The left page of the spell book: all spells that the player knows, by chapter.
#pragma once

#include <map>
#include <string>

#include "client/spells/spell_book_rules.h"
#include "ui/scroller.h"

class BookContents final : public Column {
public:
    BookContents();

    void build(const SpellBookRules::Owned& owned, const SpellBookRules::Folded& folded, float width);
    void fold(const std::string& chapter, bool folded);
    void mark(const std::string& spell);  // whose page is open; "": none is
    void mark_circle(bool on);
    void show_bar(const SpellBarRules::Bar& bar);
    void reveal(const std::string& spell);

    Signal<const std::string&> spell_pressed, chapter_pressed;
    Signal<> circle_pressed;

    Scroller& list;

private:
    class Line;
    Line& _add(Control& to, float height);

    struct Chapter {
        Line* heading = nullptr;
        Column* spells = nullptr;
    };
    Column& _rows;
    std::map<std::string, Chapter, std::less<>> _chapters;
    std::map<std::string, Line*, std::less<>> _spells;
    Line* _circle = nullptr;
    std::string _marked;
};
