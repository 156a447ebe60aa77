// The player's own colours on the creature whose shape it wears, so that two in one shape can be told apart.
#pragma once

#include "core/colour.h"
#include "rules/things/complex_item.h"
#include "scene/node_3d.h"
#include "scene/shader_values.h"

struct FormColours {
    Colour shirt, pants;

    static FormColours of(const Appearance& appearance, std::string_view seed);
    friend bool operator==(const FormColours&, const FormColours&) = default;

    // The kind's row says what takes which; without a word there, the creature keeps its own, as its load does.
    void dye(Node3D& creature, std::string_view kind, const Node* load = nullptr) const;

    struct Fire {
        Colour core, body, tip;
        void light(ShaderValues& shell) const;  // of a body with bones that burns for good
    };
    Fire fire() const;  // in the shirt's hue, and always bright
};
