// Signals: told at once, in the order of connection.
#pragma once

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
        ++state->telling;
        for (std::size_t i = 0; i < count && !state->gone; ++i) {
            const std::shared_ptr<Slot> slot = state->slots[i];
            if (!slot->heard()) continue;
            if (slot->once) *slot->open = false;
            slot->handler(args...);
        }
        if (--state->telling == 0) std::erase_if(state->slots, [](const auto& slot) { return !slot->heard(); });
    }

private:
    struct Slot {
        std::shared_ptr<bool> open = std::make_shared<bool>(true);
        Lifetime::Watch listener;
        Handler handler;
        bool once;
        bool heard() const { return *open && !listener.ended(); }
    };
    struct State {
        std::vector<std::shared_ptr<Slot>> slots;
        int telling = 0;
        bool gone = false;
    };

    Connection _connect(Lifetime::Watch listener, Handler handler, bool once) {
        auto slot = std::make_shared<Slot>();
        slot->listener = std::move(listener);
        slot->handler = std::move(handler);
        slot->once = once;
        _state->slots.push_back(slot);
        return Connection(slot->open);
    }

    std::shared_ptr<State> _state = std::make_shared<State>();
};
