import type { DocumentWindow } from "../DocumentWindow.ts";

/**
 * Makes sure that a document which counts as unchanged has no change on its way: the last letter, or a text that is
 * still being pasted. Of a page that doesn't answer in a few seconds, the last report counts.
 */
export async function hearOfChanges({ state, api }: Pick<DocumentWindow, "state" | "api">): Promise<void> {
  if (!state.isDirty || state.isUnchangedRecovery) await api.FinishEdits.ask().catch(() => {});
}
