/*
 * Makes malloc keep freed memory for reuse, where M_TRIM_THRESHOLD is defined.
 */
#include "core/memory.h"

#if __has_include(<malloc.h>)
#include <malloc.h>
#endif

void keep_freed_memory() {
#ifdef M_TRIM_THRESHOLD
    constexpr int MEGABYTE = 1 << 20;
    mallopt(M_MMAP_THRESHOLD, 32 * MEGABYTE);
    mallopt(M_TRIM_THRESHOLD, 256 * MEGABYTE);
#endif
}
