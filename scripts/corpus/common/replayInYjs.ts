import { countAuthors, type EventTrace, walkTrace } from "@zorvy/egwalker/testing";
import { applyUpdate, Doc } from "yjs";

/**
 * Replays a session with another collaboration library, to compare its time and memory with ours. Returns its
 * documents.
 */
export function replayInYjs(trace: EventTrace): Doc[] {
  const docs = Array.from({ length: countAuthors(trace) }, () => new Doc());
  const updates: Uint8Array[] = [];
  if (docs.length > 1) {
    for (const doc of docs) {
      doc.on("update", (update: Uint8Array, origin: unknown) => {
        if (origin !== "received") updates.push(update);
      });
    }
  }
  for (const { agent, patches, received } of walkTrace(trace)) {
    const doc = docs[agent]!;
    for (const earlier of received) applyUpdate(doc, updates[earlier]!, "received");
    const text = doc.getText();
    doc.transact(() => {
      for (const [index, deleted, inserted] of patches) {
        if (deleted) text.delete(index, deleted);
        if (inserted) text.insert(index, inserted);
      }
    });
  }
  return docs;
}
