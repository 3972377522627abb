import { event, service } from "@zorvy/signals";
import type { CommittedChange } from "./CommandManager.ts";

/**
 * Tells of the edits of other users, in a page that edits a workbook together with them. Of a local file there is
 * nothing to tell.
 */
export class OthersEdits {
  /** They have changed it. What is open for some cells goes along with these. */
  readonly changed = event<CommittedChange>();
  /** A paste or a dialog has lost its place to that, with what the user has typed there, or nothing. */
  readonly lostStep = event<string>();
}

export const othersEdits = service(OthersEdits);
