import type { MessageBoxOptions, OpenFileOptions, SaveFileOptions } from "./dialogs.ts";

export interface FullMessageBoxOptions extends MessageBoxOptions {
  /** The title of the dialog's own window. */
  title: string;
  defaultIndex: number;
  cancelIndex: number;
}

/** A program that shows the dialogs of a desktop. */
export interface DialogProgram {
  messageBox(options: FullMessageBoxOptions): Promise<number>;
  openFile(options: OpenFileOptions): Promise<string | null>;
  saveFile(options: SaveFileOptions): Promise<string | null>;
}
