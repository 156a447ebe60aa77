// Cards that rise when a quest is given or finished: one after the other, each into the quest line or into the menu.
#pragma once

#include <deque>
#include <string>
#include <vector>

#include "ui/layouts.h"

class QuestLine;

class QuestCards final : public Control {
public:
    explicit QuestCards(QuestLine& line);

    void show_new_quest(const std::string& title, bool main_card = false);
    void show_quest_complete(const std::string& title, std::vector<std::string> steps, bool main_card = false);
    void go_on();  // when they can be seen again
    Signal<> all_landed;

    std::size_t waiting() const { return _queue.size(); }
    bool is_flying() const { return _busy; }

    static void paint_tick_box(Pen& pen, const Rect& room, float progress);

private:
    struct Card {
        std::string title;
        std::vector<std::string> steps;  // of one that is done
        bool done = false, main = false;
    };
    void _queue_up(Card card);
    void _play(const Card& card);
    Control* _build(const Card& card);  // the box that is ticked before the player's eyes
    void _land();
    bool _main_is_pending() const;

    QuestLine& _line;
    std::deque<Card> _queue;
    Panel* _card = nullptr;
    float _tick = 0;
    bool _busy = false, _main_flies = false;
};
