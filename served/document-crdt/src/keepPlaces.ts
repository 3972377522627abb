import { currentSelection, followSelection, keepTypingAtCaret, stableCursors } from "@zorvy/document-editor/editing";
import { compareStructural } from "@zorvy/signals";
import type { DocumentReplica } from "./replica/DocumentReplica.ts";

/**
 * Notes what is selected, and where the places are that the page keeps. What it returns lets them follow their characters, if texts had to be made
 * anew, but for a selection that `staysThere`.
 */
export function keepPlaces(replica: DocumentReplica): (staysThere?: boolean) => void {
  const selection = replica.places.keepSelection(currentSelection(), true);
  const goOnAtCaret = keepTypingAtCaret();
  const followPlaces = stableCursors.keepThrough((position) => replica.places.keepPosition(position));
  return (staysThere = false) => {
    const followed = selection.get();
    selection.release();
    followPlaces();
    if (!staysThere && !compareStructural(currentSelection(), followed)) followSelection(followed);
    goOnAtCaret();
  };
}
