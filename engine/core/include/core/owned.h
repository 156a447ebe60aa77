// A feature under its name in the list of whoever owns it: `const Owned<class Steps> steps{*this};` is all that enters
// it. Headers only name it, so a change in one feature rebuilds one.
#pragma once

// An owner calls it `Owned`, and has its features with hooks in `features`.
template <class Owner, class T>
class OwnedBy {
public:
    // Both stand in `core/owned_making.h`, for the owner's own source.
    explicit OwnedBy(Owner& owner);
    ~OwnedBy();
    OwnedBy(const OwnedBy&) = delete;
    OwnedBy& operator=(const OwnedBy&) = delete;

    T* operator->() const { return _feature; }
    T& operator*() const { return *_feature; }

private:
    T* const _feature;  // a smart pointer for each feature would take long to compile
};
