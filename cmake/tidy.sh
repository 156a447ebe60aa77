#!/bin/sh
# Stands between ccache and the compiler, so that clang-tidy reads only what has changed since it last passed.
for source; do :; done
report=$(clang-tidy-19 --quiet "$source" -- "$@" 2>&1) || { echo "$report" >&2; exit 1; }
exec "$@"
