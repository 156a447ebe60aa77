/*
 * Fixes at compile time whether this is a development build.
 */
#include "client/build_settings.h"

#ifdef QUILLHAVEN_DEV
constexpr bool BuildSettings::DEBUG = true;
#else
constexpr bool BuildSettings::DEBUG = false;
#endif
