/*
 * Runs the real setup script in temporary clones, where a shell script found first in PATH
 * replaces npm and logs its first argument. The log shows how often npm ran, and whether it could
 * finish its work before the setup ended.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { cpSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { expect, test } from "vitest";

/**
 * Creates a clone without packages. Returns a function that runs its setup with a script in place of npm, and the log
 * of that script.
 */
function freshClone(npm: string) {
  const root = temporaryFolder();
  // The setup derives the project's folder from its own path, so a copy works on the clone and not
  // on this project.
  for (const file of ["setup.mjs", "checkNode.mjs", "build/withBuildLock.mjs"])
    cpSync(join("scripts", file), join(root, "scripts", file));
  writeFileSync(join(root, "package-lock.json"), "{}");
  mkdirSync(join(root, "bin"));
  writeFileSync(join(root, "bin/npm"), `#!/bin/sh\necho "$1" >> log\n${npm}`, { mode: 0o755 });
  const env = { ...process.env, PATH: `${join(root, "bin")}:${process.env.PATH}` };
  return {
    // A detached process leads its own group, so a test can signal the setup and its npm together
    // without reaching the test runner.
    start: () => spawn(process.execPath, [join(root, "scripts/setup.mjs")], { env, detached: true }),
    log: () => readFileSync(join(root, "log"), "utf8").split("\n").slice(0, -1),
  };
}

test.skipIf(process.platform === "win32")("two concurrent first starts install the packages only once", async () => {
  // The pause lets the second start arrive during the installation. The folder is needed because
  // the setup writes its stamp there.
  const clone = freshClone("sleep 1; mkdir node_modules");
  const ends = await Promise.all([clone.start(), clone.start()].map((setup) => once(setup, "close")));
  expect(ends.map(([status]) => status)).toEqual([0, 0]);
  expect(clone.log()).toEqual(["ci"]);
});

test.skipIf(process.platform === "win32")("an interrupted installation ends after npm has cleaned up", async () => {
  const clone = freshClone("trap 'sleep 1; echo cleaned >> log; exit 1' INT; echo ready; while :; do sleep 0.1; done");
  const setup = clone.start();
  // A signal before this word could reach npm before its trap is set.
  for await (const text of setup.stdout) if (String(text).includes("ready")) break;
  // Interrupts the whole process group, including npm, like Ctrl+C in a terminal.
  process.kill(-setup.pid!, "SIGINT");
  await once(setup, "exit");
  // If the setup ended at once instead of waiting for npm, "cleaned" would still be missing here.
  expect(clone.log()).toEqual(["ci", "cleaned"]);
});
