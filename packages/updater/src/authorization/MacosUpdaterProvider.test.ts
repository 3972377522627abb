/*
 * Runs the provider on a temporary bundle in which a shell script plays the program that talks to
 * the daemon, and a list supplies the successive statuses of the system. The table of cases
 * compares the resulting authorisation and, through `done`, the order of registrations and waits.
 * No daemon is needed, and no time is spent on the delays.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { expect, test } from "vitest";
import { type DaemonStatus, MacosUpdaterProvider } from "./MacosUpdaterProvider.ts";

const ACCEPTED = `echo '{"command":"probe","status":"enabled"}'`;
/**
 * Exit code 65 counts as a rejection only with a valid answer. The "silent" case exits with 65 but
 * prints nothing, so the provider doesn't retry.
 */
const REJECTED = `echo '{"command":"probe","status":"unavailable"}'; exit 65`;

// The last column lists registrations and waits in milliseconds. In the case with the third look,
// the first status leads to `register`, and the other three are read after waits of 100, 200 and
// 400.
test.each<[string, string, DaemonStatus[], string, string[]]>([
  ["allowed long ago", ACCEPTED, ["enabled"], "enabled", []],
  ["not allowed", ACCEPTED, ["requires-approval"], "approvalRequired", []],
  ["rejected twice", REJECTED, ["enabled", "enabled"], "unavailable", ["10000"]],
  ["withdrawn after it was rejected", REJECTED, ["enabled", "requires-approval"], "approvalRequired", ["10000"]],
  ["silent", "exit 65", ["enabled"], "unavailable", []],
  ["answering another question", ACCEPTED.replace("probe", "openSettings"), ["enabled"], "unavailable", []],
  [
    "registered, and allowed at the third look",
    ACCEPTED,
    ["not-registered", "not-registered", "not-registered", "enabled"],
    "enabled",
    ["register", "100", "200", "400"],
  ],
  [
    "left by another copy",
    ACCEPTED,
    ["not-found", "not-registered", "requires-approval"],
    "approvalRequired",
    ["unregister", "register", "100"],
  ],
])("a daemon that is %s gives the expected authorisation", async (_, script, statuses, kind, steps) => {
  const { provider, done } = makeProvider(script, statuses);
  expect(await provider.authorize()).toEqual({ kind });
  expect(done).toEqual(steps);
});

test("no daemon is contacted on other systems, or if its files are missing", async () => {
  const resourcesPath = join(temporaryFolder(), "Contents/Resources");
  const elsewhere = new MacosUpdaterProvider({ resourcesPath, platform: "linux" });
  expect([await elsewhere.authorize(), await elsewhere.openSettings()]).toEqual([{ kind: "enabled" }, false]);
  // The property list is missing, so the check before `unregister` fails and `done` stays empty.
  const { provider, done } = makeProvider(ACCEPTED, ["not-found"], false);
  expect(await provider.authorize()).toEqual({ kind: "unavailable" });
  expect(done).toEqual([]);
  // The script accepts only if it receives the command and then the property list's name. Opening
  // the settings reads no status, so the list is empty.
  const opened = makeProvider(
    `[ "$1 $2" = "openSettings daemon.plist" ] && ${ACCEPTED.replace("probe", "openSettings")}`,
    [],
  );
  expect(await opened.provider.openSettings()).toBe(true);
});

/** `script` replaces the program that talks to the daemon; `statuses` are the successive responses of the system. */
function makeProvider(script: string, statuses: DaemonStatus[], hasFiles = true) {
  const contents = join(temporaryFolder(), "Contents");
  const write = (path: string, text: string) => {
    mkdirSync(dirname(join(contents, path)), { recursive: true });
    // The provider starts one of these files and requires execute permission on another.
    writeFileSync(join(contents, path), text, { mode: 0o755 });
  };
  write("Helpers/Updater.app/Contents/MacOS/updater-provider", `#!/bin/sh\n${script}\n`);
  write("Resources/updater/install-helper", "");
  if (hasFiles) write("Library/LaunchDaemons/daemon.plist", "");
  const done: string[] = [];
  const note = (step: string) => async () => void done.push(step);
  const provider = new MacosUpdaterProvider({
    resourcesPath: join(contents, "Resources"),
    bundleName: "Updater.app",
    daemonPlistName: "daemon.plist",
    service: { status: async () => statuses.shift()!, register: note("register"), unregister: note("unregister") },
    platform: "darwin",
    wait: (milliseconds) => note(String(milliseconds))(),
  });
  return { provider, done };
}
