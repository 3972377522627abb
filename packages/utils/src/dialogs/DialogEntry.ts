import type { DialogButtonRole, DialogSeverity } from "./dialogValues.ts";

/** The content of a dialog that the main process shows. */
export interface DialogEntry {
  title: string;
  severity: DialogSeverity;
  description: string;
  /**
   * The file that the message is about, so that the user can tell the dialogs of several windows apart. Also set for a
   * file that failed to open and has no window.
   */
  fileName?: string;
  /** In the order of display, with the default button first. Without any, the dialog has a single "OK". */
  buttons?: readonly DialogButton[];
  /**
   * Whether the dialog leaves the focus where it is, so that it neither interrupts the user's typing nor receives it.
   * For dialogs that no user action has opened. With "ifWriting", it only does so if the user was just typing.
   */
  leavesFocus?: boolean | "ifWriting";
}

export interface DialogButton {
  role: DialogButtonRole;
  text: string;
}
