// For programs that draw: what is freed stays theirs, since fresh pages cost a frame more than the work that fills
// them.
#pragma once

void keep_freed_memory();
