import { DocumentKind } from "@zorvy/constants";
import * as v from "valibot";

export const quickFolderRole = v.picklist(["desktop", "documents", "downloads"]);
/** A folder of the user's that the start window offers. */
export type QuickFolderRole = v.InferOutput<typeof quickFolderRole>;

/** `osName` is the folder's name as the operating system spells it. */
export const quickFolder = v.object({ role: quickFolderRole, osName: v.string() });
export type QuickFolder = v.InferOutput<typeof quickFolder>;

/** Where a file lies: below a quick folder, or by its folder's whole path where there is no such root. */
const recentLocation = v.object({ root: v.nullable(quickFolderRole), trail: v.string() });
export type RecentLocation = v.InferOutput<typeof recentLocation>;

export const recentFileEntry = v.object({
  path: v.string(),
  name: v.string(),
  kind: v.enum(DocumentKind),
  lastOpen: v.number(),
  location: recentLocation,
});
export type RecentFileEntry = v.InferOutput<typeof recentFileEntry>;

export const filePresence = v.picklist(["present", "missing", "blocked"]);
/** Whether a recent file is still there; "blocked" when that can't be found out. */
export type FilePresence = v.InferOutput<typeof filePresence>;

/** Why something could not be done to a recent file. */
export type RecentFileFailure = "not-found" | "name-taken" | "denied" | "invalid-name" | "unknown";

export const deleteOutcome = v.picklist(["deleted", "trash-unavailable"]);
/** What became of a file that was to be deleted; it is still in its place when the trash is unavailable. */
export type DeleteOutcome = v.InferOutput<typeof deleteOutcome>;
