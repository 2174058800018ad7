# Shared by play and test: the packages of Debian 12 and 13 that the game is built with, and the build itself.

PACKAGES="g++ cmake ninja-build pkg-config ccache mold libsdl2-dev libfreetype-dev libharfbuzz-dev libvorbis-dev libpng-dev libzstd-dev
    librsvg2-dev libbox2d-dev nlohmann-json3-dev libssl-dev zlib1g-dev libcurl4-openssl-dev
    libcpp-httplib-dev libgtest-dev libgl1-mesa-dri ca-certificates tzdata"

InstallMissing()
{
    command -v apt-get >/dev/null || return 0 # elsewhere cmake names what is missing
    local missing=() package
    for package in $PACKAGES; do
        [ -e "/var/lib/dpkg/info/$package.list" ] || compgen -G "/var/lib/dpkg/info/$package:*.list" >/dev/null || missing+=("$package")
    done
    [ ${#missing[@]} -eq 0 ] && return
    echo "Installing the packages that the build needs: ${missing[*]}"
    local root=""
    [ "$(id -u)" -eq 0 ] || root=$(command -v sudo) || root=false
    if ! $root apt-get update -qq ||
        ! $root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" >/dev/null; then
        echo "That didn't work. As root: apt-get install ${missing[*]}" >&2
        exit 1
    fi
}

# One for each core, as far as the memory goes: a compiler takes up to 1.5 GB.
Jobs()
{
    awk -v cores="$(nproc)" '/^MemTotal/ { fit = int($2 / 1500000); print (fit < 1 ? 1 : fit < cores ? fit : cores) }' /proc/meminfo
}

# Configure PRESET MINUTES_OF_ONE_CORE
Configure()
{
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
    # One build at a time: a second one would read half-written files of the first.
    NINJA_STATUS='%p  ' flock "build/$preset" cmake --build --preset "$preset" --target "$@" --parallel "$(Jobs)"
}
