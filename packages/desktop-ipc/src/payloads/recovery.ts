import * as v from "valibot";

export const recoveryStatus = v.object({
  /** Goes up with every change. */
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
    /** Whether the window has a saved file beside the copy. */
    hasFile: v.boolean(),
    /** Whether that file has changed since the copy was made. Also true if that is unknown. */
    isFileChanged: v.boolean(),
    /** When that file was last written, as far as it is known and tells which version is later. */
    savedAt: v.optional(v.number()),
  }),
);
/** The recovery copy of a window's file: the user has yet to choose it, or the window shows it. */
export type RecoveryDocument = v.InferOutput<typeof recoveryDocument>;

export const recoveryChoice = v.picklist(["restore", "saved"]);
/** Whether to go on with the recovery copy or with the saved file. */
export type RecoveryChoice = v.InferOutput<typeof recoveryChoice>;

const recoverableDraft = v.object({
  key: v.string(),
  displayName: v.string(),
  format: v.picklist(["docx", "xlsx"]),
  createdAt: v.number(),
  isOpen: v.boolean(),
});
/** A recovery copy of a document that was never saved. */
export type RecoverableDraft = v.InferOutput<typeof recoverableDraft>;

export const recoverableDrafts = v.object({ drafts: v.array(recoverableDraft) });
