// Tells in the log what is on the screen and where, so that tests can play the game from outside. Only builds for
// development have it, and only with the file that sends them to a realm of the test's own.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "client/area/landmarks.h"
#include "core/log.h"
#include "scene/node.h"

class AccountSession;
class TextEntrySheet;

// A control is found by the mark "census" that its maker leaves on it; others by what they say. The texts of a field
// with the mark "census_secret" are kept back.
class E2eProbe final : public Node {
public:
    static constexpr double CENSUS_INTERVAL_S = 0.5;
    static constexpr std::size_t MAX_WIDGETS = 200;
    static constexpr std::size_t LONGEST_LINE = 900;  // in letters

    static bool enabled();
    template <class... Args>
    static void mark(std::string_view pattern, const Args&... args) {
        Log::line("[tev-e2e] %s", Text::format(pattern, args...));
    }

    explicit E2eProbe(AccountSession* session);
    std::function<std::vector<Landmark>()> landmarks;  // of the area, while there is one

    Value census() const;

protected:
    void on_enter() override;

private:
    void _look();
    void _tell();
    void _listen_to_sheet();
    TextEntrySheet* _sheet() const;

    AccountSession* _session;
    double _looked_at = 0;
    std::string _last;
    int _number = 0;
    bool _hears_sheet = false;
};
