// On a page, a text field of the browser lies unseen over the one that is edited: phones show their keyboard for it,
// and it writes what single keys can't.
#pragma once

#include <string>

#include "ui/screen.h"

class PageFields {
public:
    explicit PageFields(Screen& screen);
    ~PageFields();
    void follow();  // once a frame

private:
    float _ratio() const;  // of the page's own pixels to those of the screen
    void _answer(const glm::vec2& at);

    Screen& _screen;
    std::string _told = "null";
    Lifetime _life;
};
