// What players have made to stay gives way to what the area's makers want: nobody else could clear it away. On lands
// their owners can.
#pragma once

class AreaServer;

namespace GivingWay {

// To what has been placed there since, and off ground that lies nowhere else, once nobody may make such things on it
// any more.
void to_makers(AreaServer& area);
// Whatever parts the ground, which can have had more ways, or shuts in what people walk up to.
void to_ways(AreaServer& area);

}  // namespace GivingWay
