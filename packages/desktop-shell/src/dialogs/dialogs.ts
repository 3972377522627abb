import { product } from "@zorvy/constants";
import { createMessages } from "@zorvy/i18n";
import { findCommand } from "../system/findCommand.ts";
import type { Window } from "../window/Window.ts";
import type { DialogProgram } from "./DialogProgram.ts";
import { kdialog } from "./kdialog.ts";
import { osascript } from "./osascript.ts";
import { powershell } from "./powershell.ts";
import { focusDialogs, keepDialogsInFront, returnFocus, trackDialogs } from "./runDialog.ts";
import { zenity } from "./zenity.ts";

const { t } = createMessages({ ok: { ru: "OK", en: "OK", tr: "Tamam", kk: "OK" } });

export interface MessageBoxOptions {
  type: "error" | "warning" | "info" | "question";
  message: string;
  detail?: string;
  buttons: readonly string[];
  /** By default, the title of the parent window. */
  title?: string;
  /** The index of the button for Enter. */
  defaultIndex?: number;
  /** The index that is returned if the dialog is dismissed. */
  cancelIndex?: number;
  /** Closes the dialog when it is no longer needed. */
  signal?: AbortSignal;
  /**
   * For messages that need no immediate response. The window stays usable and keeps the focus, so that typed keys are
   * neither lost nor taken for an answer. With "ifWriting", that applies only if the user is typing, and until they
   * stop.
   */
  leavesFocus?: boolean | "ifWriting";
}

/** Files by extension, without the dot. */
export interface FileFilter {
  name: string;
  extensions: readonly string[];
}

export interface OpenFileOptions {
  title: string;
  /** The folder to start in. */
  folder: string;
  filters: readonly FileFilter[];
  /** Whether several files can be chosen. */
  multiple?: boolean;
}

export interface SaveFileOptions {
  title: string;
  /** The proposed file, with or without a folder. */
  defaultPath: string;
  filters: readonly FileFilter[];
}

/**
 * The dialogs of the user's desktop. A dialog with a parent window blocks that window until it is closed, but no
 * others. It closes with its window.
 */
export const dialogs = {
  /**
   * Returns the index of the pressed button. Waits for a pause in typing, because the next keys would press a button or
   * be lost.
   */
  async messageBox(options: MessageBoxOptions, parent?: Window): Promise<number> {
    const { buttons, defaultIndex = 0, cancelIndex = buttons.length - 1 } = options;
    const isWriting = options.leavesFocus === "ifWriting" && parent?.typing.isWriting();
    // Even a dialog that returns the focus has it for a moment.
    if (parent && !isWriting) {
      await parent.typing.pause();
      if (parent.isDestroyed() || options.signal?.aborted) return cancelIndex;
    }
    const leavesFocus = isWriting || options.leavesFocus === true;
    const title = options.title ?? (parent?.title() || product.productName);
    const ask = () => systemDialogs().messageBox({ ...options, title, defaultIndex, cancelIndex });
    const stop = isWriting ? () => parent!.typing.stop() : undefined;
    return leavesFocus ? runWithoutBlocking(parent, ask, options.signal, stop) : runModally(parent, ask);
  },

  /** For errors before the application is ready. Never rejects, as the application may end afterwards. */
  async errorBox(title: string, text: string): Promise<void> {
    console.error(`${title}: ${text}`);
    await this.messageBox({ type: "error", message: title, detail: text, buttons: [t("ok")] }).catch(() => {});
  },

  /** Returns the chosen files, or an empty array. */
  async openFiles(options: OpenFileOptions, parent?: Window): Promise<string[]> {
    return (await this.openFile(options, parent))?.split("\n") ?? [];
  },

  /** Returns the path of an existing file, or `null`. If several files can be chosen, returns one path per line. */
  openFile(options: OpenFileOptions, parent?: Window): Promise<string | null> {
    return runModally(parent, () => systemDialogs().openFile(options));
  },

  /** Returns the path as typed, or `null`. Asks for confirmation before an existing file is replaced. */
  saveFile(options: SaveFileOptions, parent?: Window): Promise<string | null> {
    return runModally(parent, () => systemDialogs().saveFile(options));
  },
};

function runModally<Answer>(parent: Window | undefined, ask: () => Promise<Answer>): Promise<Answer> {
  if (!parent || parent.isDestroyed()) return ask();
  const { answer, done, pids, dismiss } = trackDialogs(ask);
  const stopListening = parent.on("closed", dismiss);
  void keepDialogsInFront(parent, pids, done);
  // Unblocks the window as soon as the dialog has closed, because keys typed before the result arrives would be lost.
  return parent
    .holdUntil(done)
    .then(() => answer)
    .finally(stopListening);
}

/**
 * Shows a dialog without blocking its window. The dialog gets the focus when `stop` resolves, unless the user has
 * changed to another window, or when the user clicks it.
 */
async function runWithoutBlocking<Answer>(
  parent: Window | undefined,
  ask: () => Promise<Answer>,
  signal: AbortSignal | undefined,
  stop?: () => Promise<void>,
): Promise<Answer> {
  const { answer, pids, dismiss } = trackDialogs(ask);
  const stopListening = parent?.on("closed", dismiss);
  void returnFocus(pids, answer).then((owner) => stop && focusDialogs(pids, answer, owner, stop));
  if (parent) void keepDialogsInFront(parent, pids, answer, true);
  await answer.finally(stopListening);
  // The focus only has to be returned if the user has pressed a button. A dialog that was closed by the signal never
  // had it.
  if (!signal?.aborted) parent?.focus();
  return answer;
}

/** Returns the program that shows dialogs on this desktop. */
function systemDialogs(): DialogProgram {
  if (process.platform === "darwin") return osascript;
  if (process.platform === "win32") return powershell;
  const isPreferred = /KDE|LXQt/.test(process.env.XDG_CURRENT_DESKTOP ?? "") || !findCommand("zenity");
  return isPreferred && findCommand("kdialog") ? kdialog : zenity;
}
