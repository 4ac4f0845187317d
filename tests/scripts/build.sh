#!/usr/bin/env bash
# Starts ./run with a small program in place of the real one, in folders that are copied and moved,
# and lets it install packages through an apt whose update always fails, or without any rights.
set -eu
home=$(mktemp -d)
trap 'rm -rf "$home"' EXIT
sources=$(realpath "$(dirname "$0")/../..")
mkdir "$home"/{bin,norights,stopped,nomemory,tmp,first}
cp -r "$sources"/{run,scripts,pic} "$home/first"
cd "$home"
export PATH=$home/bin:$PATH TMPDIR=$home/tmp HOME=$home
unset XDG_DATA_HOME CXXFLAGS CMAKE_BUILD_PARALLEL_LEVEL

cat >bin/apt-get <<'END'
#!/bin/sh
case "$*" in
  update*) echo "E: a dead line" && exit 100 ;;
  *unknown*) echo "E: no such package" && exit 100 ;;
esac
echo "pmstatus:known:43.2100:Unpacking known" >&3
END
printf '#!/bin/sh\necho "$@"\n' >bin/busctl # in place of the desktop's notices
cat >bin/sudo <<'END'
#!/bin/sh
if [ "$1" = -n ]; then shift; fi
exec "$@"
END
echo 'echo 1000' >norights/id
echo 'exit 1' >norights/sudo
echo "$(command -v dpkg-query) \"\$@\" | grep -vE ' (postgresql.*|openssl)$'" >norights/dpkg-query
echo 'sleep 0.2; kill -INT 0' >stopped/cmake # Ctrl+C, once bash waits: before that it can hang
echo 'echo 100000' >nomemory/awk # free memory in kB
cat >first/moc <<'END'
#!/bin/sh
shift $(($# - 2)) # … -o FILE HEADER
cp "$2" "$1"
END
chmod +x bin/* norights/* stopped/* nomemory/* first/moc

printf 'class window\n  Q_OBJECT\n' >first/window.h
cat >first/CMakeLists.txt <<'END'
cmake_minimum_required(VERSION 3.25)
project(small LANGUAGES NONE)
set(QT_VERSION_MAJOR 6)
message("Note: a newer Qt")
add_library(window OBJECT window.h)
set_target_properties(window PROPERTIES LINKER_LANGUAGE CXX AUTOMOC ON AUTOMOC_EXECUTABLE ${CMAKE_SOURCE_DIR}/moc)
add_custom_command(OUTPUT built DEPENDS ${CMAKE_SOURCE_DIR}/trade COMMAND cp ${CMAKE_SOURCE_DIR}/trade built VERBATIM)
add_custom_target(trade DEPENDS built VERBATIM
    COMMAND mkdir busy COMMAND sleep 0.2 COMMAND rmdir busy # fails if two build at once
    COMMAND ${CMAKE_COMMAND} -E copy built bin/trade)
add_dependencies(trade window_autogen)
END

failed=0
expect() { # WHAT EXPECTED ACTUAL
  if [ "$2" != "$3" ]; then
    printf '%s\n  expected: %s\n  actual:   %s\n' "$@"
    failed=1
  fi
}
program() { printf '#!/bin/sh\necho "%s"\n' "$1" >"$1/trade" && chmod +x "$1/trade"; }
last() { "$@" 2>&1 | tail -n 1; }

program first
ln -s first linked
expect "a new folder, entered through a link" "Note: a newer Qt first" \
  "$(cd linked && ./run 2>&1 | sed -n '/^Note/p; $p' | xargs)"
expect "the same again, which needs no preparation" first "$(cd linked && ./run 2>&1)"
cp -a first "second (50%)"
program "second (50%)"
expect "a copied folder" "second (50%)" "$(last "second (50%)/run")"
expect "what the desktop's menu starts then" "second (50%)" \
  "$(sh -c "$(sed -n 's/^Exec=//p' .local/share/applications/vantorel.desktop)")"
sed 's/libc\.so/libc.no/' "$(type -P true)" >.local/share/vantorel/trade
expect "what it says to do once an upgrade has removed a library" ./run \
  "$(sh .local/share/vantorel.sh 2>/dev/null | grep -o '\./run')"
echo entered >first/build/release/bin/demo
mv first third
program third
ln -s ../third/run bin/link
expect "a moved folder, started through a link" third "$(last bin/link)"
expect "the demo company there" entered "$(cat third/build/release/bin/demo)"
expect "two builds at once" "third third" "$({ last third/run & last third/run; wait; } | xargs)"
: >third/build/release/built
echo "another start of the machine" >third/build/release/underway
expect "a build in which the power failed" third "$(last third/run)"
interrupted() { cat /proc/sys/kernel/random/boot_id >third/build/release/underway; }
interrupted
expect "a build that was interrupted, which needs no preparation" third "$(third/run 2>&1)"
touch third/window.h
moc=$(echo third/build/release/window_autogen/*/moc_window.cpp)
: >"$moc"
interrupted
expect "a build that was interrupted while moc wrote" "third class window" "$(last third/run) $(head -n 1 "$moc")"
touch -d tomorrow third/build/release/{built,window.o}
sed -i -E 's/^([0-9]+\t[0-9]+\t)[0-9]+/\19000000000000000000/' third/build/release/.ninja_log
sed -i 's/third/changed/' third/trade
expect "a change after a build in the future" changed "$(last third/run)"
expect "the same again, which needs no preparation" changed "$(third/run 2>&1)"
printf '#!/bin/sh\necho "$@"\n' >third/trade
touch -d yesterday .local/share/applications/vantorel.desktop
expect "what opens without a file, as by the icon" --chosen "$(last third/run)"
expect "a file that is named" "a company.vtd" "$(last third/run "a company.vtd")"
expect "a file that is double-clicked" "--chosen a company.vtd" "$(sh .local/share/vantorel.sh "a company.vtd")"
expect "the menu's entry, which a desktop may have dropped" written \
  "$(find .local/share/applications/vantorel.desktop -mmin -60 -printf written)"
program third
touch -d yesterday third/trade
expect "an update unpacked from an archive, older than the last build" third "$(last third/run)"
expect "the same again, which builds nothing" third "$(third/run 2>&1)"
touch -d tomorrow third/CMakeLists.txt
expect "a file from the future" third "$(last third/run)"
(trap '' XFSZ && ulimit -f 0 && third/run) >full 2>&1 || true
expect "a disk that was full, which needs no preparation" third "$(third/run 2>&1)"

other=env
if [ "$(id -u)" -eq 0 ]; then
  chown nobody third
  third/run >/dev/null
  expect "the owner of a folder in which root has built once" nobody "$(stat -c %U third/build/release/bin/trade)"
  rm third/build/release/log
  PATH=$home/stopped:$PATH setsid -w third/run || true
  expect "its owner after Ctrl+C" nobody "$(stat -c %U third/build/release/log)"
  other="setpriv --bounding-set=-dac_override" # without root's right to write everywhere
fi
chmod a-w third/build/release
expect "a program that another user has built" third "$(last $other third/run)"
chmod u+w third/build/release

mkdir strict
cp -r "$sources"/{run,test,scripts,pic,.ci} strict
echo 'int main() { int unused; }' >strict/main.cpp
cat >strict/CMakeLists.txt <<'END'
cmake_minimum_required(VERSION 3.25)
project(small LANGUAGES CXX)
add_compile_options(-Wall)
add_executable(trade main.cpp)
enable_testing()
add_test(NAME passes COMMAND true)
END
passes() { if "$@" >/dev/null 2>&1; then echo yes; else echo no; fi; }
expect "a warning, which only .ci/run refuses, whatever was built before" "no yes yes no" \
  "$(for command in .ci/run test "test --sanitize" .ci/run; do passes strict/$command; done | xargs)"

mkdir large
cp -r "$sources"/{run,scripts,pic} large
cat >large/CMakeLists.txt <<'END'
cmake_minimum_required(VERSION 3.25)
project(small LANGUAGES NONE)
foreach(part one two)
  add_custom_command(OUTPUT ${part} VERBATIM
    COMMAND mkdir busy COMMAND sleep 0.2 COMMAND rmdir busy # fails if two are built at once
    COMMAND ${CMAKE_COMMAND} -E touch ${part})
endforeach()
add_custom_target(trade DEPENDS one two COMMAND mkdir bin COMMAND ln -s /bin/true bin/trade VERBATIM)
END
expect "a build where memory is short" yes "$(PATH=$home/nomemory:$PATH passes large/run)"

need() { bash -c '. third/scripts/build.sh && need "$1"' third/run "$1" 2>&1; }
expect "packages from apt's other sources" 0 "$(need known >/dev/null && echo 0)"
expect "how far they are" "Installing: 43 %" "$(last need known)"
expect "packages that no source has" "E: a dead line E: no such package" "$(need unknown | grep ^E: | xargs)"
expect "packages that an administrator has to install" "openssl postgresql postgresql-common" \
  "$(PATH=$home/norights:$PATH last third/run --network server </dev/null | sed 's/.*: //')"
expect "files left behind" "" "$(ls tmp)"
exit $failed
