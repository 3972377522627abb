import { toastStore } from "@zorvy/design-system/core";
import type { EventCommandManager, LostText } from "@zorvy/document-crdt";
import { offerLostText } from "../offline/offerLostText.ts";
import { followEdits } from "./followEdits.ts";

/** From now on, offers the user what he has written into comments and links that others have deleted, until it is back. Returns what ends that. */
export function tellOfLostText(manager: EventCommandManager): () => void {
  const offered = new Map<string, LostText>();
  const offer = (lost: LostText) => {
    const { thing, text } = lost;
    const id = offerLostText(text, { edits: [{ thing, act: "changed", cause: "deleted" }] });
    // Without words, it is told together with what else was refused.
    if (text) offered.set(id, lost);
  };
  const look = () => {
    for (const [id, { isBack }] of offered) {
      if (!isBack) continue;
      offered.delete(id);
      toastStore.close(id);
    }
  };
  const unsubscribe = [manager.news.lostText(offer), followEdits(manager, look)];
  return () => {
    for (const stop of unsubscribe) stop();
  };
}
