import { createMessages } from "@zorvy/i18n";

const { t } = createMessages({
  title: {
    ru: "Файл «{name}» удалён или перемещён",
    en: "“{name}” has been deleted or moved",
    tr: "“{name}” silinmiş veya taşınmış",
    kk: "«{name}» файлы жойылған немесе жылжытылған",
  },
});

/** Says why a document that had a file needs another one. */
export function lostFileTitle(name: string): string {
  return t("title", { name });
}
