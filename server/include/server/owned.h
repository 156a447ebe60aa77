// A feature under its name in an owner's list: `const Owned<class Steps> steps{area};` is all that enters it.
// Headers only name it, so a change in one feature rebuilds one.
#pragma once

#include <memory>

class AreaServer;

template <class T>
class Owned {
public:
    // Both stand in `server/owned_making.h`, for the owner's own source.
    explicit Owned(AreaServer& area);
    ~Owned();
    Owned(const Owned&) = delete;
    Owned& operator=(const Owned&) = delete;

    T* operator->() const { return _feature.get(); }
    T& operator*() const { return *_feature; }

private:
    const std::unique_ptr<T> _feature;
};
