// What others draw over an area's ground: a child of its view that offers this.
#pragma once

#include "rules/world/cell.h"

class AreaView;

class AreaOverlay {
public:
    virtual void build() {}                                          // a stage of the arrival, after the ground's own
    virtual void reseat(const CellRect& changed) { (void)changed; }  // the ground has moved there
    virtual void regrow() {}                                         // as `GroundLook::sparse` wants it now

protected:
    ~AreaOverlay() = default;
};
