# What ./run, ./test and bench/run have in common. They include this file from the project's folder.
set -euo pipefail
unset CXXFLAGS LDFLAGS PKG_CONFIG_PATH PKG_CONFIG_LIBDIR  # a user's own, for other projects

cache=${ZIMBREL_CACHE:-${XDG_CACHE_HOME:-$HOME/.cache}/zimbrel}

say() { printf '\033[1m%s\033[0m\n' "$*" >&2; }

# A full disk has many faces. One is a linker that crashes.
tell_of_full_disk() {
    df -m --output=avail,target . "$cache" "${TMPDIR:-/tmp}" 2>/dev/null | sort -u | while read -r free disk; do
        [[ $free != [0-9]* ]] || [ "$free" -ge 200 ] ||
            say "The disk $disk has only $free MB left, which may be the reason. Building takes 4 GB"
    done
}
trap '[ $? = 0 ] || tell_of_full_disk' EXIT

as_root() {
    if [ "$(id -u)" = 0 ]; then "$@"; else sudo "$@"; fi
}

# apt-get as root. It waits for the system's own updater, and first ends an installation that was cut short.
apt_get() {
    local output tries
    for ((tries = 0; tries < 120; tries++)); do
        output=$(as_root env LC_ALL=C DEBIAN_FRONTEND=noninteractive apt-get "$@" 2>&1 | show_dots) && return
        case $output in
            *"Could not get lock"*)
                [ $tries != 0 ] || say "Waiting for another program that installs packages"
                sleep 5
                ;;
            *"dpkg --configure -a"*) as_root env DEBIAN_FRONTEND=noninteractive dpkg --configure -a >&2 || break ;;
            *) break ;;
        esac
    done
    echo "$output" >&2
    return 1
}

