import type { DocumentWindow } from "../DocumentWindow.ts";

/**
 * Makes sure that no news of a document is on its way: the last letter, a text that is still being pasted, or a comment
 * that wasn't sent. Of a page that doesn't answer in a few seconds, the last reports count.
 */
export async function hearOfChanges({ api }: Pick<DocumentWindow, "api">): Promise<void> {
  await api.FinishEdits.ask().catch(() => {});
}
