# Shared by play and test: the packages of Debian 12 that the game is built with, and the build itself.

PACKAGES="g++ cmake ninja-build pkg-config ccache mold clang-format python3 libsdl2-dev libfreetype-dev libharfbuzz-dev libvorbis-dev libpng-dev libzstd-dev
    librsvg2-dev libbox2d-dev nlohmann-json3-dev libssl-dev zlib1g-dev libcurl4-openssl-dev
    libcpp-httplib-dev libgtest-dev"

InstallMissing()
{
    local missing=() package
    for package in $PACKAGES; do
        [ -e "/var/lib/dpkg/info/$package.list" ] || compgen -G "/var/lib/dpkg/info/$package:*.list" >/dev/null || missing+=("$package")
    done
    [ ${#missing[@]} -eq 0 ] && return
    echo "Installing: ${missing[*]}"
    local sudo=""
    [ "$(id -u)" -eq 0 ] || sudo=sudo
    $sudo apt-get update -qq
    $sudo env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" >/dev/null
}

# Build PRESET TARGET
Build()
{
    InstallMissing
    [ -e "build/$1/build.ninja" ] || cmake --preset "$1" >/dev/null
    cmake --build --preset "$1" --target "$2" -- --quiet
}
