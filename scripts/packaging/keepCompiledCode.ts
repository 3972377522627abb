import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { sleep } from "@zorvy/utils";
import { makeDocument } from "../../src/main/testing/makeDocument.ts";

/** Time after which each process has cached the compiled code of its start. */
const START_MS = 6000;

/**
 * Starts an installed application with a document, so that its folder contains the cached code, which ordinary users
 * can't write there. The application gets no browser, so it doesn't show a window.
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
