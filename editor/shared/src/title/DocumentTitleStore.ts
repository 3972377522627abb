import { DocumentKind } from "@zorvy/constants";
import { toastStore } from "@zorvy/design-system/core";
import { createMessages } from "@zorvy/i18n";
import { logger, observable, service } from "@zorvy/signals";
import { splitExtension } from "@zorvy/utils";
import { appStore } from "../app/AppStore.ts";
import { documentHost } from "../host/DocumentHost.ts";
import { localSession } from "../host/LocalSession.ts";

const { t } = createMessages({
  errorTitle: {
    ru: "Ошибка переименования документа",
    en: "Error renaming document",
    tr: "Belge yeniden adlandırma hatası",
    kk: "Құжатты атауды өзгерту қатесі",
  },
  errorDescription: { ru: "Попробуйте ещё раз", en: "Try again", tr: "Lütfen tekrar deneyin", kk: "Қайтадан көріңіз" },
});

/** The name of the document in the header. */
export class DocumentTitleStore {
  /** `false` while the document is being renamed. */
  @observable.ref accessor isSaved = true;

  get title(): string {
    return this.#parts.stem;
  }

  /** The extension without a dot. If the name has none, that of the document kind. */
  get ext(): string {
    return this.#parts.ext.slice(1) || (documentHost.kind === DocumentKind.XLS ? "xlsx" : "docx");
  }

  /** Returns the file name of the document in its own format or as PDF, or `undefined` if there is no title. */
  getFileName(format: "OOXML" | "PDF"): string | undefined {
    return this.title ? `${this.title}.${format === "OOXML" ? this.ext : "pdf"}` : undefined;
  }

  get canRename(): boolean {
    return localSession.canRename && !appStore.isReadonly;
  }

  /** Returns the new name of the document, or `null` if it wasn't renamed. */
  async rename(newName: string): Promise<string | null> {
    if (!this.canRename) return null;
    this.isSaved = false;
    const { ext } = this.#parts;
    const typed = splitExtension(newName);
    try {
      // The title doesn't contain the extension, but some users type it anyway.
      const title = await localSession.rename!(isSame(typed.ext, ext) ? typed.stem : newName, ext);
      documentHost.resourceName = title + ext;
      return title;
    } catch (error) {
      logger.warn("Unable to rename the document", "action", { error });
      if ((error as Error).name === "AbortError") return null;
      toastStore.create({ feedback: "danger", title: t("errorTitle"), children: t("errorDescription") });
      return null;
    } finally {
      this.isSaved = true;
    }
  }

  /** A name whose only dot is at the start consists only of an extension. */
  get #parts(): { stem: string; ext: string } {
    const name = documentHost.resourceName;
    return name.lastIndexOf(".") === 0 ? { stem: "", ext: name } : splitExtension(name);
  }
}

function isSame(typed: string, ext: string): boolean {
  return typed !== "" && typed.toLowerCase() === ext.toLowerCase();
}

export const documentTitleStore = service(DocumentTitleStore);
