import { fork } from "node:child_process";
import { once } from "node:events";
import { join } from "node:path";
import { build } from "esbuild";
import { expect, onTestFinished, test } from "vitest";
import { temporaryFolder } from "../testing/temporaryFolder.ts";

test("a process whose output reaches nobody any more goes on with its work", async () => {
  const entry = join(temporaryFolder(), "program.cjs");
  const program = `
    import { outliveTerminal } from "./outliveTerminal.ts";
    outliveTerminal();
    let errors = 0;
    process.on("uncaughtException", (error) => console.error(++errors, error));
    process.on("message", () => {
      console.log("a line");
      process.emitWarning("a warning");
      setImmediate(() => process.send(errors));
    });`;
  await build({
    stdin: { contents: program, resolveDir: import.meta.dirname },
    outfile: entry,
    bundle: true,
    platform: "node",
    logLevel: "error",
  });
  const child = fork(entry, { stdio: ["ignore", "pipe", "pipe", "ipc"] });
  onTestFinished(() => void child.kill("SIGKILL"));
  child.stdout!.destroy();
  child.stderr!.destroy();
  for (const _ of ["first", "second"]) {
    child.send("write");
    expect(await once(child, "message")).toEqual([0, undefined]);
  }
});
