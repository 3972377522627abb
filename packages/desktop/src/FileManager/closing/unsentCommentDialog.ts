/*
 * Builds the localized warning that `mayLoseComment` shows before the question about unsaved
 * changes.
 */
import { createMessages } from "@zorvy/i18n";
import type { DialogEntry } from "@zorvy/utils";

const { t } = createMessages({
  title: {
    ru: "Комментарий не отправлен",
    en: "A comment hasn’t been sent",
    tr: "Bir yorum gönderilmedi",
    kk: "Пікір жіберілмеген",
  },
  description: {
    ru: "Его текст не попадёт в файл и потеряется, если закрыть документ",
    en: "Its text won’t be saved in the file, and will be lost if you close the document.",
    tr: "Metni dosyaya eklenmez ve belgeyi kapatırsanız kaybolur",
    kk: "Оның мәтіні файлға түспейді және құжатты жапсаңыз, жоғалады",
  },
  back: { ru: "Вернуться к комментарию", en: "Go back to comment", tr: "Yoruma dön", kk: "Пікірге оралу" },
  close: { ru: "Закрыть без него", en: "Close without it", tr: "Yorum olmadan kapat", kk: "Онсыз жабу" },
});

/** Shown when a window closes while a comment is being written. Only the author may send it. */
export function unsentCommentDialog(): DialogEntry {
  // `mayLoseComment` compares the resulting role with "DESTRUCTIVE", so the roles must stay in
  // step with it. That role lets closing go on; any other, such as "CANCEL", keeps the window open
  // and has the page show the comment. Saving isn't offered, because saves don't include unsent
  // comments.
  return {
    severity: "WARNING",
    title: t("title"),
    description: t("description"),
    buttons: [
      { role: "CANCEL", text: t("back") },
      { role: "DESTRUCTIVE", text: t("close") },
    ],
  };
}
