import type { Window } from "../window/Window.ts";
import { keepDialogsBefore } from "./runDialog.ts";
import { systemDialogs } from "./systemDialogs.ts";

export interface MessageBoxOptions {
  type: "error" | "warning" | "info" | "question";
  message: string;
  detail?: string;
  buttons: readonly string[];
  /** The button that Enter presses. */
  defaultIndex?: number;
  /** The button that counts when the box is dismissed. */
  cancelIndex?: number;
}

/** Files by their extensions, without the dot. */
export interface FileFilter {
  name: string;
  extensions: readonly string[];
}

export interface OpenFileOptions {
  /** Left out, the dialog has that of its program. */
  title?: string;
  filters: readonly FileFilter[];
  /** A file or folder to begin with. */
  startPath?: string;
  /** Whether several files may be chosen. */
  multiple?: boolean;
}

export interface SaveFileOptions {
  title: string;
  /** A proposed file, with its folder or without. */
  defaultPath: string;
  filters: readonly FileFilter[];
}

/**
 * The dialogs of the user's desktop. With a parent window, that window hears nothing from the user until the dialog has
 * its answer, while all others work on.
 */
export const dialogs = {
  /** Returns the index of the pressed button. */
  messageBox(options: MessageBoxOptions, parent?: Window): Promise<number> {
    const { buttons, defaultIndex = 0, cancelIndex = buttons.length - 1 } = options;
    return holding(
      parent,
      systemDialogs().messageBox({ ...options, title: parent?.title() ?? "", defaultIndex, cancelIndex }),
    );
  },

  /** For what can't wait until the application is ready. Never rejects: it may be the last that the user hears. */
  async errorBox(title: string, text: string): Promise<void> {
    console.error(`${title}: ${text}`);
    await this.messageBox({ type: "error", message: title, detail: text, buttons: ["OK"] }).catch(() => {});
  },

  /** Returns the chosen files, or none. */
  async openFiles(options: OpenFileOptions, parent?: Window): Promise<string[]> {
    return (await this.openFile(options, parent))?.split("\n") ?? [];
  },

  /** Returns one existing file, or null. Where several may be chosen, each has a line. */
  openFile(options: OpenFileOptions, parent?: Window): Promise<string | null> {
    return holding(parent, systemDialogs().openFile(options));
  },

  /** Returns the path as it was typed, or null. Asks before an existing file is chosen. */
  saveFile(options: SaveFileOptions, parent?: Window): Promise<string | null> {
    return holding(parent, systemDialogs().saveFile(options));
  },
};

function holding<Answer>(parent: Window | undefined, answer: Promise<Answer>): Promise<Answer> {
  if (!parent || parent.isDestroyed()) return answer;
  void keepDialogsBefore(parent.title(), answer);
  return parent.holdFor(answer);
}
