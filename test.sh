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

run_tests() {
    ctest --test-dir "$1" --parallel "$(nproc)" --output-on-failure --no-tests=error "${@:2}"
}
export UBSAN_OPTIONS=print_stacktrace=1
status=0
run_tests build/tsan --progress "$@" || status=1
run_tests build/test --progress "$@" || status=1
exit $status
