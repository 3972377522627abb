/*
 * Forks two real processes to check that the exit event tells an exceeded heap limit from any
 * other violent end.
 */
import { expect, test } from "vitest";
import { buildProgram } from "../testing/buildProgram.ts";
import { forkWorker } from "./forkWorker.ts";

test("a worker that exceeds its memory limit ends, and the reason is reported", async () => {
  // Keeps the engine's error output out of the test results.
  const hoard = `
    import { closeSync } from "node:fs";
    closeSync(2);
    const hoard = [];
    for (;;) hoard.push(new Array(1000).fill({}));`;
  const end = async (program: string) => {
    const entry = await buildProgram(program, import.meta.dirname);
    const worker = forkWorker(entry, [], { serviceName: "Test", maxMegabytes: 16 });
    return new Promise((resolve) => worker.on("exit", resolve));
  };
  // V8 aborts the first process, which ends with SIGABRT or code 134. SIGKILL is neither of them.
  expect(await Promise.all([end(hoard), end("process.kill(process.pid, 'SIGKILL')")])).toEqual([true, false]);
});
