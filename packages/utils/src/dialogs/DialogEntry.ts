import type { DialogButtonRole, DialogSeverity } from "./dialogValues.ts";

/** A message to the user, in the one form that all dialogs of the main process take. */
export interface DialogEntry {
  title: string;
  severity: DialogSeverity;
  description: string;
  /** The file that it is about. Several windows may ask at once, and a file that doesn't open has none. */
  fileName?: string;
  /** In the order of display, with the default button first. Without any, the box has a single "OK". */
  buttons?: readonly DialogButton[];
  /**
   * For what comes by itself while the user may be typing, and shall neither stop nor catch that. What is only
   * unexpected leaves the keyboard to whoever was just writing.
   */
  leavesKeyboard?: boolean | "ifWriting";
}

export interface DialogButton {
  role: DialogButtonRole;
  text: string;
}
