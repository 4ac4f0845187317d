# What ./run and ./test share: the packages and the build. Sourced, not started.
set -eu -o pipefail
root=$(dirname "$(readlink -f "$0")") # the caller's folder stays current, for the files that he names

packages=(
  g++ cmake ninja-build mold pkg-config
  qt6-base-dev qt6-base-private-dev qt6-svg-dev qt6-translations-l10n libfontconfig-dev libxcb1-dev
  libsqlite3-dev libpq-dev libicu-dev libsodium-dev
  libcups2-dev libgtest-dev libbenchmark-dev
  fonts-noto-cjk desktop-file-utils
)
database_server=(postgresql-common postgresql openssl) # for several desks

as_root=()

# Those of the named packages that are not installed.
lacking() {
  comm -23 <(printf '%s\n' "$@" | sort) \
    <(dpkg-query -W -f='${db:Status-Status} ${Package}\n' "$@" 2>/dev/null |
      sed -nE 's/^(installed|triggers-.*) //p' | sort)
}

# Shows how far something is: on a terminal in one line that goes again, else in a line for each tenth.
# The caller keeps the last tenth, which is -1 at first.
show_progress() { # TEXT TENTH
  if [ -t 2 ]; then
    printf '\r\e[K%s' "$1" >&2
  elif (($2 > tenth)); then
    printf '%s\n' "$1" >&2
  fi
  tenth=$2
}

# Shows how far apt is, and passes on what else it says.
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

# A dead line in apt's sources fails the update, yet the others may have all that is missing.
apt_install() {
  local log
  if ! log=$("${as_root[@]}" bash -c 'set -o pipefail
    exec 3>&1 # here, since sudo would close it
    apt-get update -qq -o APT::Status-Fd=3 2>&1 | tail -n 3
    DEBIAN_FRONTEND=noninteractive apt-get install -y -qq -o APT::Status-Fd=3 --no-install-recommends "$@" 2>&1 |
      tail -n 3' apt "$@" | count_packages); then
    printf '%s\n' "$log" "Could not install: $*" >&2
    exit 1
  fi
}

# Installs what is missing of the named packages; asks for rights only then. Name all of them in one
# call: who has no rights is told what an administrator has to install, and should hear it once.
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
  # The program starts its own database server, so a machine that had no PostgreSQL is kept from
  # getting one that runs all the time.
  if [[ " ${missing[*]} " = *" postgresql-common "* ]]; then
    "${as_root[@]}" install -Dm 644 /dev/stdin /etc/postgresql-common/createcluster.d/vantorel.conf \
      <<<"create_main_cluster = false"
  fi
  apt_install "${missing[@]}"
}

# Counts the steps of a build as they pass, and tells the notes of CMakeLists.txt. Looking whether there is work is no
# step. What was built in the folder is on the disk at the end: a power failure would leave empty files, which pass for
# built ever after.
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

# Lets the next build make everything anew.
forget() { # FOLDER
  rm -f "$1"/{build.ninja,.ninja_log}
  find "$1" -name '*_autogen' -prune -exec rm -r {} +
}

# build FOLDER TARGET [CMAKE OPTION …]; prints a counter while there is work, and what goes wrong.
build() ( # in a shell of its own, whose end runs the trap and lets go of the lock
  local folder=$root/build/$1 target=$2 lock boot
  boot=$(cat /proc/sys/kernel/random/boot_id)
  shift 2
  if [ ! -w "$folder" ] && [ -x "$folder/bin/$target" ]; then # another user's
    echo "Starting what $(stat -c %U "$folder") has built" >&2
    return
  fi
  # After a sudo ./run, even one that was interrupted, the checkout's owner could build no more.
  trap '[ -O "$root" ] || chown -R --reference="$root" "$root/build" 2>/dev/null || true' EXIT
  mkdir -p "$folder"
  # Two builds at once would lose each other's notes of what includes what.
  exec {lock}>>"$folder/log"
  if ! flock -n "$lock"; then
    echo "Waiting for the build that is running here already" >&2
    flock "$lock"
  fi
  # What was being written when the power failed may be empty, and would pass for built.
  if grep -qs "$boot" "$folder/underway"; then
    # Merely interrupted: its files are good, but perhaps not on the disk yet. Only moc's may be empty;
    # without these notes CMake makes those of an unfinished target anew.
    sync -f "$folder"
    find "$folder" -name AutogenUsed.txt -delete
  elif [ -e "$folder/underway" ]; then
    forget "$folder"
  fi
  echo "$boot" >"$folder/underway" || { rm "$folder/underway"; exit 1; } # the disk is full
  # After the clock was set back, what was compiled in the future would hide later changes, and all files
  # from there would be built again and again.
  if [ "$(find "$folder" -name '*.o' -newer "$folder/underway" -print -quit)" ]; then forget "$folder"; fi
  find "$root" "$folder" -mindepth 1 \( -name build -o -name .git \) -prune -o \
    -type f -newer "$folder/underway" -exec touch -c {} + || true
  # An archive dates its files by their last change, which may be older than what was built here before.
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
  # Ninja starts two compilers more than there are processors. Each takes up to 500 MB; where they don't fit into the
  # memory, the system stands still, or ends one of them.
  local fitting=$(($(awk '/^MemAvailable/ { print $2 }' /proc/meminfo) / 500000))
  if ((fitting < $(nproc) + 2)); then
    export CMAKE_BUILD_PARALLEL_LEVEL=${CMAKE_BUILD_PARALLEL_LEVEL:-$((fitting > 0 ? fitting : 1))}
  fi
  local failed=
  NINJA_STATUS='[%f/%t] ' cmake --build "$folder" --target "$target" 2>&1 | tee "$folder/log" |
    count_steps "$folder" || failed=yes
  rm "$folder/underway"
  sync "$folder" 2>/dev/null || true # else a power failure could bring it back; not every file system can
  if [ "$failed" ]; then
    grep -vE '^\[[0-9]+/[0-9]+\] (Building|Automatic|Linking|Generating|Re-checking|Looking)' "$folder/log" >&2
    exit 1
  fi
)
