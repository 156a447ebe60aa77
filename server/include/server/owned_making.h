// How an owner's features are made. Those with hooks hear of things in the order in which they were.
#pragma once

#include <concepts>

#include "server/area_server.h"
#include "server/feature.h"
#include "server/owned.h"

template <class T>
Owned<T>::Owned(AreaServer& area) : _feature(new T(area)) {
    if constexpr (std::derived_from<T, Feature>) area.features.push_back(_feature);
}

template <class T>
Owned<T>::~Owned() {
    delete _feature;
}
