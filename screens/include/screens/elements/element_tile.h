// The small button that shows an element, and how many of it the player holds.
#pragma once

#include "screens/elements/rarity_look.h"

class ElementTile : public Button {
public:
    static constexpr glm::vec2 BASE_SIZE{62, 58};

    enum class Look : unsigned char {
        HELD,
        UNHELD,  // once held, or known: grey
        HIDDEN   // neither its picture nor its name shows
    };
    explicit ElementTile(const Element& element, Look look = Look::HELD, int count = 0);

    const int kw;
    int count() const { return _count; }
    void set_count(int count);  // none is not shown
    void set_spent(bool on);    // all of it is faded, its name the least
    void shake();               // what stands in it: its place is that of whoever holds it

private:
    Column& _parts;
    Panel* _art = nullptr;
    Label* _name = nullptr;
    Label* _badge = nullptr;
    int _count = 0;
    bool _is_spent = false;
};
