import { basename } from "node:path";
import type { CapturedSnapshot, SavedFile } from "@zorvy/desktop-ipc";
import { userFiles } from "@zorvy/desktop-shell";
import type { FileResult } from "@zorvy/files";
import { ok, unwrap } from "@zorvy/utils";
import { autoRecoverManager } from "../../AutoRecoverManager/AutoRecoverManager.ts";
import { formatOfKind, resolveRecoverySource } from "../../AutoRecoverManager/RecoveryCopy.ts";
import type { ConvertedDocument } from "../conversion/ConvertedDocument.ts";
import type { State } from "../State.ts";

/**
 * Saves a document into a file that can't be replaced, but can be overwritten. The document is first written as a
 * recovery copy, which the next start offers if the application is killed during the save. A successful save removes
 * it.
 */
export async function overwriteDocument(
  { kind }: Pick<State, "kind">,
  document: Pick<ConvertedDocument, "checkCopy" | "writeCopy" | "takeCopyAsSaved">,
  path: string,
  captured: CapturedSnapshot,
): Promise<FileResult<SavedFile>> {
  const source = await resolveRecoverySource(path);
  let written!: FileResult<SavedFile>;
  const copied = await autoRecoverManager.store.write(
    { version: 1, source, format: formatOfKind[kind], displayName: basename(path), createdAt: Date.now() },
    (copy) => document.checkCopy(copy),
    async (copy, options) => (written = await document.writeCopy(copy, captured, options)),
  );
  if (!copied.ok) return copied;
  const version = await userFiles.ask("overwrite", path, copied.payload.path);
  if (!version.ok) return version;
  const { contents, ...saved } = unwrap(written);
  await document.takeCopyAsSaved(copied.payload.path);
  return ok({ ...saved, contents: { ...contents, version: version.payload } });
}
