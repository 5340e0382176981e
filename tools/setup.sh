# Installs what is missing, and says so. Read by ./play and ./test, which stand in the project's
# folder. -j NUMBER, their first option, is how much is done at once; without it, all cores work.
export JOBS="${JOBS:-$(nproc)}"
case "${1-}" in
-j) JOBS=${2-} && shift $(($# > 1 ? 2 : 1)) ;;
-j*) JOBS=${1#-j} && shift ;;
esac
case "$JOBS" in
"" | 0* | *[!0-9]*) echo "-j needs a number, as in -j 4" >&2 && exit 2 ;;
esac

# Tells what the script says of itself. ./play also tells the game's options, as their tables in the
# sources name them: name, value and help.
case " $* " in
*" --help "*)
    sed -n '2,/^set /s/^# //p' "${0##*/}"
    [ "${0##*/}" = play ] || exit 0
    echo
    cat src/main.cpp src/engine/program/Options.cpp | tr -s '\n ' ' ' | sed 's/nullptr/""/g' |
        grep -oE '\{"--[^"]*", "[^"]*", ("[^"]*" ?)+' |
        awk -F '"' '{
            help = $6
            for (i = 8; i < NF; i += 2)
                help = help $i
            gsub(/\\n */, sprintf("\n%34s", ""), help)
            printf "  %-32s%s\n", $2 " " $4, help
        }'
    exit
    ;;
esac

packages="g++ mold cmake ninja-build ccache pkg-config git ca-certificates
    libsdl2-dev libepoxy-dev libfreetype-dev libharfbuzz-dev libicu-dev libfontconfig-dev
    libopenal-dev libvorbis-dev libssl-dev libcurl4-openssl-dev libfmt-dev libpng-dev zlib1g-dev
    libwebp-dev libgl1-mesa-dri librsvg2-dev libcairo2-dev libfluidsynth-dev
    fluid-soundfont-gm fonts-cantarell fonts-roboto-unhinted fonts-woowa-bm fonts-mplus
    fonts-noto-cjk libgtest-dev libbenchmark-dev"
command -v npm > /dev/null || packages="$packages npm"

as_root()
{
    if [ "$(id -u)" = 0 ]; then
        "$@"
    elif command -v sudo > /dev/null; then
        sudo "$@"
    else
        echo "This needs the password of root"
        su -c "$*"
    fi
}

installed=" $(dpkg-query -W -f='${Package} ${db:Status-Status}\n' 2> /dev/null |
    sed -n 's/ installed$//p' | tr '\n' ' ') "
missing=""
for package in $packages; do
    case "$installed" in
    *" $package "*) ;;
    *) missing="$missing $package" ;;
    esac
done
if [ -n "$missing" ]; then
    echo "Installing:$missing"
    as_root apt-get update -q
    as_root env DEBIAN_FRONTEND=noninteractive \
        apt-get install -q -y --no-install-recommends $missing
fi

if [ ! node_modules/.package-lock.json -nt package-lock.json ]; then
    echo "Fetching pictures that come as a package"
    npm ci --no-progress --no-audit --no-fund
    touch node_modules/.package-lock.json
fi

# build PRESET WHAT MINUTES TARGET...: sets the folder up once, and again after the game was moved,
# then builds what has changed. From nothing that takes one core so many minutes.
build()
{
    preset=$1
    echo "Building $2"
    minutes=$(($3 / JOBS + 1))
    shift 3
    if [ ! -f "build/$preset/build.ninja" ] ||
        ! grep -qxF "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" "build/$preset/CMakeCache.txt"; then
        echo "The first time here, this takes about $minutes min"
        mkdir -p "build/$preset"
        rm -f "build/$preset/build.ninja" # if this is broken off, it begins anew
        cmake --fresh --preset "$preset" > "build/$preset/configure.log" ||
            { cat "build/$preset/configure.log"; exit 1; }
    fi
    ninja -C "build/$preset" -j "$JOBS" "$@"
}
