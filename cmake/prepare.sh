# Sourced by ./run and ./test: installs what a fresh Debian machine lacks and configures the CMake preset $preset.
build=build/$preset
jobs=${ZEL_JOBS:-$(nproc)}

packages="g++ cmake ninja-build libgtest-dev ccache mold clang-format git"
missing=$(for package in $packages; do
    dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || echo "$package"
done)
if [ -n "$missing" ]; then
    if [ "$(id -u)" = 0 ]; then as_root=; else as_root=sudo; fi
    echo "Installing: $(echo $missing)"
    { $as_root apt-get update && $as_root env DEBIAN_FRONTEND=noninteractive apt-get install -y $missing; } >/dev/null || {
        echo "Could not install these packages: $(echo $missing)" >&2
        exit 2
    }
fi
# In a copied or renamed checkout, CMake's files still name the former folder.
former=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$build/CMakeCache.txt" 2>/dev/null) || true
[ -z "$former" ] || [ "$former" -ef . ] || rm -rf "$build"
[ -f "$build/build.ninja" ] || cmake --preset "$preset" >/dev/null
