/*
 * Forks a real worker and closes its channel, to check that sending to a missing parent doesn't
 * end it.
 */
import { fork } from "node:child_process";
import { once } from "node:events";
import { expect, test } from "vitest";
import { buildProgram } from "../testing/buildProgram.ts";

test("a worker finishes its work even if the main process has ended", async () => {
  const program = `
    import { workerParent } from "./workerParent.ts";
    workerParent.on("disconnect", () => {
      workerParent.postMessage("still working");
      setTimeout(() => process.exit(7), 50);
    });
    workerParent.postMessage("ready");`;
  const child = fork(await buildProgram(program, import.meta.dirname), {
    stdio: ["ignore", "ignore", "ignore", "ipc"],
  });
  // The program subscribes before it sends "ready", so the disconnection can't come too early to
  // be heard.
  await once(child, "message");
  child.disconnect();
  expect(await once(child, "exit")).toEqual([7, null]);
});
