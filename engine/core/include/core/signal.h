// Signals: told at once, in the order of connection.
#pragma once

#include <algorithm>
#include <cstddef>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "core/lifetime.h"

// Holds on to nothing: dropping it leaves the handler connected.
class Connection {
public:
    Connection() = default;
    explicit Connection(std::weak_ptr<bool> open) : _open(std::move(open)) {}

    bool connected() const {
        const auto open = _open.lock();
        return open && *open;
    }
    void disconnect() {
        if (const auto open = _open.lock()) *open = false;
    }

private:
    std::weak_ptr<bool> _open;
};

// A handler may remove the sender, the listener or itself, and may connect others: those hear the next one.
template <class... Args>
class Signal {
public:
    using Handler = std::function<void(Args...)>;

    Signal() = default;
    Signal(const Signal&) = delete;
    Signal& operator=(const Signal&) = delete;
    ~Signal() { _state->gone = true; }

    Connection connect(Handler handler) { return _connect(Lifetime::Watch(), std::move(handler), false); }
    Connection connect(const Lifetime& listener, Handler handler) {
        return _connect(listener.watch(), std::move(handler), false);
    }
    Connection once(Handler handler) { return _connect(Lifetime::Watch(), std::move(handler), true); }
    Connection once(const Lifetime& listener, Handler handler) {
        return _connect(listener.watch(), std::move(handler), true);
    }

    void operator()(Args... args) const {
        const std::shared_ptr<State> state = _state;
        const std::size_t count = state->slots.size();
        bool any_closed = false;
        ++state->telling;
        for (std::size_t i = 0; i < count && !state->gone; ++i) {
            const std::shared_ptr<Slot> slot = state->slots[i];
            if (slot->heard()) {
                if (slot->once) slot->open = false;
                slot->handler(args...);
            }
            any_closed |= !slot->heard();
        }
        --state->telling;
        if (any_closed) state->take_closed();
    }

private:
    struct Slot {
        Lifetime::Watch listener;
        Handler handler;
        bool once;
        bool open = true;
        bool heard() const { return open && !listener.ended(); }
    };
    using Slots = std::vector<std::shared_ptr<Slot>>;

    struct State {
        Slots slots;
        std::size_t crowded = 16;  // when there are so many, the closed ones go, should the signal never be given
        int telling = 0;
        bool gone = false;

        // For the caller to drop when it is done here: the end of a handler's captures may come back to this signal.
        Slots take_closed() {
            if (telling) return {};
            Slots heard, closed;
            for (auto& slot : slots) (slot->heard() ? heard : closed).push_back(std::move(slot));
            slots = std::move(heard);
            crowded = std::max<std::size_t>(16, slots.size() * 2);
            return closed;
        }
    };

    Connection _connect(Lifetime::Watch listener, Handler handler, bool once) {
        const auto slot = std::make_shared<Slot>(Slot{std::move(listener), std::move(handler), once});
        const Slots closed = _state->slots.size() < _state->crowded ? Slots() : _state->take_closed();
        _state->slots.push_back(slot);
        return Connection(std::shared_ptr<bool>(slot, &slot->open));
    }

    std::shared_ptr<State> _state = std::make_shared<State>();
};
