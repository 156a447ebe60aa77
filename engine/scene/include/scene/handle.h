// How one node remembers another: the handle is empty as soon as that node is gone, or about to go.
#pragma once

#include "core/lifetime.h"

template <class T>
class Handle {
public:
    Handle() = default;
    Handle(std::nullptr_t) {}
    Handle(T* node) {
        if (node && !node->going()) {
            _node = node;
            _watch = static_cast<const Lifetime&>(*node).watch();
        }
    }
    Handle(T& node) : Handle(&node) {}

    T* get() const { return _watch.ended() ? nullptr : _node; }
    T* operator->() const { return get(); }
    T& operator*() const { return *get(); }
    explicit operator bool() const { return get() != nullptr; }
    friend bool operator==(const Handle& a, const Handle& b) { return a.get() == b.get(); }
    friend bool operator==(const Handle& a, const T* b) { return a.get() == b; }

private:
    T* _node = nullptr;
    Lifetime::Watch _watch;
};
