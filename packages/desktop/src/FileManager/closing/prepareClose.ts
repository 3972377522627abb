import { type Answer, SaveType } from "@zorvy/desktop-ipc";
import { err, startTimer, UnsavedChangesAnswer, withResolvers } from "@zorvy/utils";
import { autoRecoverManager } from "../../AutoRecoverManager/AutoRecoverManager.ts";
import type { DocumentWindow } from "../DocumentWindow.ts";
import type { DocumentSaver } from "../saving/DocumentSaver.ts";
import { flushPendingEdits } from "../saving/flushPendingEdits.ts";
import type { PdfExport } from "../saving/PdfExport.ts";
import { askToSaveLostFile } from "./askToSaveLostFile.ts";
import { unsentCommentDialog } from "./unsentCommentDialog.ts";

/** How long a renderer may take to start the save that a closing window waits for. */
const SAVE_BEGINS_WITHIN_MS = 30_000;

/**
 * Waits for the running save of a closing window, and asks the user about everything that would be lost. Returns
 * whether the window may close.
 */
export async function prepareClose(
  window: DocumentWindow,
  saver: DocumentSaver,
  pdfExport: PdfExport,
): Promise<boolean> {
  const { state, recovery } = window;
  state.isClosing = true;
  try {
    const asked = saver.asked && (await unlessPageIsStuck(saver, saver.asked));
    if (asked && !asked.ok) return false;
    if (saver.running && (await saver.running).type !== "saved") return false;
    if (!(await mayLoseWork(window, saver))) return false;
    if (pdfExport.isRunning) {
      const { changeVersion } = state;
      if (!(await pdfExport.prepareClose())) return false;
      await flushPendingEdits(window);
      // The user has continued to write while the window waited.
      const hasNewWork = state.isDirty && state.changeVersion !== changeVersion;
      if (hasNewWork && !(await mayLoseWork(window, saver))) return false;
    }
    // A copy that was only viewed stays in the start window, but isn't offered again at the next start.
    if (!state.isUnchangedRecovery) await recovery.discardOnClose();
    else if (state.restored) await autoRecoverManager.store.noteOffer(state.restored.key);
    return true;
  } finally {
    state.isClosing = false;
  }
}

/** Asks the user about unsaved changes and unsent comments. Returns whether the window may close. */
async function mayLoseWork(window: DocumentWindow, saver: DocumentSaver): Promise<boolean> {
  const { state } = window;
  await Promise.all([flushPendingEdits(window), state.checkFile()]);
  if (state.isUnchangedRecovery) return true;
  if (state.hasUnsentComment && !(await mayLoseComment(window))) return false;
  return !state.isDirty || resolveChanges(window, saver);
}

/** Returns whether the user discards the comment. If not, the renderer shows it. */
async function mayLoseComment({ options, dialog, api }: DocumentWindow): Promise<boolean> {
  options.window.show();
  if ((await dialog.show(unsentCommentDialog())) === "DESTRUCTIVE") return true;
  api.ShowUnsentComment.ask().catch(() => {});
  return false;
}

/** Asks whether to save the changes, and saves them if so. Returns whether the window may close. */
async function resolveChanges(
  { options, state, dialog, recoveryPrompt }: DocumentWindow,
  saver: DocumentSaver,
): Promise<boolean> {
  // When the application quits, the window may be covered by others.
  options.window.show();
  const answer = state.isFileGone
    ? await askToSaveLostFile(dialog, state.filename)
    : await dialog.askFileSave(state.filename);
  if (answer !== UnsavedChangesAnswer.SAVE) return answer === UnsavedChangesAnswer.NOT_SAVE;
  // The typed text isn't part of a document yet, so it can't be saved.
  if (recoveryPrompt.ask()) return false;
  const saved = (await unlessPageIsStuck(saver, saver.trigger(SaveType.OVERRIDE))) ?? err("The page doesn't answer");
  if (saved.ok) return !state.isDirty;
  const additional = { reason: saved.error };
  state.logger.warn("File was not saved on close, keeping window open", "desktop", { additional });
  return false;
}

/**
 * Returns the result of a save, which may wait until the user has chosen a folder. Returns `undefined` if the renderer
 * doesn't even start it in time, so that a hanging renderer can't keep its window open.
 */
function unlessPageIsStuck(
  saver: DocumentSaver,
  save: Promise<Answer<undefined>>,
): Promise<Answer<undefined> | undefined> {
  const late = withResolvers<undefined>();
  const stopTimer = startTimer(() => saver.running || late.resolve(undefined), SAVE_BEGINS_WITHIN_MS);
  return Promise.race([save, late.promise]).finally(stopTimer);
}
