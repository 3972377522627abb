import { DocumentKind } from "@zorvy/constants";
import * as v from "valibot";

export const quickFolderRole = v.picklist(["desktop", "documents", "downloads"]);
/** A default folder of the user that the start window offers. */
export type QuickFolderRole = v.InferOutput<typeof quickFolderRole>;

/** `osName` is the folder's name in the operating system. */
export const quickFolder = v.object({ role: quickFolderRole, osName: v.string() });
export type QuickFolder = v.InferOutput<typeof quickFolder>;

/** The location of a file: relative to a default folder or, if `root` is `null`, as an absolute path. */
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
/** Whether a recent file still exists. "blocked" means that this is unknown. */
export type FilePresence = v.InferOutput<typeof filePresence>;

/** Why an operation on a recent file failed. */
export type RecentFileFailure = "not-found" | "name-taken" | "denied" | "invalid-name" | "unknown";

export const deleteOutcome = v.picklist(["deleted", "trash-unavailable"]);
/** The result of deleting a file. It stays in place if the trash is unavailable. */
export type DeleteOutcome = v.InferOutput<typeof deleteOutcome>;
