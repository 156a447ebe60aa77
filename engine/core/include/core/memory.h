// For programs that draw or serve others: what is freed stays theirs, since fresh pages cost more than the work that
// fills them.
#pragma once

void keep_freed_memory();
