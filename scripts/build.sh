# What ./run and ./test share: the packages and the build. Sourced, not run.
set -eu -o pipefail
root=$(dirname "$(readlink -f "$0")") # no cd, since the user may name files of the current folder

packages=(
  g++ cmake ninja-build mold pkg-config
  qt6-base-dev qt6-base-private-dev qt6-svg-dev qt6-translations-l10n libfontconfig-dev libxcb1-dev
  libsqlite3-dev libpq-dev libicu-dev libsodium-dev
  libcups2-dev libgtest-dev libbenchmark-dev
  fonts-noto-cjk desktop-file-utils
)
database_server=(postgresql-common postgresql openssl) # for several desks

as_root=()

# Prints those of the named packages that are not installed.
lacking() {
  comm -23 <(printf '%s\n' "$@" | sort) \
    <(dpkg-query -W -f='${db:Status-Status} ${Package}\n' "$@" 2>/dev/null |
      sed -nE 's/^(installed|triggers-.*) //p' | sort)
}

# Shows progress: on a terminal in one line that is overwritten, otherwise in a new line for each tenth.
# The caller's variable `tenth` holds the last tenth shown, initially -1.
show_progress() { # TEXT TENTH
  if [ -t 2 ]; then
    printf '\r\e[K%s' "$1" >&2
  elif (($2 > tenth)); then
    printf '%s\n' "$1" >&2
  fi
  tenth=$2
}

# Shows apt's progress, and passes on its other output.
count_packages() {
  local line tenth=-1
  local -A doing=([dl]=Downloading [pm]=Installing)
  while IFS= read -r line; do
    if [[ $line =~ ^(dl|pm)status:[^:]*:([0-9]+) ]]; then
      show_progress "${doing[${BASH_REMATCH[1]}]}: ${BASH_REMATCH[2]} %" $((BASH_REMATCH[2] / 10))
    else
      printf '%s\n' "$line"
    fi
  done
  if [ -t 2 ]; then printf '\r\e[K' >&2; fi
}

