# The steps that ./test and ./play share. One that fails says what to do, and ends the script.

fail() {
    printf '\n%s\n' "$*" >&2
    exit 1
}

# setup USE…: installs what packages.txt names for these uses and this machine lacks.
setup() {
    local debian npm missing package
    debian=$(_packages_from debian "$@")
    npm=$(_packages_from npm "$@")

    missing=$(dpkg-query -W -f '${db:Status-Status} ${Package}\n' | awk '$1 == "installed" { print $2 }' |
        grep -vxFf - <(echo "$debian") || true)
    if command -v npm > /dev/null; then  # a Node.js from elsewhere brings its own, which conflicts with Debian's
        missing=$(grep -vx npm <<< "$missing" || true)
    fi
    if [ "$missing" ]; then
        _install_debian $missing
        rm -f build/*/build.ninja  # they can build more now
    fi

    for package in $npm; do
        if ! grep -qs "\"version\": \"${package##*@}\"" "node_modules/${package%@*}/package.json"; then
            echo "Installing from npm:" $npm
            npm install --prefix . --no-save --no-package-lock --ignore-scripts --no-audit --no-fund $npm < /dev/null ||
                fail "npm could not install these packages; its reason stands above:" $npm
            return
        fi
    done
}

_packages_from() {
    awk -v from="$1" -v uses=" ${*:2} " '$1 == from && index(uses, " " $2 " ") { print $3 }' packages.txt
}

_install_debian() {
    local root=()
    echo "Installing from Debian: $*"
    if [ "$(id -u)" != 0 ]; then
        command -v sudo > /dev/null || fail "Installing packages needs root or sudo. As root, run: apt-get install $*"
        root=(sudo)
    fi
    "${root[@]}" apt-get update -q || true  # a source that is down may not be needed
    "${root[@]}" env DEBIAN_FRONTEND=noninteractive \
        apt-get install -qy --no-install-recommends -o DPkg::Lock::Timeout=600 "$@" < /dev/null ||
        fail "apt-get could not install these packages; its reason stands above: $*"
}

# build PRESET [TARGETS…]
build() {
    local quiet=--quiet
    [ ! -t 1 ] || quiet=
    if [ ! "build/$1/build.ninja" -nt CMakePresets.json ]; then
        cmake --preset "$1" > /dev/null || fail "CMake could not prepare build/$1; its reason stands above."
    fi
    ninja -C "build/$1" $quiet "${@:2}" || fail "The $1 build failed; the first error above tells why."
}
