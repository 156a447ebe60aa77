// One thing that the player may say, with a picture of what it names where there is room for one.
#pragma once

#include "screens/talk/dialogue_line.h"
#include "ui/button.h"
#include "ui/label.h"

class ReplyButton final : public Button {
public:
    enum Form : unsigned char { CELL, ROW, THIN_ROW };  // a thin one has a single line

    ReplyButton(const DialogueReply& reply, Form form);

    void set_words(const std::string& words);
    void style(const Colour& border, float font_size);
    void fit(const glm::vec2& row);  // its words and its picture

private:
    std::string _text;
    const Form _form;
    Row& _parts;
    Control* _picture = nullptr;
    Label& _words;
};
