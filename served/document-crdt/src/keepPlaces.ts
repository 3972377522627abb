import { currentSelection, followSelection, stableCursors } from "@zorvy/document-editor/editing";
import type { DocumentReplica } from "./replica/DocumentReplica.ts";

/**
 * Notes where the places are that the page keeps. What it returns lets them follow their characters where texts had to
 * be made anew.
 */
export function keepPlaces({ places }: DocumentReplica): () => void {
  const selection = places.keepSelection(currentSelection());
  const followPlaces = stableCursors.keepThrough((position) => places.keepPosition(position));
  return () => {
    const followed = selection.get();
    selection.release();
    followPlaces();
    followSelection(followed);
  };
}
