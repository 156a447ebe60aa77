#include "core/job.h"

bool has_threads() { return true; }
