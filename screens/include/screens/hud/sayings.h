// What is said only once, such as a death or the realm's notices: one after the other, low on the screen. Whatever
// covers it or takes its place, it comes again until it could be read for its whole time.
#pragma once

#include <deque>
#include <string>

#include "scene/node.h"
#include "screens/hud/toast.h"

class Hud;

class Sayings final : public Node {
public:
    explicit Sayings(Hud& hud);

    void say(const std::string& words, double seconds = Toast::SECONDS, const std::string& detail = {});

protected:
    void on_step(double seconds) override;

private:
    struct Saying {
        std::string words, detail;
        double left_sec;
    };
    bool _can_be_read() const;

    Hud& _hud;
    std::deque<Saying> _waiting;  // the first may stand there
};
