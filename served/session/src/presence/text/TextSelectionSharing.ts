/*
 * Sends the current ranges of the text, which the receiving side filters with `isPositionRange`,
 * and scrolls to another user's caret on request.
 */
import { currentSelection } from "@zorvy/document-editor/editing";
import { selectionReveal } from "@zorvy/document-editor/view";
import type { SharedSelection } from "@zorvy/session-client";
import type { Collaborator } from "../Collaborator.ts";
import { SelectionSharing } from "../SelectionSharing.ts";
import { collaboratorCarets } from "./CollaboratorCarets.ts";

/** Shares the selection in a text document as the positions of its ends. */
export class TextSelectionSharing extends SelectionSharing {
  protected override get selection(): SharedSelection {
    const [, , ranges] = currentSelection();
    return { selection: ranges };
  }

  override reveal(collaborator: Collaborator): void {
    // There is no caret if the user has no place here or hasn't shared a usable selection. The
    // view then stays where it is.
    const { caret } = collaboratorCarets.places.find((place) => place.collaborator === collaborator) ?? {};
    if (caret) selectionReveal.scrollToTop(caret);
  }
}
