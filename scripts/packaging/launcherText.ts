/**
 * The command that starts an installed copy. A version that is broken can't bring an update to its end that was
 * interrupted, so this lets the coordinator go on when the application fails meanwhile. Its user starts it with no more
 * than a shell and the programs that every Debian has.
 */
export function launcherText(name: string, home = `/opt/${name}`): string {
  return `#!/bin/sh
home='${home}'
data="\${XDG_CONFIG_HOME:-$HOME/.config}/${name}"

# Answers the folder of an operation that has no result, or has left the application damaged.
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

# The coordinator knows the version that it tries by its process.
case "$*" in *--zorvy-updater-*) exec "$home/node" "$home/dist/main/main.js" "$@" ;; esac
unfinished > /dev/null ||
  exec perl "$home/start-with-browser.pl" "$data/browser/next-start" "$home/node" "$home/dist/main/main.js" "$@"

"$home/node" "$home/dist/main/main.js" "$@" && exit
status=$?
operation=$(unfinished) || exit $status
request=$operation/request.json
digest=$(sha256sum "$request" | cut -c 1-64)
coordinator=$(sed -n 's/.*"coordinatorSha256":"\\([0-9a-f]\\{64\\}\\)".*/\\1/p' "$request")
# It opens these in the end.
ZORVY_REQUESTED_DOCUMENT=$(for file; do [ -f "$file" ] && realpath -- "$file"; done)
export ZORVY_REQUESTED_DOCUMENT
exec "$home/node" "$data/updater/bin/$coordinator/update-coordinator" "$data" "\${operation##*/}" "$digest"
`;
}
