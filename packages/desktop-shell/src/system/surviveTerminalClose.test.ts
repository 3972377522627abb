/*
 * Forks a built program, closes the reading ends of its output pipes and asks it over the IPC
 * channel how many uncaught exceptions its writes have caused.
 */
import { fork } from "node:child_process";
import { once } from "node:events";
import { expect, onTestFinished, test } from "vitest";
import { buildProgram } from "../testing/buildProgram.ts";

test("a process continues to work after its output was closed", async () => {
  // The count is sent from setImmediate, so that errors from the writes have a chance to arrive
  // first.
  const program = `
    import { surviveTerminalClose } from "./surviveTerminalClose.ts";
    surviveTerminalClose();
    let errors = 0;
    process.on("uncaughtException", (error) => console.error(++errors, error));
    process.on("message", () => {
      console.log("a line");
      process.emitWarning("a warning");
      setImmediate(() => process.send(errors));
    });`;
  const child = fork(await buildProgram(program, import.meta.dirname), { stdio: ["ignore", "pipe", "pipe", "ipc"] });
  onTestFinished(() => void child.kill("SIGKILL"));
  child.stdout!.destroy();
  child.stderr!.destroy();
  for (const _ of ["first", "second"]) {
    child.send("write");
    // The array holds the arguments of the event: the count and the handle, which is undefined
    // because none was sent.
    expect(await once(child, "message")).toEqual([0, undefined]);
  }
});
