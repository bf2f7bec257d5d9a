#!/usr/bin/env bash
# Proves the client: ./test.sh [CTEST OPTION]...     (./test.sh -R Download runs what has that in its name)
#
# All tests run with the address and undefined-behaviour sanitizers, and those of layers with threads once more
# with the thread sanitizer.
set -u
cd "$(dirname "$(realpath "$0")")" || exit
. scripts/prepare.sh

install_packages
options=(-DCMAKE_BUILD_TYPE=Debug "-DCMAKE_CXX_FLAGS_DEBUG=-O1 -g1")
build build/test tests "${options[@]}" -DCLIENT_SANITIZE=full
build build/tsan tests "${options[@]}" -DCLIENT_SANITIZE=thread "-DCLIENT_TEST_LAYERS=core;resources;net;standin"

found=0
run_tests() {
    # What was asked for may lie in one of the two only.
    ctest --test-dir "$1" -N "${@:2}" 2>/dev/null | grep -q "Total Tests: 0" && return
    found=1
    ctest --test-dir "$1" --progress --parallel "$(nproc)" --output-on-failure --no-tests=error "${@:2}"
}
export UBSAN_OPTIONS=print_stacktrace=1
# Some tests kill a client, which leaves its temporary files behind.
TMPDIR=$(mktemp -d) || exit 1
export TMPDIR
trap 'rm -rf "$TMPDIR"' EXIT
status=0
run_tests build/tsan "$@" || status=1
run_tests build/test "$@" || status=1
[ $found = 1 ] || { echo "There is no such test." >&2; exit 1; }
exit $status
