/**
 * Returns the script that starts the installed application. If the application fails during an interrupted update, the
 * script starts the coordinator, because a broken version can't finish the update itself. It only needs a shell and the
 * standard programs of Debian.
 */
export function launcherText(name: string, home = `/opt/${name}`): string {
  return `#!/bin/sh
home='${home}'
data="\${XDG_CONFIG_HOME:-$HOME/.config}/${name}"

# Prints the folder of an update that has no result yet or has left the application damaged.
unfinished() {
  for operation in "$data"/updater/operations/????????-????-????-????-????????????; do
    result=$operation/result.json
    if [ -e "$operation/request.json" ] && { ! [ -e "$result" ] || grep -q REPAIR_REQUIRED "$result"; }; then
      echo "$operation"
      return
    fi
  done
  return 1
}

# The coordinator identifies the version it tests by its process ID, so the process must not change here.
case "$*" in *--zorvy-updater-*) exec "$home/node" "$home/dist/main/main.js" "$@" ;; esac
unfinished > /dev/null ||
  exec perl "$home/start-with-browser.pl" "$data/browser/next-start" "$home/node" "$home/dist/main/main.js" "$@"

"$home/node" "$home/dist/main/main.js" "$@" && exit
status=$?
operation=$(unfinished) || exit $status
request=$operation/request.json
digest=$(sha256sum "$request" | cut -c 1-64)
coordinator=$(sed -n 's/.*"coordinatorSha256":"\\([0-9a-f]\\{64\\}\\)".*/\\1/p' "$request")
# The coordinator opens these files when it has finished.
ZORVY_REQUESTED_DOCUMENT=$(for file; do [ -f "$file" ] && realpath -- "$file"; done)
export ZORVY_REQUESTED_DOCUMENT
exec "$home/node" "$data/updater/bin/$coordinator/update-coordinator" "$data" "\${operation##*/}" "$digest"
`;
}
