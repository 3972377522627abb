import { basename, resolve } from "node:path";
import { app, dialogs, type FileFilter, type Window } from "@zorvy/desktop-shell";
import { FileOperationError, FileSystem } from "@zorvy/files";
import {
  type DialogButton,
  type DialogButtonRole,
  type DialogEntry,
  type DialogSeverity,
  splitExtension,
  UnsavedChangesAnswer,
} from "@zorvy/utils";

/** What a document may be saved as. */
export interface SaveFilters {
  filters: readonly FileFilter[];
  /** With its dot; a name that is typed without an extension gets it. */
  defaultExt: string;
}

const BOX_TYPES = {
  INFO: "info",
  WARNING: "warning",
  ERROR: "error",
  QUESTION: "question",
  CRITICAL: "error",
} as const satisfies Record<DialogSeverity, string>;

const OK: DialogButton = { role: "CANCEL", text: "OK" };

const unsavedChangesEntry: DialogEntry = {
  severity: "WARNING",
  title: "Есть несохранённые изменения",
  description: "Они потеряются, если выйти без\u00A0сохранения",
  buttons: [
    { role: "SAVE", text: "Сохранить" },
    { role: "DESTRUCTIVE", text: "Не сохранять" },
    { role: "CANCEL", text: "Отмена" },
  ],
};

/** The system's dialogs. Those with a window hold up that window alone, and none holds up the program. */
export class ZorvyDialog {
  readonly #window: Window | undefined;

  constructor(window?: Window) {
    this.#window = window;
  }

  /** Shows a message and returns the role of the pressed button. Dismissing it counts as the button that cancels. */
  async show({ title, severity, description, buttons = [OK] }: DialogEntry): Promise<DialogButtonRole> {
    if (severity === "CRITICAL") {
      await dialogs.errorBox(title, description);
      return "CANCEL";
    }
    const cancelIndex = buttons.findIndex(({ role }) => role === "CANCEL");
    const index = await dialogs.messageBox(
      {
        type: BOX_TYPES[severity],
        message: title,
        detail: description,
        buttons: buttons.map(({ text }) => text),
        defaultIndex: 0,
        cancelIndex: cancelIndex < 0 ? buttons.length - 1 : cancelIndex,
      },
      this.#window,
    );
    return buttons[index]!.role;
  }

  /** Lets the user choose a file that exists. */
  async openLocalFile(filters: readonly FileFilter[], startPath?: string): Promise<string | undefined> {
    return (await dialogs.openFile({ filters, startPath }, this.#window)) ?? undefined;
  }

  /** Asks where to save a file, and before another file is replaced. A mere name is proposed among the user's documents. */
  async getPathForLocalFile(
    { filters, defaultExt }: SaveFilters,
    proposed: string,
    title = "Сохранить как",
  ): Promise<string | undefined> {
    const defaultPath = resolve(await usualFolder(), proposed);
    const chosen = await dialogs.saveFile({ title, defaultPath, filters }, this.#window);
    if (!chosen || splitExtension(basename(chosen)).ext) return chosen ?? undefined;
    const path = chosen + defaultExt;
    // The dialog asked about the name as it was typed, not about this one.
    if (!(await FileSystem.fileExists(path))) return path;
    const taken = new FileOperationError("FILE_ALREADY_EXISTS", { path });
    return (await this.show(taken.getErrorEntry())) === "SAVE_AS"
      ? this.getPathForLocalFile({ filters, defaultExt }, path, title)
      : undefined;
  }

  /** Asks what becomes of the changes in a window that is to close. */
  async askFileSave(): Promise<UnsavedChangesAnswer> {
    const role = await this.show(unsavedChangesEntry);
    if (role === "SAVE") return UnsavedChangesAnswer.SAVE;
    return role === "DESTRUCTIVE" ? UnsavedChangesAnswer.NOT_SAVE : UnsavedChangesAnswer.CANCEL_CLOSING;
  }
}

/** Left to itself, a dialog would begin in the folder from which the program was started. */
async function usualFolder(): Promise<string> {
  const documents = app.path("documents");
  return (await FileSystem.getStat(documents)).ok ? documents : app.path("home");
}
