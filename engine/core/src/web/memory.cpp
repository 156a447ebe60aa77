#include "core/memory.h"

void keep_freed_memory() {}  // a page keeps all that it ever had
