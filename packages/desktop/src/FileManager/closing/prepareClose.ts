import { type Answer, SaveType } from "@zorvy/desktop-ipc";
import { err, startTimer, UnsavedChangesAnswer, withResolvers } from "@zorvy/utils";
import { autoRecoverManager } from "../../AutoRecoverManager/AutoRecoverManager.ts";
import type { CloseOptions } from "../../WindowManager/EditedDocument.ts";
import type { DocumentWindow } from "../DocumentWindow.ts";
import type { DocumentSaver } from "../saving/DocumentSaver.ts";
import { hearOfChanges } from "../saving/hearOfChanges.ts";
import type { PdfExport } from "../saving/PdfExport.ts";
import { askAboutLostFile } from "./askAboutLostFile.ts";
import { unsentCommentQuestion } from "./unsentCommentQuestion.ts";

/** How long a page may take to begin the save that a closing window waits for. */
const SAVE_BEGINS_WITHIN_MS = 30_000;

/**
 * Waits for the save of a window that is to close, and asks the user about all that would be lost with it. Returns
 * whether the window may go.
 */
export async function prepareClose(
  window: DocumentWindow,
  saver: DocumentSaver,
  pdfExport: PdfExport,
  { discardsUnchangedCopy }: CloseOptions,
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
      await hearOfChanges(window);
      // The user has gone on writing while the window waited.
      const hasNewWork = state.isDirty && state.changeVersion !== changeVersion;
      if (hasNewWork && !(await mayLoseWork(window, saver))) return false;
    }
    const { isUnchangedRecovery } = state;
    // A copy that was only looked at stays in the start window, but the next start has nothing to tell of it.
    if (!isUnchangedRecovery || discardsUnchangedCopy) await recovery.discardOnClose();
    else if (state.restored) await autoRecoverManager.store.noteOffer(state.restored.key);
    return true;
  } finally {
    state.isClosing = false;
  }
}

/** Asks the user about what hasn't been saved or sent. Returns whether the window may go. */
async function mayLoseWork(window: DocumentWindow, saver: DocumentSaver): Promise<boolean> {
  const { state } = window;
  await Promise.all([hearOfChanges(window), state.checkFile()]);
  if (state.isUnchangedRecovery) return true;
  if (state.hasUnsentComment && !(await mayLoseComment(window))) return false;
  return !state.isDirty || resolveChanges(window, saver);
}

/** Returns whether the user gives up the comment. If not, the page shows it. */
async function mayLoseComment({ options, dialog, api }: DocumentWindow): Promise<boolean> {
  options.window.show();
  if ((await dialog.show(unsentCommentQuestion())) === "DESTRUCTIVE") return true;
  api.ShowUnsentComment.ask().catch(() => {});
  return false;
}

/** Asks what becomes of the changes, and saves them if that is the answer. Returns whether the window may go. */
async function resolveChanges(
  { options, state, dialog, recoveryQuestion }: DocumentWindow,
  saver: DocumentSaver,
): Promise<boolean> {
  // When the application quits, the question is about a window that may lie under others.
  options.window.show();
  const answer = state.isFileGone
    ? await askAboutLostFile(dialog, state.filename)
    : await dialog.askFileSave(state.filename);
  if (answer !== UnsavedChangesAnswer.SAVE) return answer === UnsavedChangesAnswer.NOT_SAVE;
  // What was typed has no document yet that could be saved.
  if (recoveryQuestion.ask()) return false;
  const saved = (await unlessPageIsStuck(saver, saver.trigger(SaveType.OVERRIDE))) ?? err("The page doesn't answer");
  if (saved.ok) return !state.isDirty;
  const additional = { reason: saved.error };
  state.logger.warn("File was not saved on close, keeping window open", "desktop", { additional });
  return false;
}

/**
 * Returns how a save went, which may wait for the user to choose a folder. But a page that doesn't even begin must not
 * keep its window for ever: nothing comes back then.
 */
function unlessPageIsStuck(
  saver: DocumentSaver,
  save: Promise<Answer<undefined>>,
): Promise<Answer<undefined> | undefined> {
  const late = withResolvers<undefined>();
  const stopTimer = startTimer(() => saver.running || late.resolve(undefined), SAVE_BEGINS_WITHIN_MS);
  return Promise.race([save, late.promise]).finally(stopTimer);
}
