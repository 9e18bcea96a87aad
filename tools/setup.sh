# Sourced by play, test and bench/run: installs the packages that are missing and goes to the project's top.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

packages=(
  g++ clang libclang-rt-dev cmake ninja-build ccache mold
  libfmt-dev libglm-dev libexpected-dev nlohmann-json3-dev libgtest-dev
  pkgconf libsdl2-dev libepoxy-dev libstb-dev libegl1 libgl1 libgles2 libgl1-mesa-dri
  libfreetype-dev libharfbuzz-dev libunibreak-dev libsndfile1-dev libenet-dev libssl-dev
  fonts-roboto-slab fonts-urw-base35 fonts-gemunu-libre fonts-lato fonts-dejavu-core fonts-noto-core
  fonts-droid-fallback
)

missing=()
for package in "${packages[@]}"; do
  [ "$(dpkg-query -W -f='${db:Status-Status}' "$package" 2>/dev/null)" = installed ] || missing+=("$package")
done
if [ ${#missing[@]} -gt 0 ]; then
  echo "Installing packages: ${missing[*]}"
  root=()
  [ "$(id -u)" = 0 ] || root=(sudo)
  "${root[@]}" apt-get update -qq
  "${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" >/dev/null
fi

# configure_and_build PRESET TARGET...: says nothing when all goes well.
configure_and_build() {
  local preset=$1 log
  shift
  log=$(mktemp)
  if ! { [ -f "build/$preset/build.ninja" ] || cmake --preset "$preset" ${CI:+-DKAV_STRICT=ON}; } >"$log" 2>&1 ||
    ! cmake --build "build/$preset" --target "$@" >>"$log" 2>&1; then
    cat "$log"
    rm -f "$log"
    return 1
  fi
  grep -A12 'warning:' "$log" || true
  rm -f "$log"
}
