#!/usr/bin/env bash
# Plays the game: ./run.sh [my.lua]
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
if [ -t 0 ] && [ -t 2 ]; then seconds=${RUN_SECONDS:-0}; else seconds=${RUN_SECONDS:-60}; fi
[[ $seconds =~ ^[0-9]+(\.[0-9]+)?$ ]] || fail "RUN_SECONDS is no number: $seconds"
data=${XDG_DATA_HOME:-${HOME:+$HOME/.local/share}}
if [ "${1:-}" != --reference ]; then
    [ -n "$data" ] || fail "There is no home folder to keep the game's data in. Set HOME or XDG_DATA_HOME."
    data=$data/game-client
    { mkdir -p "$data" && [ -w "$data" ]; } 2>/dev/null ||
        fail "The game can't write to $data, where it keeps its data. Set XDG_DATA_HOME to a folder that is yours."
fi
cd "$(dirname "$(realpath "$0")")" || exit
. scripts/prepare.sh

install_packages
build build/play all -DCMAKE_BUILD_TYPE=RelWithDebInfo "-DCMAKE_CXX_FLAGS_RELWITHDEBINFO=-O2 -g1 -DNDEBUG" -DCLIENT_TESTS=OFF
[ "${1:-}" != --reference ] || exec build/play/client --reference

session=$(mktemp -d)
started=()
client=
terminal=$(stty -g 2>/dev/null)
# shellcheck disable=SC2317
finish() {
    # The client saves while its servers are still there.
    if [ -n "$client" ]; then
        kill "$client" 2>/dev/null
        wait "$client"
    fi
    [ ${#started[@]} -eq 0 ] || kill "${started[@]}" 2>/dev/null
    wait
    rm -rf "$session"
}
trap finish EXIT
trap 'exit 130' INT
trap 'exit 143' TERM HUP

# serve PROGRAM [OPTION VALUE]...: returns once the server is up.
serve() {
    local name=$1
    shift
    "build/play/$name" --ready "$session/$name.json" "$@" >"$session/$name.log" 2>&1 &
    started+=($!)
    until [ -s "$session/$name.json" ]; do
        kill -0 $! 2>/dev/null || { echo "the $name did not start" >&2; cat "$session/$name.log" >&2; exit 1; }
        sleep 0.02
    done
}
content=()
[ -d content/packages ] && content=(--packages content/packages)
serve contentserver "${content[@]}" --meta "$session/meta.json"
serve logserver --authority "$session/authority.pem"
answers=standin/gameserver/answers.json
[ -f content/answers.json ] && answers=content/answers.json
# The client's own data outlives the session, and so does what was paid for. Each of several sessions at a time has
# data of its own.
own_data=$(realpath -m -- "$data")
data=$own_data
for ((number = 2;; ++number)); do
    exec 9>"$data.session"
    flock -n 9 && break
    data=$own_data-$number
done
serve gameserver --answers "$answers" --meta "$session/meta.json" --store "$data/store_books.json"

if ! has_target build/play client; then
    echo "The servers run, but there is no client yet: src/main.cpp is missing." >&2
    exit 1
fi

if [ -z "${CLIENT_PLATFORM:-}" ]; then
    export CLIENT_PLATFORM=$session/platform.json
    # The servers' own words, joined into one object.
    addresses=$(cat "$session"/{content,log,game}server.json | tr -d '\n' | sed 's/}{/,/g')
    printf '{"run_seconds": %s, "persistent_folder": "%s", "certificate_authority": "authority.pem", ' \
        "$seconds" "$data" >"$CLIENT_PLATFORM"
    printf '"services": {"servers": %s}}\n' "$addresses" >>"$CLIENT_PLATFORM"
fi
build/play/client ${script:+"$script"} <&0 &
client=$!
wait "$client"
status=$?
client=
# Killed without a word, it left the terminal as it had it.
if [ $status -eq 137 ] && [ -n "$terminal" ]; then
    stty "$terminal"
    printf '\033[?25h' >&2
fi
exit $status
