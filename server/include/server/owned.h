// A feature under its name in an owner's list: `const Owned<class Steps> steps{area};` is all that enters it.
// Headers only name it, so a change in one feature rebuilds one.
#pragma once

class AreaServer;

template <class T>
class Owned {
public:
    // Both stand in `server/owned_making.h`, for the owner's own source.
    explicit Owned(AreaServer& area);
    ~Owned();
    Owned(const Owned&) = delete;
    Owned& operator=(const Owned&) = delete;

    T* operator->() const { return _feature; }
    T& operator*() const { return *_feature; }

private:
    T* const _feature;  // a smart pointer for each feature would take long to compile
};
