# shellcheck shell=bash
# What the doors share: a machine with all packages, and build folders. Sourced, from the project's folder.
# Everything here speaks on standard error.

# A folder that is gone holds no temporary files.
[ -d "${TMPDIR:-/tmp}" ] || unset TMPDIR

packages=(
    g++ cmake ninja-build pkg-config ccache mold protobuf-compiler
    libluajit-5.1-dev lua-lpeg-dev libprotobuf-dev libprotoc-dev zlib1g-dev libzip-dev libssl-dev libcurl4-openssl-dev
    libpcre2-dev libicu-dev libgtest-dev libbenchmark-dev nlohmann-json3-dev rapidjson-dev libboost-dev
    curl unzip openssl
)

# take_turn WORK: two that do the same in one checkout would spoil each other's files, so the second one waits until
# the first has ended its turn. Fails where nothing can be written.
take_turn() {
    { mkdir -p "$(dirname "$1")" && exec 8>>"$1.lock"; } 2>/dev/null || return
    flock -n 8 && return
    echo "Waiting for another run that is busy with $1." >&2
    flock 8
}
end_turn() { exec 8>&-; }

missing_packages() {
    comm -13 <(dpkg-query -W -f '${db:Status-Status} ${Package}\n' "${packages[@]}" 2>/dev/null | sed -n 's/^installed //p' | sort -u) \
        <(printf '%s\n' "${packages[@]}" | sort)
}

install_packages() {
    if ! command -v dpkg-query >/dev/null; then
        echo "This is no Debian system. If the build fails, install what these packages hold: ${packages[*]}" >&2
        return
    fi
    local missing as_root=()
    mapfile -t missing < <(missing_packages)
    [ ${#missing[@]} -eq 0 ] && return
    take_turn build/packages
    mapfile -t missing < <(missing_packages)
    [ ${#missing[@]} -eq 0 ] && end_turn && return
    if [ "$(id -u)" -ne 0 ]; then as_root=(sudo); fi
    echo "Installing: ${missing[*]}" >&2
    if [ "$(id -u)" -ne 0 ] && ! command -v sudo >/dev/null ||
        ! { "${as_root[@]}" apt-get update -q &&
            "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -qy --no-install-recommends "${missing[@]}"; } >&2; then
        echo "These packages are missing and could not be installed from here. As root, run:" >&2
        echo "    apt-get update && apt-get install ${missing[*]}" >&2
        exit 1
    fi
    end_turn
}

# build FOLDER "TARGETS" [CMAKE OPTION]...: configures where something changed, and builds.
build() {
    local folder=$1 targets=$2
    shift 2
    # A build folder knows its place and its options; one that was moved or made otherwise starts anew.
    local wanted="$PWD $*"
    is_made() { [ -f "$folder/build.ninja" ] && [ "$(cat "$folder/made-with" 2>/dev/null)" = "$wanted" ]; }
    if ! take_turn "$folder"; then
        # Somebody else's checkout: what is built there can be used.
        is_made && [ -f "$folder/built" ] &&
            [ -z "$(find CMakeLists.txt cmake src standin tools tests bench -newer "$folder/built" -type f -print -quit)" ] && return
        echo "$PWD has to be built first, and you may not write there." >&2
        exit 1
    fi
    if ! is_made; then
        rm -rf "$folder"
        cmake -S . -B "$folder" -G Ninja "$@" >&2 || { rm -rf "$folder"; exit 1; }
        echo "$wanted" >"$folder/made-with"
    fi
    touch "$folder/building"
    # shellcheck disable=SC2086
    ninja -C "$folder" $targets >&2 || exit 1
    mv "$folder/building" "$folder/built"  # with the time of its begin: what changed meanwhile is newer
    end_turn
}
