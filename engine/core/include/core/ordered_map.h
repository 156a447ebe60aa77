// A map that keeps the order in which its keys came: ties in the rules are settled by it.
#pragma once

#include <cstddef>
#include <memory>
#include <unordered_map>
#include <utility>
#include <vector>

// Replacing a value keeps its place, and erasing keeps the order of the rest. Walks survive changes made on
// the way: what is erased is no longer met, what is added is met at the end. Values never move in memory.
template <class Key, class T, class Hash = std::hash<Key>>
class OrderedMap {
    struct Node {
        std::pair<const Key, T> entry;
        bool alive = true;
    };

    template <class Map, class Entry>
    class Walk {
    public:
        Walk(Map* map, std::size_t at) : _map(map), _at(at) {
            ++_map->_walks;
            _skip();
        }
        Walk(const Walk& other) : _map(other._map), _at(other._at) { ++_map->_walks; }
        Walk& operator=(const Walk&) = delete;
        ~Walk() {
            if (--_map->_walks == 0) _map->_compact();
        }

        Entry& operator*() const { return _map->_nodes[_at]->entry; }
        Entry* operator->() const { return &_map->_nodes[_at]->entry; }
        Walk& operator++() {
            ++_at;
            _skip();
            return *this;
        }
        // The end is wherever the map ends by now.
        bool operator!=(const Walk&) const { return _at < _map->_nodes.size(); }
        bool operator==(const Walk& other) const { return !(*this != other); }

    private:
        void _skip() {
            while (_at < _map->_nodes.size() && !_map->_nodes[_at]->alive) ++_at;
        }
        Map* _map;
        std::size_t _at;
    };

    // So that the sanitizer sees whoever reads what is gone.
#if defined(__has_feature)
#if __has_feature(address_sanitizer)
#define QUILLHAVEN_ADDRESS_SANITIZER
#endif
#endif
#ifdef QUILLHAVEN_ADDRESS_SANITIZER
    static constexpr bool CLEANS_AT_ONCE = true;
#else
    static constexpr bool CLEANS_AT_ONCE = false;
#endif

public:
    using Entry = std::pair<const Key, T>;

    OrderedMap() = default;
    OrderedMap(std::initializer_list<std::pair<Key, T>> entries) {
        for (const auto& [key, value] : entries) set(key, value);
    }
    OrderedMap(const OrderedMap& other) { *this = other; }
    OrderedMap(OrderedMap&& other) noexcept { *this = std::move(other); }
    OrderedMap& operator=(const OrderedMap& other) {
        if (this == &other) return *this;
        clear();
        for (const auto& [key, value] : other) set(key, value);
        return *this;
    }
    OrderedMap& operator=(OrderedMap&& other) noexcept {
        if (this == &other) return *this;
        _nodes = std::move(other._nodes);
        _places = std::move(other._places);
        _dead = std::exchange(other._dead, 0);
        other._nodes.clear();
        other._places.clear();
        return *this;
    }

    std::size_t size() const { return _places.size(); }
    bool empty() const { return _places.empty(); }
    bool contains(const Key& key) const { return _places.contains(key); }

    T* find(const Key& key) {
        const auto place = _places.find(key);
        return place == _places.end() ? nullptr : &place->second->entry.second;
    }
    const T* find(const Key& key) const { return const_cast<OrderedMap*>(this)->find(key); }

    T& set(const Key& key, T value) {
        if (T* old = find(key)) return *old = std::move(value);
        return _append(key, std::move(value));
    }
    T& operator[](const Key& key) {
        if (T* old = find(key)) return *old;
        return _append(key, T{});
    }

    bool erase(const Key& key) {
        const auto place = _places.find(key);
        if (place == _places.end()) return false;
        place->second->alive = false;
        _places.erase(place);
        ++_dead;
        if (_walks == 0 && (CLEANS_AT_ONCE || (_dead > 16 && _dead * 2 > _nodes.size()))) _compact();
        return true;
    }
    void clear() {
        for (auto& node : _nodes) node->alive = false;
        _dead = _nodes.size();
        _places.clear();
        if (_walks == 0) _compact();
    }

    // While it is held, references to what is erased stay readable.
    [[nodiscard]] auto keep_erased() const { return Walk<const OrderedMap, const Entry>(this, 0); }

    auto begin() { return Walk<OrderedMap, Entry>(this, 0); }
    auto end() { return Walk<OrderedMap, Entry>(this, _nodes.size()); }
    auto begin() const { return Walk<const OrderedMap, const Entry>(this, 0); }
    auto end() const { return Walk<const OrderedMap, const Entry>(this, _nodes.size()); }

private:
    T& _append(const Key& key, T value) {
        _nodes.push_back(std::make_unique<Node>(Node{{key, std::move(value)}}));
        _places.emplace(key, _nodes.back().get());
        return _nodes.back()->entry.second;
    }
    void _compact() const {
        if (_dead == 0) return;
        std::erase_if(_nodes, [](const auto& node) { return !node->alive; });
        _dead = 0;
    }

    mutable std::vector<std::unique_ptr<Node>> _nodes;
    std::unordered_map<Key, Node*, Hash> _places;
    mutable std::size_t _dead = 0;
    mutable int _walks = 0;
};
