import { product } from "@zorvy/constants";
import { createMessages } from "@zorvy/i18n";
import { findCommand } from "../system/findCommand.ts";
import type { Window } from "../window/Window.ts";
import type { DialogProgram } from "./DialogProgram.ts";
import { kdialog } from "./kdialog.ts";
import { osascript } from "./osascript.ts";
import { powershell } from "./powershell.ts";
import { keepDialogsBefore, leaveKeyboard, noteDialogs, takeKeyboard } from "./runDialog.ts";
import { zenity } from "./zenity.ts";

const { t } = createMessages({ ok: { ru: "OK", en: "OK", tr: "Tamam", kk: "OK" } });

export interface MessageBoxOptions {
  type: "error" | "warning" | "info" | "question";
  message: string;
  detail?: string;
  buttons: readonly string[];
  /** Otherwise that of the parent window. */
  title?: string;
  /** The button that Enter presses. */
  defaultIndex?: number;
  /** The button that counts when the box is dismissed. */
  cancelIndex?: number;
  /** Dismisses the box when the question is settled otherwise. */
  signal?: AbortSignal;
  /**
   * For a box that nobody waits for. The user may be typing: the window goes on, and the keyboard stays where it is, so
   * that nothing typed is lost or taken for an answer. With "ifWriting" that holds for whoever was just writing, until
   * he stops.
   */
  leavesKeyboard?: boolean | "ifWriting";
}

/** Files by their extensions, without the dot. */
export interface FileFilter {
  name: string;
  extensions: readonly string[];
}

export interface OpenFileOptions {
  title: string;
  /** The folder to begin in. */
  folder: string;
  filters: readonly FileFilter[];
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
 * its answer, while all others work on. A dialog is dismissed when its window goes.
 */
export const dialogs = {
  /**
   * Returns the index of the pressed button. Nobody is asked while he types: keys on their way would answer, or be
   * lost.
   */
  async messageBox(options: MessageBoxOptions, parent?: Window): Promise<number> {
    const { buttons, defaultIndex = 0, cancelIndex = buttons.length - 1 } = options;
    const isWriting = options.leavesKeyboard === "ifWriting" && parent?.typist.isWriting();
    // Even a box that leaves him the keyboard has it for a moment.
    if (parent && !isWriting) {
      await parent.typist.pause();
      if (parent.isDestroyed() || options.signal?.aborted) return cancelIndex;
    }
    const leavesKeyboard = isWriting || options.leavesKeyboard === true;
    const title = options.title ?? (parent?.title() || product.productName);
    const ask = () => systemDialogs().messageBox({ ...options, title, defaultIndex, cancelIndex });
    const stop = isWriting ? () => parent!.typist.stop() : undefined;
    return leavesKeyboard ? besideWork(parent, ask, options.signal, stop) : holding(parent, ask);
  },

  /** For what can't wait until the application is ready. Never rejects: it may be the last that the user hears. */
  async errorBox(title: string, text: string): Promise<void> {
    console.error(`${title}: ${text}`);
    await this.messageBox({ type: "error", message: title, detail: text, buttons: [t("ok")] }).catch(() => {});
  },

  /** Returns the chosen files, or none. */
  async openFiles(options: OpenFileOptions, parent?: Window): Promise<string[]> {
    return (await this.openFile(options, parent))?.split("\n") ?? [];
  },

  /** Returns one existing file, or null. Where several may be chosen, each has a line. */
  openFile(options: OpenFileOptions, parent?: Window): Promise<string | null> {
    return holding(parent, () => systemDialogs().openFile(options));
  },

  /** Returns the path as it was typed, or null. Asks before an existing file is chosen. */
  saveFile(options: SaveFileOptions, parent?: Window): Promise<string | null> {
    return holding(parent, () => systemDialogs().saveFile(options));
  },
};

function holding<Answer>(parent: Window | undefined, ask: () => Promise<Answer>): Promise<Answer> {
  if (!parent || parent.isDestroyed()) return ask();
  const { answer, done, pids, dismiss } = noteDialogs(ask);
  const stopListening = parent.on("closed", dismiss);
  void keepDialogsBefore(parent.title(), pids, done);
  // Who goes on typing at once would lose the letters up to the answer.
  return parent
    .holdUntil(done)
    .then(() => answer)
    .finally(stopListening);
}

/** The dialog gets the keyboard when `stop` resolves, or else from the user. */
async function besideWork<Answer>(
  parent: Window | undefined,
  ask: () => Promise<Answer>,
  signal: AbortSignal | undefined,
  stop?: () => Promise<void>,
): Promise<Answer> {
  const { answer, pids, dismiss } = noteDialogs(ask);
  const stopListening = parent?.on("closed", dismiss);
  void leaveKeyboard(pids, answer)
    .then(stop)
    .then(() => stop && takeKeyboard(pids));
  if (parent) void keepDialogsBefore(parent.title(), pids, answer, true);
  await answer.finally(stopListening);
  // Whoever has pressed a button is back at work. A box that went by itself never had the keyboard.
  if (!signal?.aborted) parent?.focus();
  return answer;
}

/** The program that shows dialogs on this desktop. */
function systemDialogs(): DialogProgram {
  if (process.platform === "darwin") return osascript;
  if (process.platform === "win32") return powershell;
  const isPreferred = /KDE|LXQt/.test(process.env.XDG_CURRENT_DESKTOP ?? "") || !findCommand("zenity");
  return isPreferred && findCommand("kdialog") ? kdialog : zenity;
}
