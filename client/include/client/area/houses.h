// The houses that stand in the area, and whose home it is.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "client/client_feature.h"
#include "client/homes/houses_view.h"
#include "client/homes/room.h"
#include "core/lifetime.h"
#include "rules/homes/house_rules.h"

class AreaView;
class ClientMain;

class Houses final : public ClientFeature {
public:
    explicit Houses(ClientMain& client);

    HouseRules::Houses all;                           // by their north-west corner
    HousesView* view() const { return _view.get(); }  // none where no house can stand

    void stand_in(AreaView& view);  // the new area's
    void area_forgotten() override;

private:
    void _arrive(const Value& rows);
    void _take_rows(const Value& rows);
    void _close_sites(const HouseRules::Changes& changes);
    HousesView& _build_view(AreaView& area);
    void _show_hour() const;
    std::optional<WornColours> _room_colours() const;

    ClientMain& _client;
    OrderedMap<Cell, std::vector<Cell>> _closed;  // by house
    std::shared_ptr<const AreaGrid> _closed_on;
    Handle<HousesView> _view;
    Handle<Room> _room;
    Lifetime _life;
};
