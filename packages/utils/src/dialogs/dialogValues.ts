/** What the user answers when a window with unsaved changes is to close. */
export const UnsavedChangesAnswer = { SAVE: 0, NOT_SAVE: 1, CANCEL_CLOSING: 2 } as const;
export type UnsavedChangesAnswer = (typeof UnsavedChangesAnswer)[keyof typeof UnsavedChangesAnswer];

/** How grave a message is; it decides the icon and, for critical ones, the kind of box. */
export const DialogSeverity = {
  INFO: "INFO",
  WARNING: "WARNING",
  ERROR: "ERROR",
  QUESTION: "QUESTION",
  CRITICAL: "CRITICAL",
} as const;
export type DialogSeverity = keyof typeof DialogSeverity;

/** What a dialog's button does. Callers decide by the role of the pressed button, never by its text or position. */
export const DialogButtonRole = {
  SAVE_AS: "SAVE_AS",
  SAVE: "SAVE",
  REJECT: "REJECT",
  CANCEL: "CANCEL",
  DESTRUCTIVE: "DESTRUCTIVE",
  PLAIN: "PLAIN",
} as const;
export type DialogButtonRole = keyof typeof DialogButtonRole;
