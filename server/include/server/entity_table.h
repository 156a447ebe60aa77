// What a feature keeps for bodies and things, by their ids: `EntityTable<Pace> _paces{_area};`
// The area empties it as they leave, and moves it along when one gets another id.
#pragma once

#include <utility>

#include "core/ordered_map.h"
#include "server/names.h"

class AreaServer;

// As the area knows it.
class KeptByEntity {
public:
    explicit KeptByEntity(AreaServer& area);
    KeptByEntity(const KeptByEntity&) = delete;
    KeptByEntity& operator=(const KeptByEntity&) = delete;

    virtual void forget(const EntityId& id) = 0;
    virtual void move_along(const EntityId& old_id, const EntityId& id) = 0;

protected:
    ~KeptByEntity() = default;
};

template <class T>
class EntityTable final : public OrderedMap<EntityId, T>, KeptByEntity {
public:
    explicit EntityTable(AreaServer& area) : KeptByEntity(area) {}

private:
    void forget(const EntityId& id) override { this->erase(id); }
    void move_along(const EntityId& old_id, const EntityId& id) override {
        T* kept = this->find(old_id);
        if (!kept) return;
        this->set(id, std::move(*kept));
        this->erase(old_id);
    }
};
