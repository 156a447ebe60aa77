// The next step of the main quest, at the top middle: a tap tells more of it.
#pragma once

#include <string>

#include "core/value.h"
#include "ui/button.h"
#include "ui/label.h"

class QuestLine final : public Button {
public:
    static constexpr float TOP = 2;

    QuestLine();

    void set_main_quest(const Value& record, bool pops = true);  // null: the player has none now
    const std::string& main_quest_id() const { return _id; }
    // While a card of the main quest is on its way, the old words stay.
    void hold_words(bool on);
    void set_covered(bool on);          // something else stands there
    void set_neighbour(Control& left);  // of the same row

    glm::vec2 centre() const;  // where its cards fly to, on the screen
    bool is_covered_now() const { return _covered; }

    static std::string words_of(const Value& record);

protected:
    void on_enter() override;

private:
    void _show_words(bool pops);
    void _fit();

    Panel& _pill;
    Label& _words;
    const Control* _left = nullptr;
    std::string _id, _next;
    bool _held = false, _covered = false;
};
