import { dirname, join, parse } from "node:path";
import type { CapturedSnapshot } from "@zorvy/desktop-ipc";
import { userFiles } from "@zorvy/desktop-shell";
import type { FileErrorCode, FileOperationError, FileResult } from "@zorvy/files";
import { err, ok } from "@zorvy/utils";
import { autoRecoverManager } from "../../AutoRecoverManager/AutoRecoverManager.ts";
import { recoveryKey, resolveRecoverySource } from "../../AutoRecoverManager/RecoveryCopy.ts";
import type { SaveTargetGuard } from "../../WindowManager/EditedDocument.ts";
import type { ZorvyDialog } from "../../ZorvyDialog.ts";
import type { ConvertedDocument } from "../conversion/ConvertedDocument.ts";
import type { FileRecoveryController } from "../recovery/FileRecoveryController.ts";
import type { State } from "../State.ts";
import { externalChangeDialog, findExternalChange } from "./externalChange.ts";
import { missingFileTitle } from "./missingFileTitle.ts";
import { overwriteDocument } from "./overwriteDocument.ts";

export type SaveOutcome =
  { type: "saved"; bytesWritten: number } | { type: "cancelled" } | { type: "failed"; error: FileOperationError };

export interface DocumentSave {
  state: State;
  document: ConvertedDocument;
  dialog: ZorvyDialog;
  /** Recovery copies continue until the user has chosen the file. */
  recovery: Pick<FileRecoveryController, "save">;
  guardSaveTarget: SaveTargetGuard;
  captured: CapturedSnapshot;
  /** The version of the document that was captured. */
  version: number;
  /** Whether the user chooses a new file. */
  asNewFile: boolean;
  /** Called before the user is asked whether or where to save, and again after the choice. */
  onQuestion: (isOpen: boolean) => void;
}

/** Log messages for files that can't be written. */
const REFUSALS: Readonly<Partial<Record<FileErrorCode, string>>> = {
  PATH_TOO_LONG: "Path too long",
  INVALID_PATH: "Invalid filename",
  PERMISSION_DENIED_WRITE: "Save target is not writable",
};

/** Writes a captured document into its file, or into one that the user chooses. */
export async function saveDocument(save: DocumentSave): Promise<SaveOutcome> {
  const target = await chooseTarget(save);
  if (!target.ok) return { type: "failed", error: target.error };
  const path = target.payload;
  if (path === undefined) return { type: "cancelled" };
  const outcome = await save.guardSaveTarget(path, () => save.recovery.save(() => write(save, path)));
  if (outcome.type === "failed") save.state.refusedTarget = path;
  return outcome;
}

/** Returns the path to save to, or `undefined` if the save was cancelled. */
async function chooseTarget(save: DocumentSave): Promise<FileResult<string | undefined>> {
  const question = await findQuestion(save);
  if (!question.ok) return question;
  if (!question.payload) return ok(save.state.path);
  save.onQuestion(true);
  return ok(await question.payload().finally(() => save.onQuestion(false)));
}

/**
 * Returns the dialog that is needed before the save, or `undefined` if none is. The dialog returns the same as
 * `chooseTarget`.
 */
async function findQuestion({
  state,
  dialog,
  asNewFile,
}: DocumentSave): Promise<FileResult<(() => Promise<string | undefined>) | undefined>> {
  const { path, context, filename } = state;
  if (asNewFile || state.isBlank) {
    const proposed = state.refusedTarget ?? (state.isBlank ? proposeSavePath(state) : path);
    return ok(() => dialog.getPathForLocalFile(context, proposed));
  }
  const change = await findExternalChange(path, state.contents);
  if (!change.ok) return err(change.error.withContext({ operation: "write" }));
  // The user has only pressed "Save", so the dialog explains why a file must be chosen.
  if (change.payload === "lost") return ok(() => dialog.getPathForLocalFile(context, path, missingFileTitle(filename)));
  if (change.payload === "none") return ok();
  state.noteExternalChange();
  return ok(async () => {
    const answer = await dialog.show({ ...externalChangeDialog(), leavesFocus: "ifWriting" });
    if (answer === "DESTRUCTIVE") return path;
    return answer === "SAVE_AS" ? dialog.getPathForLocalFile(context, await findFreeName(path)) : undefined;
  });
}

/** Returns an unused path for a copy next to the file, such as "Report (2).docx". */
async function findFreeName(path: string): Promise<string> {
  const { dir, name, ext } = parse(path);
  for (let number = 2; ; number++) {
    const free = join(dir, `${name} (${number})${ext}`);
    if ((await userFiles.isMissing(free)) !== false) return free;
  }
}

/** A restored copy is proposed in the folder of its original file. */
export function proposeSavePath({ filename, restored }: State): string {
  const source = restored?.metadata.source;
  return source?.kind === "file" ? join(dirname(source.path), filename) : filename;
}

async function write(save: DocumentSave, path: string): Promise<SaveOutcome> {
  const { state, document, captured, version, asNewFile } = save;
  const additional = { path, mode: asNewFile ? "save-as" : "save" };
  state.logger.info("Starting save operation", "desktop", { additional });
  const possible = await userFiles.ask("checkTarget", path);
  if (!possible.ok) {
    const { error } = possible;
    state.logger.info(REFUSALS[error.code] ?? "Save target can't be used", "desktop", { error });
    return { type: "failed", error };
  }
  const mayOnlyOverwrite = await userFiles.ask("mayOnlyOverwrite", path);
  if (!mayOnlyOverwrite.ok) return { type: "failed", error: mayOnlyOverwrite.error };
  // Changes made while the user chose the file are in its recovery copy, but not in this save.
  const isLatest = state.changeVersion === version;
  const digestPath = autoRecoverManager.store.savedDigestPath(recoveryKey(await resolveRecoverySource(path)));
  const saved = mayOnlyOverwrite.payload
    ? await overwriteDocument(state, document, path, captured)
    : await document.save(path, captured, isLatest ? digestPath : undefined);
  if (!saved.ok) return { type: "failed", error: saved.error };
  const { bytesWritten, contents } = saved.payload;
  state.commitSave(path, contents, version);
  return { type: "saved", bytesWritten };
}
