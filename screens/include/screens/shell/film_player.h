// Shows one story film over everything else, and tells how that ended. It comes from this device; in a browser the page
// plays it, with what it is best at.
#pragma once

#include <optional>
#include <string>

#include "client/site/film_store.h"
#include "ui/button.h"
#include "ui/label.h"
#include "ui/screen.h"
#include "ui/video.h"

class FilmPlayer final : public Layer {
public:
    static constexpr int LAYER = 120;
    static constexpr double CLOSE_SHOWN_SEC = 4;
    static constexpr float SKIP_FONT_PX = 14, SKIP_TAP_H = 48;

    // One that can be closed is watched again, and a tap offers the way out.
    FilmPlayer(const FilmStore& store, std::string film, bool closable);

    const std::string slug;

    void set_line(const std::string& words);  // at its foot, while it is on its way
    void play();                              // unless it has ended already
    void give_up(const std::string& reason);
    double position_sec() const { return _video.position(); }

    // One of them, once, and then it goes.
    Signal<> finished;  // skipped, too
    Signal<const std::string&> failed;
    Signal<> closed;

protected:
    void on_enter() override;
    void on_build() override;
    void on_leave() override;

private:
    void _fit();
    void _hear(ScreenEvent& event);
    void _play_on_page();
    void _hear_page(const Value::Array& told);
    bool _ends();  // false when it has already
    void _finish();
    void _close();
    void _let_go();  // of all that it took

    const FilmStore& _store;
    const bool _closable, _skippable;
    Control& _ground;
    Video& _video;
    Label& _line;
    Button& _close_button;
    Button& _skip;
    std::shared_ptr<Timer> _hides_close;
    std::optional<bool> _drew_world;  // before it came
    bool _is_on_page = false;
    bool _has_ended = false;
};
