import * as v from "valibot";

export const recoveryStatus = v.object({
  /** Incremented with every change. */
  revision: v.number(),
  kind: v.picklist(["ready", "disk-full", "access-denied", "error"]),
});
/** Whether recovery copies can be written. */
export type RecoveryStatus = v.InferOutput<typeof recoveryStatus>;

export const recoveryDocument = v.nullable(
  v.object({
    kind: v.picklist(["pending", "restored"]),
    displayName: v.string(),
    createdAt: v.number(),
    /** Whether the window also has a saved file. */
    hasFile: v.boolean(),
    /** Whether the file has changed since the copy was made. Also `true` if that is unknown. */
    isFileChanged: v.boolean(),
    /** When the file was last written. Missing if unknown, or if the date would be misleading. */
    savedAt: v.optional(v.number()),
  }),
);
/** The recovery copy of a window's document: either offered to the user, or opened in the window. */
export type RecoveryDocument = v.InferOutput<typeof recoveryDocument>;

export const recoveryChoice = v.picklist(["restore", "saved"]);
/** Whether to continue with the recovery copy or with the saved file. */
export type RecoveryChoice = v.InferOutput<typeof recoveryChoice>;

const recoverableDraft = v.object({
  key: v.string(),
  displayName: v.string(),
  format: v.picklist(["docx", "xlsx"]),
  createdAt: v.number(),
  isOpen: v.boolean(),
});
/** A recovery copy of a document that has never been saved. */
export type RecoverableDraft = v.InferOutput<typeof recoverableDraft>;

export const recoverableDrafts = v.object({ drafts: v.array(recoverableDraft) });
