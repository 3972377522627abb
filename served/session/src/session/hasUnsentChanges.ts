import { documentAssets } from "@zorvy/editor-shared";
import { editingSession } from "./EditingSession.ts";

/** Whether the user has made an edit or inserted a picture that the server doesn't have yet. Observable. */
export function hasUnsentChanges(): boolean {
  return !!editingSession.sync?.unconfirmedSize || documentAssets().hasUnsent;
}
