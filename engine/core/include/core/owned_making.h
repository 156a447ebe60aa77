// How an owner's features are made. Those with hooks hear of things in the order in which they were.
#pragma once

#include <type_traits>

#include "core/owned.h"

template <class Owner, class T>
OwnedBy<Owner, T>::OwnedBy(Owner& owner) : _feature(new T(owner)) {
    using Hooks = typename decltype(owner.features)::value_type;
    if constexpr (std::is_convertible_v<T*, Hooks>) owner.features.push_back(_feature);
}

template <class Owner, class T>
OwnedBy<Owner, T>::~OwnedBy() {
    delete _feature;
}

// Those that nobody calls by name: in a list of the owner's source, so that a new one changes no header.
template <class Owner, class... T>
class OwnedUnnamed : OwnedBy<Owner, T>... {
public:
    explicit OwnedUnnamed(Owner& owner) : OwnedBy<Owner, T>(owner)... {}
};
