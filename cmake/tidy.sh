#!/bin/sh
# Stands between ccache and the compiler, so that clang-tidy reads only what has changed since it last passed.
for source; do :; done  # it can be a piece that includes several others
report=$(clang-tidy-19 --quiet --header-filter=. --checks=-bugprone-suspicious-include "$source" -- "$@" 2>&1) || { echo "$report" >&2; exit 1; }
exec "$@"
