// What the title is made of, besides buttons and words.
#pragma once

#include "core/task.h"
#include "ui/button.h"

// The stroke of a brush below the game's name.
class WordmarkRule final : public Control {
public:
    static constexpr int SAMPLES = 24;

protected:
    void paint(Pen& pen) override;
};

// How much of a download has come.
class ProgressRule final : public Control {
public:
    void set_fraction(float fraction);

protected:
    void paint(Pen& pen) override;

private:
    float _fraction = 0;
};

// Passes the game's link on, and says so where that can't be seen.
class ShareButton final : public Button {
public:
    static constexpr const char* SHARE_LABEL = "Share";
    static constexpr const char* SHARE_COPIED_LABEL = "Link copied";
    static constexpr double SHARE_COPIED_SEC = 2.5;

    ShareButton();

private:
    Task<> _share();
    void _sink(float by);

    Control& _icon;
    std::shared_ptr<Timer> _said;
    TaskOwner _sharing;
};
