import { event, service } from "@zorvy/signals";
import type { CommittedChange } from "./CommandManager.ts";

/** Events for the edits of other users while a workbook is edited together with them. Never fires for a local file. */
export class RemoteEdits {
  /** Fires when other users have changed the workbook. Open dialogs and fields adjust their cells. */
  readonly changed = event<CommittedChange>();
  /**
   * Fires when such a change removes the cells of a pending paste or dialog. The argument is the text that the user has
   * typed there, or an empty string.
   */
  readonly targetLost = event<string>();
}

export const remoteEdits = service(RemoteEdits);
