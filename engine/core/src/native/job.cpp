/*
 * Has threads unless JobsAtOnce::wanted() holds, asked at each call.
 */
#include "core/job.h"

#include "core/jobs_at_once.h"

bool has_threads() { return !JobsAtOnce::wanted(); }
