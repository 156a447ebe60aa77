// The edges of duels' rings: who may step over them, and who is put outside.
#pragma once

class AreaServer;
struct Cell;
struct ComplexItem;

namespace ArenaEdges {

bool bars(const AreaServer& area, const ComplexItem& body, const Cell& from, const Cell& to);
// Who stands in a ring without fighting there is put beside it, if anything is free.
void keep_out(AreaServer& area, ComplexItem& body);
// Chairs, landings and moving ground take bodies over an edge, too: those are put back.
void hold(AreaServer& area);

}  // namespace ArenaEdges
