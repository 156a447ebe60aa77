// A full panel that is one card: a head, which ends with the way out, and below it whatever the panel is for.
#pragma once

#include <string>

#include "screens/full_panel.h"
#include "ui/layouts.h"

class CardPanel : public FullPanel {
protected:
    struct Gaps {
        float parts, head;  // between the card's parts, and in its head
    };
    CardPanel(std::string name, const BoxStyle& card, const Gaps& gaps);

    Panel& _card;
    Column& _parts;
    Row& _head;
};
