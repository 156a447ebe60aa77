// What is bound to a lifetime ends with it: handlers of signals, deferred calls, tasks.
#pragma once

#include <memory>

// A member of whoever listens or waits. Copies and moves of the owner begin a life of their own.
class Lifetime {
public:
    class Watch {
    public:
        Watch() : _bound(false) {}
        bool ended() const { return _bound && _token.expired(); }

    private:
        friend class Lifetime;
        explicit Watch(std::weak_ptr<const char> token) : _token(std::move(token)), _bound(true) {}
        std::weak_ptr<const char> _token;
        bool _bound;  // a watch of nothing never ends
    };

    Lifetime() = default;
    Lifetime(const Lifetime&) {}
    Lifetime& operator=(const Lifetime&) { return *this; }

    Watch watch() const { return Watch(_token); }
    void end() { _token = std::make_shared<const char>(); }  // all that is bound so far ends now

private:
    std::shared_ptr<const char> _token = std::make_shared<const char>();
};
