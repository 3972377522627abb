import { basename, dirname, join } from "node:path";
import type { CapturedSnapshot } from "@zorvy/desktop-ipc";
import {
  checkFileName,
  checkParentPermissions,
  checkPathLength,
  checkPermissions,
  FileOperationError,
  type FileResult,
  FileSystem,
  mayOnlyOverwrite,
} from "@zorvy/files";
import { err } from "@zorvy/utils";
import type { SaveTargetGuard } from "../../WindowManager/EditedDocument.ts";
import type { ZorvyDialog } from "../../ZorvyDialog.ts";
import type { ConvertedDocument } from "../conversion/ConvertedDocument.ts";
import type { FileRecoveryController } from "../recovery/FileRecoveryController.ts";
import type { State } from "../State.ts";
import { externalChangeQuestion, hasChangedOutside } from "./externalChange.ts";
import { lostFileTitle } from "./lostFileTitle.ts";
import { overwriteDocument } from "./overwriteDocument.ts";

export type SaveOutcome =
  { type: "saved"; bytesWritten: number } | { type: "cancelled" } | { type: "failed"; error: FileOperationError };

export interface DocumentSave {
  state: State;
  document: ConvertedDocument;
  dialog: ZorvyDialog;
  /** Copies go on until the user has chosen the file. */
  recovery: Pick<FileRecoveryController, "save">;
  guardSaveTarget: SaveTargetGuard;
  captured: CapturedSnapshot;
  /** The state of the document that was captured. */
  version: number;
  /** Whether the user wants to choose the file. */
  asNewFile: boolean;
  /** Told before the user is asked where to save, or whether to, and again after the answer. */
  onQuestion: (isOpen: boolean) => void;
}

/** Writes a captured document into its file, or into the one that the user chooses. */
export async function saveDocument(save: DocumentSave): Promise<SaveOutcome> {
  const path = await chooseTarget(save);
  if (path === undefined) return { type: "cancelled" };
  const outcome = await save.guardSaveTarget(path, () => save.recovery.save(() => write(save, path)));
  if (outcome.type === "failed") save.state.refusedTarget = path;
  return outcome;
}

async function chooseTarget(save: DocumentSave): Promise<string | undefined> {
  const question = await findQuestion(save);
  if (!question) return save.state.path;
  save.onQuestion(true);
  return question().finally(() => save.onQuestion(false));
}

/** What the user has to be asked before a save, if anything. It gives the path, or nothing when there shall be no save. */
async function findQuestion({
  state,
  dialog,
  asNewFile,
}: DocumentSave): Promise<(() => Promise<string | undefined>) | undefined> {
  const { path, context, filename } = state;
  if (asNewFile || state.isBlank) {
    const proposed = (await findRefusedTarget(state)) ?? (state.isBlank ? proposeTarget(state) : path);
    return () => dialog.getPathForLocalFile(context, proposed);
  }
  // The user has only asked for a save, and should know why there is something to choose.
  if (!(await FileSystem.fileExists(path))) {
    return () => dialog.getPathForLocalFile(context, path, lostFileTitle(filename));
  }
  if (!(await hasChangedOutside(path, state.contents))) return;
  return async () => {
    const answer = await dialog.show({ ...externalChangeQuestion(), leavesKeyboard: "ifWriting" });
    if (answer === "DESTRUCTIVE") return path;
    return answer === "SAVE_AS" ? dialog.getPathForLocalFile(context, path) : undefined;
  };
}

/** Of a folder that doesn't exist only the name is worth proposing. */
async function findRefusedTarget({ refusedTarget }: State): Promise<string | undefined> {
  if (!refusedTarget || (await FileSystem.fileExists(dirname(refusedTarget)))) return refusedTarget;
  return basename(refusedTarget);
}

/** The restored copy of a file is proposed beside that file. */
export function proposeTarget({ filename, restored }: State): string {
  const source = restored?.metadata.source;
  return source?.kind === "file" ? join(dirname(source.path), filename) : filename;
}

async function write({ state, document, captured, version }: DocumentSave, path: string): Promise<SaveOutcome> {
  const possible = await checkTarget(path);
  if (!possible.ok) return { type: "failed", error: possible.error };
  const saved = (await mayOnlyOverwrite(path))
    ? await overwriteDocument(state, document, path, captured)
    : await document.save(path, captured);
  if (!saved.ok) return { type: "failed", error: saved.error };
  const { bytesWritten, contents } = saved.payload;
  state.commitSave(path, contents, version);
  return { type: "saved", bytesWritten };
}

/** Whether a file can be written there. */
export async function checkTarget(path: string): Promise<FileResult> {
  const named = [checkPathLength(path), checkFileName(basename(path))].find(({ ok }) => !ok);
  if (named) return named;
  // A file that may not be written could still be replaced. But whoever protected it didn't mean that.
  const file = await checkPermissions(path, { checkWrite: true });
  if (file.exists) return file.writableResult();
  const folder = (await checkParentPermissions(path, { checkWrite: true })).writableResult();
  // The user is told of the file that they named, not of its folder.
  return folder.ok ? folder : err(new FileOperationError(folder.error.code, { ...folder.error.context, path }));
}
