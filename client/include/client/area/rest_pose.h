// How a row's rest is drawn: the body sits or lies on the thing that it names.
#pragma once

#include "core/value.h"

class Footing;
class PersonNode;

namespace RestPose {

void show(PersonNode& body, const Value& row, const Footing& footing);

}  // namespace RestPose
