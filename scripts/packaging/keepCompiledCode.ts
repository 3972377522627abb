import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { sleep } from "@zorvy/utils";
import { makeDocument } from "../../src/main/testing/makeDocument.ts";

/** By then each process has kept the code that its start has compiled. */
const START_MS = 6000;

/**
 * Starts an application with a document, so that its folder gets the compiled code that an ordinary user can't leave
 * there. It has no browser then, and shows nothing.
 */
export async function keepCompiledCode(node: string, main: string): Promise<void> {
  const folder = await mkdtemp(join(tmpdir(), "zorvy-start-"));
  const document = join(folder, "document.docx");
  await writeFile(document, makeDocument(["Text"]));
  const application = spawn(node, [main, document], {
    env: {
      PATH: process.env.PATH,
      HOME: folder,
      XDG_CONFIG_HOME: folder,
      XDG_DATA_HOME: folder,
      TMPDIR: folder,
      DISPLAY: "none:0",
      ZORVY_BROWSER: "/bin/false",
      ZORVY_UNPACKAGED: "1",
    },
    stdio: "ignore",
  });
  const ended = once(application, "exit");
  await Promise.race([ended, sleep(START_MS)]);
  application.kill("SIGKILL");
  await ended;
  await rm(folder, { recursive: true, force: true, maxRetries: 5 });
}
