/*
 * Runs InstallHelper.start against a fake pkexec that never answers, and lets the prompt limit
 * expire on a fake clock. The start must fail as cancelled, the prompt's process must end, and the
 * output pipe must close although a background process still holds it.
 */
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { open } from "node:fs/promises";
import { delimiter, join } from "node:path";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { expect, onTestFinished, test, vi } from "vitest";
import { InstallHelper } from "./InstallHelper.ts";

test("an unanswered password prompt is treated as cancelled", async () => {
  const folder = temporaryFolder();
  const note = join(folder, "prompt");
  const over = join(folder, "over");
  const closed = join(folder, "closed");
  // The prompt leaves a process that records when its output is closed.
  const remainder = `trap "" PIPE; until [ -e ${over} ]; do sleep 0.1; done; while echo; do sleep 0.1; done; : > ${closed}`;
  // Because of exec, the noted process ID stays that of the prompt which start kills.
  const prompt = `#!/bin/sh\n(${remainder}) 2> /dev/null &\necho $$ > ${note}\nexec sleep 1000`;
  writeFileSync(join(folder, "pkexec"), prompt, { mode: 0o755 });
  vi.stubEnv("PATH", folder + delimiter + process.env.PATH);
  // setImmediate stays real, so that the loops below can wait for actual processes.
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  const lock = await open(join(folder, "lock"), "a");
  onTestFinished(() => {
    vi.unstubAllEnvs();
    vi.useRealTimers();
    return lock.close();
  });
  const options = { home: folder, lock, pathOf: () => "", keepOutput: async () => {} };
  const starting = InstallHelper.start(options).catch((error) => error);
  const nextTurn = () => new Promise(setImmediate);
  // The shell creates the note before filling it. An empty one would give process ID 0, which
  // means the test's own process group.
  while (!vi.getTimerCount() || !existsSync(note) || !readFileSync(note, "utf8")) await nextTurn();
  const pid = Number(readFileSync(note, "utf8"));
  vi.runAllTimers();
  expect(await starting).toMatchObject({ code: "AUTHORIZATION_CANCELLED" });
  const isThere = () => {
    try {
      return process.kill(pid, 0);
    } catch {
      return false;
    }
  };
  // Only now does the remainder write. With SIGPIPE ignored, its echo fails on the closed pipe,
  // and it lives on to create the other file.
  writeFileSync(over, "");
  while (isThere() || !existsSync(closed)) await nextTurn();
});
