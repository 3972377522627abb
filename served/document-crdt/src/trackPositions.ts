import { currentSelection, followSelection, stableCursors } from "@zorvy/document-editor/editing";
import type { DocumentReplica } from "./replica/DocumentReplica.ts";

/**
 * Records the selection and tracked positions. Returns a function that moves them with their characters, even if texts
 * were recreated.
 */
export function trackPositions({ places }: DocumentReplica): () => void {
  const selection = places.keepSelection(currentSelection());
  const followPlaces = stableCursors.keepThrough((position) => places.keepPosition(position));
  return () => {
    const followed = selection.get();
    selection.release();
    followPlaces();
    followSelection(followed);
  };
}
