# For the commands at the root: installs what is missing, then builds.   source tools/build.sh; build play tests
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

PACKAGES=(clang-19 libclang-rt-19-dev clang-format-19 mold cmake ninja-build pkg-config
  libsdl2-dev libgles-dev libegl-dev libegl-mesa0 libgl1-mesa-dri libbox2d-dev libfreetype-dev libharfbuzz-dev
  libicu-dev libfontconfig-dev librsvg2-dev libstb-dev libsndfile1-dev libcurl4-openssl-dev libwebsockets-dev libcpp-httplib-dev
  libssl-dev zlib1g-dev libzip-dev libsimdjson-dev libgtest-dev libbenchmark-dev libfmt-dev
  fonts-mplus fonts-lato fonts-noto-cjk)

install_missing() {
  local missing=() name
  for name in "${PACKAGES[@]}"; do
    dpkg-query -W -f '${db:Status-Status}\n' "$name" 2>/dev/null | grep -qx installed || missing+=("$name")
  done
  [ ${#missing[@]} -eq 0 ] && return
  echo "Installing ${missing[*]}"
  local root=()
  [ "$(id -u)" -eq 0 ] || root=(sudo)
  "${root[@]}" apt-get update -qq
  DEBIAN_FRONTEND=noninteractive "${root[@]}" apt-get install -y -qq --no-install-recommends "${missing[@]}" >/dev/null
}

# build PRESET TARGET...
build() {
  local preset=$1
  shift
  install_missing
  [ -f "build/$preset/build.ninja" ] || cmake --preset "$preset" >/dev/null
  cmake --build "build/$preset" --target "$@" -- --quiet
}
