import type { DocumentWindow } from "../DocumentWindow.ts";

/**
 * Makes the renderer report all pending edits: the last typed character, text that is being pasted, and unsent
 * comments. If it doesn't respond within a few seconds, its last reports count.
 */
export async function flushPendingEdits({ api }: Pick<DocumentWindow, "api">): Promise<void> {
  await api.FinishEdits.ask().catch(() => {});
}
