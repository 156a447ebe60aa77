// What is asked of lists of any kind.
#pragma once

#include <algorithm>
#include <iterator>

template <class List, class T>
bool holds(const List& list, const T& item) {
    return std::find(std::begin(list), std::end(list), item) != std::end(list);
}

// False when it was there already.
template <class List, class T>
bool add_once(List& list, const T& item) {
    if (holds(list, item)) return false;
    list.push_back(item);
    return true;
}
