import { app, type Window } from "@zorvy/desktop-shell";
import type { DialogButtonRole, DialogEntry } from "@zorvy/utils";
import { appSession } from "../appSession.ts";
import { ZorvyDialog } from "../ZorvyDialog.ts";

/**
 * Shows a message that doesn't concern the document of the window below it. If that window closes, the message is shown
 * again above the next one.
 */
export async function showDialogAbove(
  findWindow: () => Window | undefined,
  entry: DialogEntry,
): Promise<DialogButtonRole> {
  await app.whenReady();
  for (;;) {
    const found = findWindow();
    const window = found?.isDestroyed() ? undefined : found;
    const answer = await new ZorvyDialog(window, app.title).show(entry);
    if (!window?.isDestroyed() || appSession.isQuitting) return answer;
  }
}
