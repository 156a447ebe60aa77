#include "client/models/door_colour.h"

Colour DoorColour::of_wire(std::string_view text) {
    return text.starts_with('#') ? Colour::from_hex(text).value_or(ROSE) : ROSE;
}
