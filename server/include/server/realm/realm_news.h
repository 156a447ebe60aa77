// What the realm says to everybody in the area: whose home this is, and how the sky stands.
#pragma once

#include "core/value.h"
#include "server/feature.h"

class AreaServer;

class RealmNews final : public Feature {
public:
    explicit RealmNews(AreaServer& area);

    void hydrate(const Value& saved);
    const Value& sky() const { return _sky; }

    void add_to_welcome(const ComplexItem& body, RowWriter& welcome) const override;

private:
    AreaServer& _area;
    Value _home_owner = Value::object();
    Value _sky = Value::object();
};
