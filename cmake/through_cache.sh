#!/bin/sh
# through_cache.sh CCACHE COMPILER ARGUMENT...: each clone and each build folder gets what another one has compiled.

project=$(dirname "$(dirname "$0")")
export CCACHE_BASEDIR="$project" CCACHE_NOHASHDIR=1 # paths count from the project
export CCACHE_ABSSTDERR=1                           # but messages have whole ones
export CCACHE_DEPEND=1                              # one run reads the headers: no edit comes between key and object
export CCACHE_SLOPPINESS=pch_defines,time_macros    # without it, no precompiled header is kept

# A checksum beside a precompiled header spares ccache its 150 MB for each file that uses it.
export CCACHE_PCH_EXTSUM=1
header=
for output; do
    case $output in *.gch) header=$output ;; esac
done
[ -z "$header" ] && exec "$@"
rm -f "$header.sum"
"$@" && b2sum "$header" >"$header.sum"
