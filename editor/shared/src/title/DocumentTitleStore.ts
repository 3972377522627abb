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

/** The document's name in the header. */
export class DocumentTitleStore {
  /** False while a new name is on its way. */
  @observable.ref accessor isSaved = true;

  get title(): string {
    return this.#parts.stem;
  }

  /** Without a dot; that of the document's kind where the name has none. */
  get ext(): string {
    return this.#parts.ext.slice(1) || (documentHost.kind === DocumentKind.XLS ? "xlsx" : "docx");
  }

  /** What a file of the document is called, in its own format or as PDF; nothing as long as there is no title. */
  getFileName(format: "OOXML" | "PDF"): string | undefined {
    return this.title ? `${this.title}.${format === "OOXML" ? this.ext : "pdf"}` : undefined;
  }

  get canRename(): boolean {
    return localSession.canRename && !appStore.isReadonly;
  }

  /** Returns the name that the document has got, or nothing when it keeps its old one. */
  async rename(newName: string): Promise<string | null> {
    if (!this.canRename) return null;
    this.isSaved = false;
    const { ext } = this.#parts;
    const typed = splitExtension(newName);
    try {
      // The title doesn't show the extension, and some type it all the same.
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

  /** A name that begins with its only dot is nothing but an extension. */
  get #parts(): { stem: string; ext: string } {
    const name = documentHost.resourceName;
    return name.lastIndexOf(".") === 0 ? { stem: "", ext: name } : splitExtension(name);
  }
}

function isSame(typed: string, ext: string): boolean {
  return typed !== "" && typed.toLowerCase() === ext.toLowerCase();
}

export const documentTitleStore = service(DocumentTitleStore);
