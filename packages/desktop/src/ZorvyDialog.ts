import { basename, dirname, isAbsolute, join } from "node:path";
import { app, dialogs, type FileFilter, userFiles, type Window } from "@zorvy/desktop-shell";
import { createMessages } from "@zorvy/i18n";
import {
  type DialogButtonRole,
  type DialogEntry,
  type DialogSeverity,
  UnsavedChangesAnswer,
  withExtension,
} from "@zorvy/utils";

/** What a document may be saved as. */
export interface SaveFilters {
  filters: readonly FileFilter[];
  /** With its dot; a name that ends in no extension of the filters gets it. */
  defaultExt: string;
}

const BOX_TYPES = {
  INFO: "info",
  WARNING: "warning",
  ERROR: "error",
  QUESTION: "question",
  CRITICAL: "error",
} as const satisfies Record<DialogSeverity, string>;

const { t } = createMessages({
  ok: { ru: "OK", en: "OK", tr: "Tamam", kk: "OK" },
  unsaved_title: {
    ru: "Есть несохранённые изменения",
    en: "There are unsaved changes",
    tr: "Kaydedilmemiş değişiklikler var",
    kk: "Сақталмаған өзгерістер бар",
  },
  unsaved_description: {
    ru: "Они потеряются, если выйти без\u00A0сохранения",
    en: "They will be lost if you close without saving",
    tr: "Kaydetmeden çıkarsanız kaybolurlar",
    kk: "Сақтамай шықсаңыз, олар жоғалады",
  },
  save: { ru: "Сохранить", en: "Save", tr: "Kaydet", kk: "Сақтау" },
  dont_save: { ru: "Не сохранять", en: "Don’t save", tr: "Kaydetme", kk: "Сақтамау" },
  cancel: { ru: "Отмена", en: "Cancel", tr: "İptal", kk: "Бас тарту" },
  replace_title: {
    ru: "Файл с таким названием уже есть",
    en: "There is already a file with this name",
    tr: "Bu adda bir dosya zaten var",
    kk: "Мұндай атауы бар файл бұрыннан бар",
  },
  replace_description: {
    ru: "Если заменить его, то, что в нём сейчас, пропадёт",
    en: "If you replace it, what is in it now will be lost",
    tr: "Değiştirirseniz şu anki içeriği kaybolur",
    kk: "Ауыстырсаңыз, қазіргі мазмұны жоғалады",
  },
  replace: { ru: "Заменить", en: "Replace", tr: "Değiştir", kk: "Ауыстыру" },
  open_file: { ru: "Открыть файл", en: "Open a file", tr: "Dosya aç", kk: "Файлды ашу" },
  save_as: { ru: "Сохранить как", en: "Save as", tr: "Farklı kaydet", kk: "Басқаша сақтау" },
});

/** The system's dialogs. Those with a window hold up that window alone, and none holds up the program. */
export class ZorvyDialog {
  readonly #window: Window | undefined;
  readonly #title: string | undefined;

  /** A message that isn't about the window's own document has another `title` than the window. */
  constructor(window?: Window, title?: string) {
    this.#window = window;
    this.#title = title;
  }

  /** Shows a message and returns the role of the pressed button. Dismissing it counts as the button that cancels. */
  async show({
    title,
    severity,
    description,
    fileName,
    buttons = [{ role: "CANCEL", text: t("ok") }],
    leavesKeyboard,
  }: DialogEntry): Promise<DialogButtonRole> {
    if (severity === "CRITICAL") {
      await dialogs.errorBox(title, description);
      return "CANCEL";
    }
    const cancelIndex = buttons.findIndex(({ role }) => role === "CANCEL");
    const index = await dialogs.messageBox(
      {
        type: BOX_TYPES[severity],
        message: title,
        ...(this.#title && { title: this.#title }),
        detail: fileName ? `${fileName}\n\n${description}` : description,
        buttons: buttons.map(({ text }) => text),
        defaultIndex: 0,
        cancelIndex: cancelIndex < 0 ? buttons.length - 1 : cancelIndex,
        leavesKeyboard,
      },
      this.#window,
    );
    return buttons[index]!.role;
  }

  /** Lets the user choose a file that exists, in this folder or among the user's documents. */
  async openLocalFile(filters: readonly FileFilter[], startFolder?: string): Promise<string | undefined> {
    const folder = startFolder && (await userFiles.isFolder(startFolder)) ? startFolder : await usualFolder();
    return (await dialogs.openFile({ title: t("open_file"), folder, filters }, this.#window)) ?? undefined;
  }

  /**
   * Asks where to save a file, and before another file is replaced. A mere name is proposed among the user's documents,
   * and so is one whose folder is lost or doesn't respond: the dialog would hang, too.
   */
  async getPathForLocalFile(
    { filters, defaultExt }: SaveFilters,
    proposed: string,
    title = t("save_as"),
  ): Promise<string | undefined> {
    const isUsable = isAbsolute(proposed) && (await userFiles.isFolder(dirname(proposed)));
    const defaultPath = isUsable ? proposed : join(await usualFolder(), basename(proposed));
    const chosen = await dialogs.saveFile({ title, defaultPath, filters }, this.#window);
    if (!chosen) return;
    const extensions = filters.flatMap((filter) => filter.extensions.map((extension) => `.${extension}`));
    const path = join(dirname(chosen), withExtension(basename(chosen), [defaultExt, ...extensions]));
    // The dialog asked about the name as it was typed, not about this one.
    if (path === chosen || (await userFiles.isMissing(path)) || (await this.#mayReplace(path))) return path;
    return this.getPathForLocalFile({ filters, defaultExt }, path, title);
  }

  async #mayReplace(path: string): Promise<boolean> {
    const role = await this.show({
      severity: "WARNING",
      title: t("replace_title"),
      description: t("replace_description"),
      fileName: basename(path),
      buttons: [
        { role: "DESTRUCTIVE", text: t("replace") },
        { role: "CANCEL", text: t("cancel") },
      ],
    });
    return role === "DESTRUCTIVE";
  }

  /** Asks what becomes of the changes in a window that is to close. */
  async askFileSave(fileName: string): Promise<UnsavedChangesAnswer> {
    const role = await this.show({
      severity: "WARNING",
      title: t("unsaved_title"),
      description: t("unsaved_description"),
      fileName,
      buttons: [
        { role: "SAVE", text: t("save") },
        { role: "DESTRUCTIVE", text: t("dont_save") },
        { role: "CANCEL", text: t("cancel") },
      ],
    });
    if (role === "SAVE") return UnsavedChangesAnswer.SAVE;
    return role === "DESTRUCTIVE" ? UnsavedChangesAnswer.NOT_SAVE : UnsavedChangesAnswer.CANCEL_CLOSING;
  }
}

/** Left to itself, a dialog would begin in the folder from which the program was started. */
async function usualFolder(): Promise<string> {
  const documents = app.path("documents");
  return (await userFiles.isFolder(documents)) ? documents : app.path("home");
}
