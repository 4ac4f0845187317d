# What ./run and ./test share: the packages and the build. Sourced, not started.
set -eu
cd "$(dirname "$0")"

packages=(
  g++ cmake ninja-build ccache mold pkg-config
  qt6-base-dev libqt6svg6 qt6-translations-l10n libfontconfig-dev libsqlite3-dev libicu-dev libsodium-dev
  libgtest-dev libbenchmark-dev
  fonts-noto-cjk
)

# Installs what is missing; asks for rights only then.
need_packages() {
  local missing as_root=() log
  mapfile -t missing < <(comm -23 <(printf '%s\n' "${packages[@]}" | sort) \
    <(dpkg-query -W -f='${db:Status-Status} ${Package}\n' "${packages[@]}" 2>/dev/null | sed -n 's/^installed //p' | sort))
  [ ${#missing[@]} -eq 0 ] && return
  if [ "$(id -u)" -ne 0 ]; then
    as_root=(sudo)
    if ! command -v sudo >/dev/null || ! { [ -t 0 ] || sudo -n true 2>/dev/null; }; then
      echo "Missing packages, to be installed by an administrator: ${missing[*]}" >&2
      exit 1
    fi
  fi
  echo "Installing ${missing[*]}"
  log=$(mktemp)
  if ! { "${as_root[@]}" apt-get update -qq &&
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends \
      "${missing[@]}"; } >"$log" 2>&1; then
    tail -n 5 "$log" >&2
    echo "Could not install: ${missing[*]}" >&2
    exit 1
  fi
  rm -f "$log"
}

# build FOLDER TARGET [CMAKE OPTION …]; prints only what goes wrong.
build() {
  local folder=build/$1 target=$2
  shift 2
  mkdir -p "$folder"
  if [ ! -e "$folder/build.ninja" ] && ! cmake -S . -B "$folder" -G Ninja "$@" >"$folder/log" 2>&1; then
    cat "$folder/log" >&2
    exit 1
  fi
  if ! cmake --build "$folder" --target "$target" >"$folder/log" 2>&1; then
    grep -vE '^\[[0-9]+/[0-9]+\] (Building|Automatic|Linking|Generating|Re-checking)' "$folder/log" >&2
    exit 1
  fi
}
