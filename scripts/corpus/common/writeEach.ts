import { copyFileSync, mkdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import { DrivenApplication, type DrivenWindow } from "@zorvy/main/testing";
import { err, type Result } from "@zorvy/utils";
import { findDocuments } from "./findDocuments.ts";

type Write = (application: DrivenApplication, window: DrivenWindow, path: string) => Promise<Result<undefined, string>>;

/**
 * Opens each selected text document of a folder in the running application, and calls `write` to create a file in
 * another folder. Without an `extension`, also opens workbooks and keeps the extension of each file. `kinds` is a
 * custom pattern for file names.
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
    // Opens a copy, so that the original never changes.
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
