// What the cards share that open and close a fight: the dark behind them, slabs with the fighters, and streaks of
// light.
#pragma once

#include <string>
#include <vector>

#include "client/rounds/arena_cards.h"
#include "core/signal.h"
#include "ui/images.h"
#include "ui/label.h"

// A fighter on a slanted slab. An outline stands there until the picture comes, or for good.
class FighterSlab final : public Control {
public:
    // `foot`: room below the slab itself.
    FighterSlab(const Fighter& fighter, bool left, float foot);

    void ask_picture(float box);  // as large as it is shown
    Signal<> reported;            // once, with a picture or without
    bool has_picture() const { return _picture.visible(); }
    float eyes() const { return _eyes; }  // how far down the picture; −1: none are known

    void place_picture(float side, float top = 0);  // a square in the slab's middle, so far down
    Colour ground() const;                          // behind it

    const std::string name;

private:
    void _take(const std::shared_ptr<Texture>& texture, float eyes);

    const EntityLook _look;
    const bool _is_known, _left;
    Image& _picture;
    Control& _outline;
    float _eyes = 0.3f;
};

// It covers the screen and takes every press, waits a moment for its pictures, and frees itself when its time is over.
class FightCard : public Control {
public:
    Signal<> finished;  // not when it was taken away before

    void lift();                     // it has finished now, and what is seen of it fades
    void freeze_at(double seconds);  // as it stands so long after it has begun

protected:
    FightCard(const char* name, std::int64_t ms);

    FighterSlab& _add_slab(const Fighter& fighter, bool left, float foot);
    Label& _add_words(std::string text);
    virtual void _lay_out(const glm::vec2& view) = 0;
    virtual void _pose(double seconds) = 0;  // since it has begun

    void on_enter() override;
    void on_resize() override;
    void on_step(double seconds) override;

    static void _land(Label& words, double seconds, double seconds_long, float from_scale);  // out of the air

    struct Band {
        float top = 0, height = 0;
    };
    Band _band;             // of the streaks
    float _picture_px = 0;  // the side of a picture
    double _now = 0;        // as posed

private:
    void _paint_streaks(Pen& pen) const;

    double _lasts_sec;
    Control &_dim, &_streaks;
    std::vector<FighterSlab*> _slabs;
    std::size_t _reported = 0;
    double _age = 0, _since = 0;
    bool _has_begun = false, _is_lifted = false, _is_frozen = false;
};

namespace FightMotion {
float ease_out_back(float share);  // overshoots a little, and settles
float ease_out(float share);
inline constexpr float SLIDE_SEC = 0.42f;
}  // namespace FightMotion
