/*
 * Starts an application that opens a fake dialog, kills it and waits for the dialog's process to
 * disappear.
 */
import { fork } from "node:child_process";
import { once } from "node:events";
import { chmodSync, existsSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { buildProgram } from "../testing/buildProgram.ts";
import { temporaryFolder } from "../testing/temporaryFolder.ts";

test.skipIf(process.platform !== "linux")("a dialog closes with the application, even if that is killed", async () => {
  const folder = temporaryFolder();
  const [dialog, pid] = [join(folder, "dialog"), join(folder, "pid")];
  // `exec` keeps the process id, so the recorded number belongs to the process that sleeps.
  writeFileSync(dialog, `#!/bin/sh\necho $$ > "${pid}"\nexec sleep 1000`);
  chmodSync(dialog, 0o755);
  const program = `
    import { runDialog } from "./runDialog.ts";
    void runDialog("dialog", []);`;
  const application = fork(await buildProgram(program, import.meta.dirname), {
    env: { ...process.env, PATH: `${folder}:${process.env.PATH}` },
  });
  // Gives false without a file and 0 for an empty one, so polling continues until the id is
  // written.
  const numberOf = () => existsSync(pid) && Number(readFileSync(pid, "utf8"));
  await expect.poll(numberOf).toBeTruthy();
  // SIGKILL can't be caught, so the application has no chance to close the dialog itself.
  application.kill("SIGKILL");
  await once(application, "exit");
  await expect.poll(() => existsSync(`/proc/${numberOf()}/exe`)).toBe(false);
});
