import { copyFileSync, mkdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import { DrivenApplication, type DrivenWindow } from "@zorvy/main/testing";
import { err, type Result } from "@zorvy/utils";
import { findDocuments } from "./findDocuments.ts";

type Write = (application: DrivenApplication, window: DrivenWindow, path: string) => Promise<Result<undefined, string>>;

/**
 * Lets the running application open each wanted text document of a folder, and write a file of it into another one.
 * Without an extension for those files it takes workbooks too, and each keeps its own. `kinds` are the names that it
 * takes instead.
 */
export async function writeEach(
  [from, to, ...wanted]: string[],
  extension: string | undefined,
  write: Write,
  kinds = extension ? undefined : /\.(docx|xlsx)$/i,
): Promise<void> {
  if (!from || !to) throw new Error("expected: FROM TO [NAME...]");
  mkdirSync(to, { recursive: true });
  const application = await DrivenApplication.start();
  for (const name of findDocuments(from, wanted, kinds)) {
    const target = join(to, extension ? name.replace(/\.\w+$/, extension) : name);
    rmSync(target, { force: true });
    // Whatever the application does, the original stays as it is.
    const copy = join(application.folder, name);
    copyFileSync(join(from, name), copy);
    const opened = await application.open(copy);
    if (!opened.ok) {
      console.log(`refused  ${name}: ${opened.error}`);
      continue;
    }
    const written = await write(application, opened.payload, target).catch((error) => err(String(error)));
    console.log(written.ok ? `written  ${name}` : `FAILED   ${name}: ${written.error}`);
    if (!written.ok) process.exitCode = 1;
    await opened.payload.close();
  }
}
