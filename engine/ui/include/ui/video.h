// A film from a file: Ogg Theora, without sound. It keeps its proportions within the box. A browser plays films on its
// page, with what it is best at; there this one never opens.
#pragma once

#include "ui/images.h"

class Video final : public Image {
public:
    Video();
    ~Video() override;

    bool open(const std::string& native_path);  // false when it is no film
    void play();                                // on from where it stands
    void pause();
    bool playing() const { return stepping(); }
    double position() const { return _position; }  // in seconds
    Signal<bool> ended;                            // whether it was all there

private:
    class Film;

    void on_step(double seconds) override;

    std::unique_ptr<Film> _film;
    double _position = 0;
};
