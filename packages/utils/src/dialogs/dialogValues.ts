/** The user's choice when a window with unsaved changes is closed. */
export const UnsavedChangesAnswer = { SAVE: 0, NOT_SAVE: 1, CANCEL_CLOSING: 2 } as const;
export type UnsavedChangesAnswer = (typeof UnsavedChangesAnswer)[keyof typeof UnsavedChangesAnswer];

/** The severity of a message: determines the icon and, for critical ones, the kind of dialog. */
export const DialogSeverity = {
  INFO: "INFO",
  WARNING: "WARNING",
  ERROR: "ERROR",
  QUESTION: "QUESTION",
  CRITICAL: "CRITICAL",
} as const;
export type DialogSeverity = keyof typeof DialogSeverity;

/** The action of a dialog's button. Callers check the role of the pressed button, never its text or position. */
export const DialogButtonRole = {
  SAVE_AS: "SAVE_AS",
  SAVE: "SAVE",
  REJECT: "REJECT",
  CANCEL: "CANCEL",
  DESTRUCTIVE: "DESTRUCTIVE",
  PLAIN: "PLAIN",
} as const;
export type DialogButtonRole = keyof typeof DialogButtonRole;
