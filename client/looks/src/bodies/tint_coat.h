// The colour that a spell laid over a body: a second coat over its meshes, in one of four patterns.
#pragma once

#include "client/bodies/entity_node.h"
#include "scene/visual.h"

class TintCoat {
public:
    // Whether that is a change. The patterns grow with the body, of which `size` tells in persons.
    bool wear(const std::optional<TintLook>& look, float size);
    const std::optional<TintLook>& look() const { return _look; }
    void cover(Visual& mesh) const { mesh.set_overlay(_paint); }

    static void tell(ShaderValues& values, const TintLook& look);  // for a body that paints it on itself

private:
    std::optional<TintLook> _look;
    std::shared_ptr<ShaderMaterial> _paint;  // none while none is worn
};
