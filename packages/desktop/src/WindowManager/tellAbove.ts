import { app, type Window } from "@zorvy/desktop-shell";
import type { DialogButtonRole, DialogEntry } from "@zorvy/utils";
import { appSession } from "../appSession.ts";
import { ZorvyDialog } from "../ZorvyDialog.ts";

/**
 * Says something that isn't about a window's own document. When that window goes, the message comes again above the
 * next.
 */
export async function tellAbove(findWindow: () => Window | undefined, entry: DialogEntry): Promise<DialogButtonRole> {
  await app.whenReady();
  for (;;) {
    const found = findWindow();
    const window = found?.isDestroyed() ? undefined : found;
    const answer = await new ZorvyDialog(window, app.title).show(entry);
    if (!window?.isDestroyed() || appSession.isQuitting) return answer;
  }
}
