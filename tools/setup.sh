# Shared by play and test: the packages of Debian 12 and 13 that the game is built with, and the build itself.

PACKAGES="g++ cmake ninja-build pkg-config ccache mold libsdl2-dev libfreetype-dev libharfbuzz-dev libvorbis-dev libpng-dev libzstd-dev
    librsvg2-dev libbox2d-dev nlohmann-json3-dev libssl-dev zlib1g-dev libcurl4-openssl-dev
    libcpp-httplib-dev libgtest-dev libgl1-mesa-dri ca-certificates tzdata"

InstallMissing()
{
    command -v apt-get >/dev/null || return 0 # elsewhere cmake lists the missing packages
    local missing=() package
    for package in $PACKAGES; do
        [ -e "/var/lib/dpkg/info/$package.list" ] || compgen -G "/var/lib/dpkg/info/$package:*.list" >/dev/null || missing+=("$package")
    done
    [ ${#missing[@]} -eq 0 ] && return
    echo "Installing the packages that the build needs: ${missing[*]}"
    local root=""
    [ "$(id -u)" -eq 0 ] || root=$(command -v sudo) || root=false # it fails, so the message below appears
    if ! $root apt-get update -qq ||
        ! $root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends \
            -o APT::Status-Fd=1 "${missing[@]}" | ShowProgress; then
        echo "The installation failed. Run as root: apt-get install ${missing[*]}" >&2
        exit 1
    fi
}

# Shows the reports of apt-get in one line that changes: the packages are 200 MB.
ShowProgress()
{
    [ -t 1 ] || { cat >/dev/null; return; }
    local step percent
    while IFS=: read -r step _ percent _; do
        case $step in
        dlstatus) printf '\r%3d%%  Downloading' "${percent%%[.,]*}" ;;
        pmstatus) printf '\r%3d%%  Installing ' "${percent%%[.,]*}" ;;
        esac
    done
    echo
}

# One job for each core, as far as the memory allows: a compiler takes up to 1.5 GB.
Jobs()
{
    awk -v cores="$(nproc)" '/^MemTotal/ { fit = int($2 / 1500000); print (fit < 1 ? 1 : fit < cores ? fit : cores) }' /proc/meminfo
}

# One build at a time: a second one would read half-written files of the first.
TakeTurn()
{
    mkdir -p "build/$1"
    exec {turn}<"build/$1"
    flock --nonblock $turn && return
    echo "Waiting for another build to end."
    flock $turn
}

# Configure PRESET MINUTES_OF_ONE_CORE; Build must follow.
Configure()
{
    TakeTurn "$1"
    InstallMissing
    # cmake remembers where the folder was, and refuses once it was moved or copied.
    local home=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "build/$1/CMakeCache.txt" 2>/dev/null)
    [ "$home" -ef . ] || rm -f "build/$1/CMakeCache.txt" "build/$1/build.ninja"
    [ ! -e "build/$1/build.ninja" ] || return 0
    echo "The first build compiles everything and bakes the pictures: about $(($2 / $(Jobs) + 1)) minutes. Later ones take seconds."
    cmake --preset "$1" >/dev/null
}

# Build PRESET TARGET…
Build()
{
    local preset=$1
    shift
    NINJA_STATUS='%p  ' cmake --build --preset "$preset" --target "$@" --parallel "$(Jobs)"
    exec {turn}<&-
}
