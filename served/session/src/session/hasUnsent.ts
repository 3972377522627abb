import { pageAssets } from "@zorvy/editor-shared";
import { editingSession } from "./EditingSession.ts";

/** Whether the server lacks something that the user has made: an edit, or a picture. It is observed. */
export function hasUnsent(): boolean {
  return !!editingSession.sync?.unconfirmedSize || pageAssets().hasUnsent;
}
