/*
 * Shows a toast about edits that were not added to the file. With text, the toast quotes its
 * beginning and offers to copy or discard it; without text, it only gives the reason. `onDone`
 * runs after a successful copy or on discarding, so a caller can hold on to the text until then.
 */
import { toastStore } from "@zorvy/design-system/core";
import { shortenText } from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";
import { logger } from "@zorvy/signals";

const { t } = createMessages({
  title: {
    ru: "Часть ваших изменений не удалось добавить в файл",
    en: "Some of your edits couldn’t be added to the file",
    tr: "Düzenlemelerinizin bir kısmı dosyaya eklenemedi",
    kk: "Түзетулеріңіздің бір бөлігін файлға қосу мүмкін болмады",
  },
  conflict: {
    ru: "Это нельзя совместить с изменениями другого пользователя.",
    en: "This can’t be combined with another user’s changes.",
    tr: "Bu, başka bir kullanıcının değişiklikleriyle bir arada olamıyor.",
    kk: "Мұны басқа пайдаланушының өзгерістерімен біріктіру мүмкін емес.",
  },
  copy: { ru: "Скопировать текст", en: "Copy text", tr: "Metni kopyala", kk: "Мәтінді көшіру" },
  discard: { ru: "Удалить", en: "Delete", tr: "Sil", kk: "Жою" },
});

/** Tells the user that edits couldn't be added to the document, and offers to copy their text, if any. */
export function offerLostText(text: string, onDone = () => {}): void {
  // `onDone` comes after the awaited write, so a refused clipboard doesn't count as done.
  const copy = async () => {
    try {
      await navigator.clipboard.writeText(text);
      onDone();
    } catch (error) {
      logger.warn("The text of unsent edits could not be copied", "offline", { error });
      // Offers the same text again with the same `onDone`, so that a failed copy can be repeated.
      offerLostText(text, onDone);
    }
  };
  const actions = [
    { text: t("copy"), testId: "copy-lost-text", onClick: () => void copy() },
    { text: t("discard"), onClick: onDone },
  ];
  toastStore.create({
    feedback: text ? "danger" : "warning",
    title: t("title"),
    children: shortenText(text) || t("conflict"),
    actions: text ? actions : [],
  });
}
