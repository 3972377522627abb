import type { MessageBoxOptions, OpenFileOptions, SaveFileOptions } from "./dialogs.ts";

export interface FullMessageBoxOptions extends MessageBoxOptions {
  /** Of the box's own window. */
  title: string;
  defaultIndex: number;
  cancelIndex: number;
}

/** A program that shows the dialogs of its desktop. */
export interface DialogProgram {
  messageBox(options: FullMessageBoxOptions): Promise<number>;
  openFile(options: OpenFileOptions): Promise<string | null>;
  saveFile(options: SaveFileOptions): Promise<string | null>;
}
