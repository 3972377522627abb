import type { EventCommandManager } from "@zorvy/document-crdt";

/** Calls `look` whenever the user has edited, or others have. Returns what ends that. */
export function followEdits({ news, onEvent }: EventCommandManager, look: () => void): () => void {
  const unsubscribe = [onEvent(look), news.merged(look)];
  return () => {
    for (const stop of unsubscribe) stop();
  };
}
