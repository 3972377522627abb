import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { open } from "node:fs/promises";
import { delimiter, join } from "node:path";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { expect, onTestFinished, test, vi } from "vitest";
import { InstallHelper } from "./InstallHelper.ts";

test("a prompt for the password that nobody answers is given up like one that was cancelled", async () => {
  const folder = temporaryFolder();
  const note = join(folder, "prompt");
  writeFileSync(join(folder, "pkexec"), `#!/bin/sh\necho $$ > ${note}\nexec sleep 1000`, { mode: 0o755 });
  vi.stubEnv("PATH", folder + delimiter + process.env.PATH);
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
  while (!vi.getTimerCount() || !existsSync(note) || !readFileSync(note, "utf8")) await nextTurn();
  const prompt = Number(readFileSync(note, "utf8"));
  vi.runAllTimers();
  expect(await starting).toMatchObject({ code: "AUTHORIZATION_CANCELLED" });
  const isThere = () => {
    try {
      return process.kill(prompt, 0);
    } catch {
      return false;
    }
  };
  while (isThere()) await nextTurn();
});
