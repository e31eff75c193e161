# Sourced by ./run and ./test: installs what is missing and configures the build.

fail() {
    echo "$1" >&2
    exit 1
}

here=$(dirname "$(readlink -f "${BASH_SOURCE[0]}")")
[[ $here != *[\"\$\;\#\\\<\>\|\?\*\[\]$'\n']* ]] ||
    fail "CMake can't build in ${here%/*}, since it reads one of these characters otherwise: \" \$ ; # \\ < > | ? * [ ]. Please rename that folder."

install_missing_packages() {
    command -v dpkg-query >/dev/null || fail "This is no Debian system. Please install yourself: $(package_names | tr '\n' ' ')"
    local missing
    missing=$(comm -23 <(package_names | sort) <(dpkg-query -W -f '${db:Status-Status} ${Package}\n' | sed -n 's/^installed //p' | sort -u))
    [ -n "$missing" ] || return 0

    local as_root=()
    if [ "$(id -u)" != 0 ]; then
        command -v sudo >/dev/null || fail "Please install as root: apt-get install $(echo $missing)"
        as_root=(sudo)
    fi
    echo "Installing" $missing
    local log
    log=$(mktemp)
    {
        "${as_root[@]}" apt-get update &&
            "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends $missing
    } >"$log" 2>&1 || fail "The packages can't be installed: $( (grep '^E:' "$log" || tail -n 1 "$log") | head -n 1) (all of it: $log)"
    rm -f "$log"
}

package_names() {
    grep -v '^#' packages.txt
}

# configure PRESET: once; later the build itself notices what has changed.
configure() {
    local folder=build/$1
    mkdir -p "$folder" 2>/dev/null && [ -w "$folder" ] || fail "You may not write to $PWD/$folder."
    # A folder that was copied or renamed together with its build still names the sources of the former one.
    [ -f "$folder/build.ninja" ] && [ "$(cat "$folder/configured_for" 2>/dev/null)" = "$1 $PWD" ] && return
    # Fresh, since former settings would stay.
    cmake --fresh --preset "$1" >"$folder/configure.log" 2>&1 ||
        fail "The build can't be configured: $(grep -A 3 -m 1 'CMake Error' "$folder/configure.log" | tr -s '\n ' ' ') (all of it: $folder/configure.log)"
    echo "$1 $PWD" >"$folder/configured_for"
}

# build FOLDER TARGET...: quiet unless it fails.
build() {
    local folder=$1
    shift
    [ -e "$folder/.ninja_log" ] || echo "Building for the first time. This takes some ten minutes." >&2
    if [ -t 1 ]; then
        cmake --build "$folder" --target "$@" || fail "The build failed."
    else
        cmake --build "$folder" --target "$@" >"$folder/build.log" 2>&1 || {
            # Without the long command that stands after each "FAILED".
            sed '/^FAILED/{n;d}' "$folder/build.log" | grep -E -A 8 'error:|Error |FAILED' | head -n 60
            fail "The build failed (all of it: $folder/build.log)."
        }
    fi
}
