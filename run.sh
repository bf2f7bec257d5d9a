#!/usr/bin/env bash
# Plays the game: ./run.sh [my.lua]
#
# Builds the client and the servers it plays against, starts them all on this machine and ends them all. With a
# script, that script is the game's "Main.lua". Standard output holds what the scripts print and nothing else.
#
# RUN_SECONDS      how long to play (60; 0: until the game quits)
# CLIENT_PLATFORM  a file of device facts of your own; it must then name servers too, where it wants any
set -u
script=${1:+$(realpath -- "$1")}
if [ -n "$script" ] && [ ! -r "$script" ]; then
    echo "cannot read $1" >&2
    exit 2
fi
if [[ ! ${RUN_SECONDS:-60} =~ ^[0-9]+(\.[0-9]+)?$ ]]; then
    echo "RUN_SECONDS is no number: $RUN_SECONDS" >&2
    exit 2
fi
cd "$(dirname "$(realpath "$0")")" || exit
. scripts/prepare.sh

install_packages
build build/play all -DCMAKE_BUILD_TYPE=RelWithDebInfo "-DCMAKE_CXX_FLAGS_RELWITHDEBINFO=-O2 -g1 -DNDEBUG" -DCLIENT_TESTS=OFF

session=$(mktemp -d)
started=()
# shellcheck disable=SC2317
finish() {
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
own_data=$(realpath -m -- "${XDG_DATA_HOME:-$HOME/.local/share}")/game-client
mkdir -p "$(dirname "$own_data")"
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
        "${RUN_SECONDS:-60}" "$data" >"$CLIENT_PLATFORM"
    printf '"services": {"servers": %s}}\n' "$addresses" >>"$CLIENT_PLATFORM"
fi
build/play/client ${script:+"$script"} <&0 &
client=$!
started+=("$client")
wait "$client"
