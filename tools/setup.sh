# Installs what is missing, and says so. Read by ./play and ./test, which stand in the project's folder.
packages="g++ cmake ninja-build ccache pkg-config git
    libsdl2-dev libepoxy-dev libfreetype-dev libharfbuzz-dev libfontconfig-dev libopenal-dev
    libvorbis-dev libssl-dev libcurl4-openssl-dev libfmt-dev libpng-dev zlib1g-dev libgl1-mesa-dri
    librsvg2-dev libcairo2-dev libfluidsynth-dev fluid-soundfont-gm
    fonts-cantarell fonts-roboto-unhinted fonts-woowa-bm fonts-mplus fonts-noto-cjk
    libgtest-dev libbenchmark-dev"
command -v npm > /dev/null || packages="$packages npm"

missing=""
installed=$(dpkg-query -W -f='${Package} ${db:Status-Status}\n' 2> /dev/null | sed -n 's/ installed$//p')
for package in $packages; do
    case "
$installed
" in
    *"
$package
"*) ;;
    *) missing="$missing $package" ;;
    esac
done

if [ -n "$missing" ]; then
    echo "Installing:$missing"
    as_root=""
    [ "$(id -u)" = 0 ] || as_root=sudo
    export DEBIAN_FRONTEND=noninteractive
    $as_root apt-get update -qq
    $as_root apt-get install -y -qq --no-install-recommends $missing > /dev/null
fi

if [ ! node_modules/.package-lock.json -nt package-lock.json ]; then
    echo "Fetching pictures and letters that come as packages"
    npm ci --silent --no-progress
    touch node_modules/.package-lock.json
fi

# build PRESET TARGET...: configures once, then builds what has changed.
build()
{
    preset=$1
    shift
    if [ ! -f "build/$preset/build.ninja" ]; then
        echo "Setting up build/$preset"
        cmake --preset "$preset" > "build-$preset.log" || { cat "build-$preset.log"; exit 1; }
        mv "build-$preset.log" "build/$preset/configure.log"
    fi
    ninja -C "build/$preset" "$@"
}