# A dead entry in apt's sources makes the update fail, yet the others may have all that is missing.
apt_install() {
  local log
  if ! log=$("${as_root[@]}" bash -c 'set -o pipefail
    exec 3>&1 # opened here, since sudo closes it
    apt-get update -qq -o APT::Status-Fd=3 2>&1 | tail -n 3
    DEBIAN_FRONTEND=noninteractive apt-get install -y -qq -o APT::Status-Fd=3 --no-install-recommends "$@" 2>&1 |
      tail -n 3' apt "$@" | count_packages); then
    printf '%s\n' "$log" "Could not install: $*" >&2
    exit 1
  fi
}

# Installs those of the named packages that are missing. Asks for root's rights only if there are any. Name all
# packages in one call: a user without these rights is told once what an administrator has to install.
need() {
  local missing
  mapfile -t missing < <(lacking "$@")
  [ ${#missing[@]} -eq 0 ] && return
  if [ "$(id -u)" -ne 0 ]; then
    as_root=(sudo)
    if ! command -v sudo >/dev/null || ! { [ -t 0 ] || sudo -n true 2>/dev/null; }; then
      echo "Missing packages, to be installed by an administrator: ${missing[*]}" >&2
      exit 1
    fi
  fi
  echo "Installing ${missing[*]}, which can take some minutes"
  # The program starts its own database server. Installing PostgreSQL for it must not also set up the
  # usual one, which runs all the time.
  if [[ " ${missing[*]} " = *" postgresql-common "* ]]; then
    "${as_root[@]}" install -Dm 644 /dev/stdin /etc/postgresql-common/createcluster.d/vantorel.conf \
      <<<"create_main_cluster = false"
  fi
  apt_install "${missing[@]}"
}

# Counts the steps of a build as they pass, and shows the notes of CMakeLists.txt. Checking whether there is work is not
# counted. At the end it syncs what was built: otherwise a power failure could leave empty files, which all later
# builds take for complete.
count_steps() {
  local line step='^\[([0-9]+)/([0-9]+)\] (Building|Automatic|Linking|Generating)' tenth=-1
  while IFS= read -r line; do
    if [[ $line = Note:* ]]; then printf '%s\n' "$line" >&2; fi
    [[ $line =~ $step ]] || continue
    show_progress "Building ${BASH_REMATCH[1]} of ${BASH_REMATCH[2]}" $((BASH_REMATCH[1] * 10 / BASH_REMATCH[2]))
  done
  [ $tenth -ge 0 ] || return 0
  sync -f "$1"
  if [ -t 2 ]; then printf '\r\e[K' >&2; fi
}

# Makes the next build start from scratch.
forget() { # FOLDER
  rm -f "$1"/{build.ninja,.ninja_log}
  find "$1" -name '*_autogen' -prune -exec rm -r {} +
}

# build FOLDER TARGET [CMAKE OPTION …]; prints a counter while there is work, and the errors.
build() ( # in a subshell, whose exit runs the trap and releases the lock
  local folder=$root/build/$1 target=$2 lock boot
  boot=$(cat /proc/sys/kernel/random/boot_id)
  shift 2
  if [ ! -w "$folder" ] && [ -x "$folder/bin/$target" ]; then # it belongs to another user
    echo "Starting what $(stat -c %U "$folder") has built" >&2
    return
  fi
  # Otherwise the checkout's owner can no longer build after a sudo ./run, even an interrupted one.
  trap '[ -O "$root" ] || chown -R --reference="$root" "$root/build" 2>/dev/null || true' EXIT
  mkdir -p "$folder"
  # Two builds at once would overwrite each other's records of which file includes which.
  exec {lock}>>"$folder/log"
  if ! flock -n "$lock"; then
    echo "Waiting for the build that is running here already" >&2
    flock "$lock"
  fi
  # A file that was being written when the power failed may be empty, and Ninja takes it for complete.
  if grep -qs "$boot" "$folder/underway"; then
    # The build was merely interrupted: its files are good, but perhaps not on the disk yet. Only those that
    # moc was writing may be empty: without AutogenUsed.txt CMake runs moc again for an unfinished target.
    sync -f "$folder"
    find "$folder" -name AutogenUsed.txt -delete
  elif [ -e "$folder/underway" ]; then
    forget "$folder"
  fi
  echo "$boot" >"$folder/underway" || { rm "$folder/underway"; exit 1; } # the disk is full
  # After the clock was set back, object files dated in the future would hide later changes, and sources
  # dated in the future would be built again and again.
  if [ "$(find "$folder" -name '*.o' -newer "$folder/underway" -print -quit)" ]; then forget "$folder"; fi
  find "$root" "$folder" -mindepth 1 \( -name build -o -name .git \) -prune -o \
    -type f -newer "$folder/underway" -exec touch -c {} + || true
  # Files from an archive keep the date of their last change, which may be older than the last build here.
  find "$root" -mindepth 1 \( -name build -o -name .git \) -prune -o \
    -type f -cnewer "$folder/log" ! -newer "$folder/log" -exec touch -c {} + || true
  # In a folder that was copied or moved, everything still points to the old place.
  if [ ! "$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$folder/CMakeCache.txt" 2>/dev/null)" -ef "$root" ]; then
    rm -f "$folder/build.ninja"
  fi
  if [ ! -e "$folder/build.ninja" ]; then
    echo "Preparing the first build, which takes some minutes" >&2
    if ! cmake --fresh -S "$root" -B "$folder" -G Ninja "$@" 2>&1 | tee "$folder/log" | count_steps "$folder"; then
      cat "$folder/log" >&2
      exit 1
    fi
  fi
  # Ninja starts two compilers more than there are processors. Each takes up to 500 MB; if they don't fit into
  # memory, the system freezes or kills one of them.
  local fitting=$(($(awk '/^MemAvailable/ { print $2 }' /proc/meminfo) / 500000))
  if ((fitting < $(nproc) + 2)); then
    export CMAKE_BUILD_PARALLEL_LEVEL=${CMAKE_BUILD_PARALLEL_LEVEL:-$((fitting > 0 ? fitting : 1))}
  fi
  local failed=
  NINJA_STATUS='[%f/%t] ' cmake --build "$folder" --target "$target" 2>&1 | tee "$folder/log" |
    count_steps "$folder" || failed=yes
  rm "$folder/underway"
  sync "$folder" 2>/dev/null || true # or a power failure could bring it back; some file systems cannot sync folders
  if [ "$failed" ]; then
    grep -vE '^\[[0-9]+/[0-9]+\] (Building|Automatic|Linking|Generating|Re-checking|Looking)' "$folder/log" >&2
    exit 1
  fi
)
