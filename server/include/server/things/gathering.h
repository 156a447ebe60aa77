// Players gather the elements that they step on.
#pragma once

class AreaServer;
struct ComplexItem;

namespace Gathering {

// All of them at once: what the bag can't hold comes back with the director's answer.
void pick_up(AreaServer& area, const ComplexItem& body);

}  // namespace Gathering
