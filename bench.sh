#!/usr/bin/env bash
# Measures the client: ./bench.sh [LAYER]...     (./bench.sh core net)
#
# Each line compares the client with something known on the same machine: name, ratio, goal. The exit status is 1
# when a goal was missed.
set -u
cd "$(dirname "$(realpath "$0")")" || exit
. scripts/prepare.sh

install_packages
build build/bench all -DCMAKE_BUILD_TYPE=Release -DCLIENT_TESTS=OFF -DCLIENT_BENCH=ON
status=0
for program in build/bench/bench_*; do
    [ -x "$program" ] || continue
    layer=${program##*/bench_}
    [ $# -eq 0 ] || [[ " $* " == *" ${layer} "* ]] || continue
    echo "== $layer"
    "$program" || status=1
done
exit $status
