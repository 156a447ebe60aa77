// What the player has just gained. What is new is shown large, one after the other; all else flies into the HUD, once
// nothing stands over it any more.
#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/lifetime.h"
#include "scene/handle.h"
#include "screens/elements/got_reveal.h"
#include "screens/shell/news_gate.h"

class Hud;
class PlayerState;

class Reveals {
public:
    static constexpr double HAUL_GATHER_SEC = 0.12, QUIET_SEC = 5, CAST_SEC = 2;

    // Over the host, and with the HUD's life.
    Reveals(Control& host, Hud& hud, PlayerState& state, NewsGate& gate);
    ~Reveals();
    Reveals(const Reveals&) = delete;
    Reveals& operator=(const Reveals&) = delete;

    // The bag's count of an element, as the area tells it: all that comes within a moment is one haul.
    void gather(int kw, bool first, bool stood_still);

    // A new spell. Those that come while another way to send it waits to be shown are told with it.
    void learned(const std::string& spell);
    Signal<const std::string&> told;            // of a spell: the player has put its card away
    void kept(const std::string& spell);        // from the cauldron: the player has seen it already
    Signal<const std::string&> cast_requested;  // of the spell that is shown
    Signal<const std::string&, int, const glm::vec2&> ingredient_requested;  // of that spell, and where it was pressed

    // Something to be shown large. What it leaves behind comes when it is put away.
    struct Entry {
        std::function<std::unique_ptr<GotReveal>()> make{};
        std::function<void()> put_away{};
        std::vector<std::string> spells{};             // that are told with it, the plain one first
        std::function<Control&(Control& host)> ask{};  // in place of `make`: a question, whose answers dismiss it
        std::function<void()> open{};                  // or a panel, which the player closes
        std::function<bool()> is_due{};                // when its turn comes; else it is left out
    };
    void queue(Entry entry);
    void dismiss();       // as if the player had tapped it
    void drop_overdue();  // what is shown, if it isn't due any more
    void was_hurt();      // the player: a card would hide what bites
    void has_cast();      // and their own spell
    bool any() const { return _shown || !_queue.empty(); }
    Signal<bool> asking;  // a question stands, or has gone
    bool will_ask() const;

    static std::string and_list(const std::vector<std::string>& names);  // "Mushroom, Stone and Smooth Pebble"

private:
    struct Arrival {
        int kw;
        bool first, stood_still;
    };
    void _show_arrivals();
    void _reveal_element(int kw);
    void _fly(int kw);
    std::unique_ptr<GotReveal> _spell_reveal(const std::vector<std::string>& spells);
    void _show_next();
    void _make_way();
    void _keep_quiet(double seconds);
    Entry _take_away();
    void _fly_haul();

    Control& _host;
    Hud& _hud;
    PlayerState& _state;
    NewsGate& _gate;
    Hold _goes_first;  // until all of it has been seen
    Hold _fights;
    std::shared_ptr<Timer> _quiet;
    std::vector<Arrival> _arrivals;
    std::vector<int> _haul;  // waits until nothing is shown large
    std::deque<Entry> _queue;
    Handle<Control> _shown;
    Entry _what;  // is shown
    Lifetime _life;
};
