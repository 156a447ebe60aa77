// Creatures that range over several areas. The realm knows in which one each of them is.
#pragma once

#include <string>

#include "core/value.h"

class LocalRealm;

class Herd {
public:
    explicit Herd(LocalRealm& realm);

    void gather();                                    // those that the world's makers have placed
    Value in_area(const std::string& area_id) const;  // as an area starts with them
    void tell_again(const std::string& area_id);      // it may have missed who came

private:
    void _cross(const std::string& from, const Value& payload);

    LocalRealm& _realm;
};
