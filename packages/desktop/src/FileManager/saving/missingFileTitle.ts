import { createMessages } from "@zorvy/i18n";

const { t } = createMessages({
  title: {
    ru: "Файл «{name}» удалён или перемещён",
    en: "“{name}” has been deleted or moved",
    tr: "“{name}” silinmiş veya taşınmış",
    kk: "«{name}» файлы жойылған немесе жылжытылған",
  },
});

/** Returns the title of a dialog that asks for a new path because the document's file is missing. */
export function missingFileTitle(name: string): string {
  return t("title", { name });
}
