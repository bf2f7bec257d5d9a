#!/usr/bin/env bash
# One session of the game: session.sh SECONDS [SCRIPT]
#
# run.sh has built everything, and the client keeps the folder CLIENT_DATA_FOLDER for this session: several at a time
# have data of their own. A folder PASSING_DATA goes with the session.
set -u
seconds=$1
script=${2:-}
session=$(mktemp -d) || exit
declare -A started  # servers by their process
client=
terminal=$(stty -g 2>/dev/null)
# shellcheck disable=SC2317
finish() {
    # The client saves while its servers are still there.
    if [ -n "$client" ]; then
        kill "$client" 2>/dev/null
        wait "$client"
    fi
    for server in "${!started[@]}"; do
        kill "$server" 2>/dev/null && continue
        echo "The ${started[$server]} had ended by itself:" >&2
        tail -n 20 "$session/${started[$server]}.log" >&2
    done
    wait
    rm -rf "$session" ${PASSING_DATA:+"$PASSING_DATA"}
}
trap finish EXIT
trap 'exit 130' INT
trap 'exit 143' TERM HUP

# serve PROGRAM [OPTION VALUE]...: returns once the server is up.
serve() {
    local name=$1
    shift
    setpriv --pdeathsig TERM "build/play/$name" --ready "$session/$name.json" "$@" >"$session/$name.log" 2>&1 &
    started[$!]=$name
    until [ -s "$session/$name.json" ]; do
        kill -0 $! 2>/dev/null && sleep 0.02 && continue
        unset "started[$!]"
        echo "the $name did not start" >&2
        cat "$session/$name.log" >&2
        exit 1
    done
}
# At the same address as last time, so that the packages on the device are still those of this server.
serve contentserver --packages content/packages --meta "$session/meta.json" --ports "$CLIENT_DATA_FOLDER/content_ports"
serve logserver --authority "$session/authority.pem"
# What was paid for stands in the client's data.
serve gameserver --answers content/answers.json --meta "$session/meta.json" --store "$CLIENT_DATA_FOLDER/store_books.json"

if [ -z "${CLIENT_PLATFORM:-}" ]; then
    export CLIENT_PLATFORM=$session/platform.json
    # The servers' own words, joined into one object.
    addresses=$(cat "$session"/{content,log,game}server.json | tr -d '\n' | sed 's/}{/,/g')
    printf '{"run_seconds": %s, "certificate_authority": "authority.pem", "services": {"servers": %s}}\n' \
        "$seconds" "$addresses" >"$CLIENT_PLATFORM"
fi
# Killed without a word, this script takes the client along: it ends as asked to, with everything saved.
setpriv --pdeathsig TERM build/play/client ${script:+"$script"} <&0 &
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
