#!/usr/bin/env bash
# Plays the game: ./run.sh [my.lua]     Where nobody is at the keys, the game plays itself for a night.
# Or writes down all that scripts can use: ./run.sh --reference
#
# Builds the client and the servers it plays against, starts them all on this machine and ends them all. With a
# script, that script is the game's "Main.lua". Standard output holds what the scripts print and nothing else.
#
# RUN_SECONDS      how long to play (0: until the game quits; on a terminal that is usual, elsewhere 60)
# CLIENT_PLATFORM  a file of device facts of your own; it must then name servers too, where it wants any
set -u
fail() {
    echo "$1" >&2
    exit 2
}
script=
case ${1:-} in
--reference | "") ;;
-*) fail "usage: ./run.sh [my.lua | --reference]" ;;
*)
    [ ! -d "$1" ] || fail "$1 is a folder; name the script in it"
    [ -r "$1" ] || fail "cannot read $1"
    script=$(realpath -- "$1")
    ;;
esac
is_played=  # by somebody at the keys
if [ -t 0 ] && [ -t 2 ]; then is_played=1; fi
seconds=${RUN_SECONDS:-$([ $is_played ] && echo 0 || echo 60)}
[[ $seconds =~ ^[0-9]+(\.[0-9]+)?$ ]] || fail "RUN_SECONDS is no number: $seconds"
cd "$(dirname "$(realpath "$0")")" || exit
. scripts/prepare.sh

install_packages
build build/play all -DCMAKE_BUILD_TYPE=RelWithDebInfo "-DCMAKE_CXX_FLAGS_RELWITHDEBINFO=-O2 -g1 -DNDEBUG" -DCLIENT_TESTS=OFF
[ "${1:-}" != --reference ] || exec build/play/client --reference
if [ -z "$script$is_played" ]; then
    # In a temporary data folder, so that the player's saved game isn't touched.
    script=$PWD/content/keepers_night.lua
    seconds=${RUN_SECONDS:-180}  # it takes half a minute, where the machine has nothing else to do
    PASSING_DATA=$(mktemp -d) || exit
    export PASSING_DATA XDG_DATA_HOME=$PASSING_DATA
fi
exec build/play/client --in-data-folder scripts/session.sh "$seconds" ${script:+"$script"}
