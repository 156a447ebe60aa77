// Where the player left the spell book: it opens there again, in the next area and after the next start.
#pragma once

#include <optional>
#include <string>

#include "client/spells/spell_book_rules.h"

class SpellBookPlace {
public:
    struct Place {
        std::string open;  // the spell whose page it was
        SpellBookRules::Folded folded;
        int scroll = 0;  // of the contents
        friend bool operator==(const Place&, const Place&) = default;
    };

    const Place& place();  // read from this device when it is first asked for
    void remember(Place place);

    static std::string encode(const Place& place);
    static Place decode(std::string_view text);  // what can't be read is as in a book that was never open

private:
    std::optional<Place> _place;
    std::string _saved;
};
