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

/** The file types that a document can be saved as. */
export interface SaveFilters {
  filters: readonly FileFilter[];
  /** With the dot. Added to names without an extension of the filters. */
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
    en: "They will be lost if you close without saving.",
    tr: "Kaydetmeden çıkarsanız kaybolurlar",
    kk: "Сақтамай шықсаңыз, олар жоғалады",
  },
  save: { ru: "Сохранить", en: "Save", tr: "Kaydet", kk: "Сақтау" },
  dont_save: { ru: "Не сохранять", en: "Don’t save", tr: "Kaydetme", kk: "Сақтамау" },
  cancel: { ru: "Отмена", en: "Cancel", tr: "İptal", kk: "Бас тарту" },
  replace_title: {
    ru: "Файл с таким названием уже есть",
    en: "A file with this name already exists",
    tr: "Bu adda bir dosya zaten var",
    kk: "Мұндай атауы бар файл бұрыннан бар",
  },
  replace_description: {
    ru: "Если заменить его, то, что в нём сейчас, пропадёт",
    en: "If you replace it, its current contents will be lost.",
    tr: "Değiştirirseniz şu anki içeriği kaybolur",
    kk: "Ауыстырсаңыз, қазіргі мазмұны жоғалады",
  },
  replace: { ru: "Заменить", en: "Replace", tr: "Değiştir", kk: "Ауыстыру" },
  open_file: { ru: "Открыть файл", en: "Open file", tr: "Dosya aç", kk: "Файлды ашу" },
  save_as: { ru: "Сохранить как", en: "Save as", tr: "Farklı kaydet", kk: "Басқаша сақтау" },
});

/** The system's dialogs. A dialog blocks only its own window, if it has one, and never the application. */
export class ZorvyDialog {
  readonly #window: Window | undefined;
  readonly #title: string | undefined;

  /** `title` replaces the title of the window in messages that don't concern its document. */
  constructor(window?: Window, title?: string) {
    this.#window = window;
    this.#title = title;
  }

  /**
   * Shows a message. Returns the role of the pressed button, or that of the cancel button if the message is dismissed.
   */
  async show({
    title,
    severity,
    description,
    fileName,
    buttons = [{ role: "CANCEL", text: t("ok") }],
    leavesFocus,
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
        leavesFocus,
      },
      this.#window,
    );
    return buttons[index]!.role;
  }

  /** Lets the user choose an existing file, starting in the given folder or in the user's documents. */
  async openLocalFile(filters: readonly FileFilter[], startFolder?: string): Promise<string | undefined> {
    const folder = startFolder && (await userFiles.isFolder(startFolder)) ? startFolder : await usualFolder();
    return (await dialogs.openFile({ title: t("open_file"), folder, filters }, this.#window)) ?? undefined;
  }

  /**
   * Asks for the path to save a file to, and for confirmation before replacing another file. Starts in the user's
   * documents if `proposed` is only a name, or if its folder is missing or doesn't respond, because the dialog would
   * hang, too.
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
    // The dialog has checked the name as typed, without the extension that was added.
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

  /** Asks whether to save the changes in a closing window. */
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

/** By default, a dialog would start in the folder from which the application was started. */
async function usualFolder(): Promise<string> {
  const documents = app.path("documents");
  return (await userFiles.isFolder(documents)) ? documents : app.path("home");
}