# Passes on what it reads. Meanwhile a terminal shows a dot for every so many lines.
show_dots() {
    [ -t 2 ] || exec cat
    local lines
    mapfile -c 50 -C 'printf . >&2; :' lines
    [ ${#lines[@]} = 0 ] || echo >&2
    printf %s "${lines[@]}"
}

install_packages() {
    local missing
    missing=$(dpkg-query -W -f='${db:Status-Status} ${Package}\n' | awk '
        FNR == NR { if ($1 == "installed") here[$2]; next }
        /^[^#]/ { for (i = 1; i <= NF; i += 2) if ($i in here) next; print }' - packages.txt)
    [ -n "$missing" ] || return 0
    say "Installing libraries, which takes some minutes the first time:" $missing
    as_root true || {
        say "Only root may install them, and sudo does not work here. This asks for root's password; then start again:"
        echo "su - -c \"cd '$PWD' && source tools/setup.sh && install_packages\"" >&2
        exit 1
    }
    apt_get update -qq || say "Going on with the package lists that are here"
    apt_get satisfy -y -q --no-install-recommends --no-remove "$(paste -sd, <<<"$missing")" || {
        say "The libraries could not be installed: see above. If packages of yours stand in their way, remove those first"
        exit 1
    }
}

# Out of packages that are too large to install for them. The design guide uses the others where its own have no letter.
fonts=(fonts/{DroidSansFallback,MaterialIcons-Regular}.ttf
    fonts/NotoSans{,Arabic,Devanagari,Khmer,Lao,Myanmar,Thai}-{Regular,Medium,SemiBold}.ttf
    guide-fonts/NotoSans{,Thai}-Condensed{Bold,Light}.ttf)

# Nobody needs root for it: the package lists are the user's own, begun with the system's.
fetch_fonts() {
    (cd "$cache" && ls "${fonts[@]}" fonts/Symbola.ttf world.shp) &>/dev/null && return
    say "Fetching the fonts and the map's outlines"
    mkdir -p "$cache"/{fonts,guide-fonts}
    (
        work=$(mktemp -d "$cache/fetching-XXXXXX")
        trap 'rm -rf "$work"' EXIT
        mkdir "$work/lists" && cd "$work"
        cp -p /var/lib/apt/lists/*_* lists 2>/dev/null || true
        own=(-o Dir::State="$work" -o Dir::Cache="$work" -o APT::Sandbox::User=root -o Acquire::Languages=none)
        apt-get update -qq "${own[@]}" || true  # some may be there all the same
        apt-get download -qq "${own[@]}" fonts-droid-fallback fonts-noto-core fonts-noto-extra \
            fonts-material-design-icons-iconfont fonts-symbola python3-geopandas
        for package in *.deb; do dpkg-deb -x "$package" unpacked; done
        for font in "${fonts[@]}"; do mv "$(find unpacked -type f -name "${font#*/}")" "$cache/$font"; done
        mv "$(find unpacked -type f -name 'Symbola*.ttf')" "$cache/fonts/Symbola.ttf"  # for the emoji in names that users type
        mv "$(find unpacked -type f -name naturalearth_lowres.shp)" "$cache/world.shp"  # Natural Earth, public domain
    )
}

# sudo ./run leaves files that an ordinary user cannot replace.
check_owner() {
    local others
    others=$(find "$1" "$cache" out ! -type l ! -user "$(id -u)" -user root ! -writable -print -quit 2>/dev/null) || true
    [ -n "$others" ] || return 0
    say "$others belongs to $(stat -c %U "$others"). If that comes from 'sudo ./run', this gives all back to you:"
    echo "sudo chown -R $(id -un) '$PWD' '$cache'" >&2
    exit 1
}

# alone FOLDER COMMAND...: runs it while nobody else builds in that folder.
alone() {
    local folder=$1
    shift
    mkdir -p "$folder" "$cache"
    check_owner "$folder"
    (
        flock -n 9 || { say "Waiting for another command that builds here"; flock 9; }
        "$@" 9>&-  # what it leaves running does not keep the lock
    ) 9>"$folder/build.lock"
}

# What was new when the power went lies there empty, and would count as made. Later ones are of commands that still run.
remove_empty_files() {
    local empty start
    start=$(awk '$1 == "btime" { print $2 }' /proc/stat)
    empty=$(find "$1" "$cache"/{content,fonts,guide-fonts,world.shp} -type f -empty ! -newermt "@$start" \
        ! -name '*.lock' ! -name 'checked*' -print -delete 2>/dev/null) || true
    [ -z "$empty" ] || rm -f "$1"/{build.ninja,share/checked}
}

# build FOLDER KIND TARGET...: the kinds are those of cmake/Compiler.cmake.
build() { alone "$1" compile "$@"; }

compile() {
    local folder=$1 kind=$2
    shift 2
    remove_empty_files "$folder"
    install_packages
    fetch_fonts &  # nothing needs them before the programs run
    local fetching=$!
    # A project that was copied or moved has the old place's build.
    if [ ! -e "$folder/build.ninja" ] || ! grep -qx "CMAKE_BUILD_TYPE:STRING=$kind" "$folder/CMakeCache.txt" ||
        ! [ "$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$folder/CMakeCache.txt")" -ef . ]; then
        say "Building Zimbrel in $folder/ (the first time, this takes some minutes)"
        rm -f "$folder/CMakeCache.txt"  # it may name another compiler or generator; what was compiled stays
        cmake -S . -B "$folder" -G Ninja -DCMAKE_BUILD_TYPE="$kind" -DPKG_CONFIG_EXECUTABLE=/usr/bin/pkg-config \
            --log-level=WARNING >/dev/null
    fi
    # An update of the system's packages keeps their files' old dates, so nobody else notices that these are out of date.
    find "$folder" -name cmake_pch.hxx.pch | while read -r header; do
        [ -z "$(find /usr/include -type f -cnewer "$header" -print -quit)" ] || rm "$header"
    done
    if [ -t 1 ]; then
        cmake --build "$folder" --target "$@"
    else
        cmake --build "$folder" --target "$@" | { grep -vE '^\[[0-9]+/[0-9]+\]|^ninja: no work' || true; }
    fi
    wait $fetching || { say "The fonts or the map's outlines could not be fetched: see above"; exit 1; }
    mkdir -p "$folder"/share/{fonts,guide-fonts}  # install would keep out a group that shares the checkout
    # By what is in them: a full disk cuts files short.
    install -C -m 644 -t "$folder/share/fonts" "$cache"/fonts/*
    install -C -m 644 -t "$folder/share/guide-fonts" "$cache"/guide-fonts/*
    install -C -m 644 -t "$folder/share" "$cache/world.shp"
}

# The programs and the sample content, in build/. ZIMBREL_BUILD=Develop compiles faster.
build_everything() { alone build make_everything "$@"; }

make_everything() {
    compile build "${ZIMBREL_BUILD:-Release}" "$@"
    # Checking all content takes two seconds, so it waits until some of it, or a program, has come since the last check.
    # What was copied or unpacked keeps its old date.
    local checked=build/share/checked
    if [ ! -e $checked ] || [ -n "$(find content build/bin -cnewer $checked -print -quit)" ]; then
        touch $checked.begun
        build/bin/zimbrel-content build
        sync -f build  # or a power cut might leave only the next line's work
        mv $checked.begun $checked
    fi
}
