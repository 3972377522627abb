import { toastStore } from "@zorvy/design-system/core";
import { createMessages } from "@zorvy/i18n";
import { logger } from "@zorvy/signals";

const { t } = createMessages({
  title: {
    ru: "Часть ваших изменений не удалось добавить в файл",
    en: "Some of your edits couldn’t be added to the file",
    tr: "Düzenlemelerinizin bir kısmı dosyaya eklenemedi",
    kk: "Түзетулеріңіздің бір бөлігін файлға қосу мүмкін болмады",
  },
  copy: { ru: "Скопировать текст", en: "Copy text", tr: "Metni kopyala", kk: "Мәтінді көшіру" },
  discard: { ru: "Удалить", en: "Delete", tr: "Sil", kk: "Жою" },
});

const SHOWN_LENGTH = 200;

/** Lets the user copy what could not be put into the document. `onDone` is told when it isn't needed any more. */
export function offerLostText(text: string, onDone: () => void = () => {}): void {
  const copy = async () => {
    try {
      await navigator.clipboard.writeText(text);
      onDone();
    } catch (error) {
      logger.warn("The text of unsent edits could not be copied", "offline", { error });
      offerLostText(text, onDone);
    }
  };
  const actions = [
    { text: t("copy"), testId: "copy-lost-text", onClick: () => void copy() },
    { text: t("discard"), onClick: onDone },
  ];
  toastStore.create({
    // Words that are still to be copied stay when others are lost.
    id: text ? undefined : "lost-edits-toast",
    feedback: "danger",
    title: t("title"),
    children: text.length > SHOWN_LENGTH ? `${text.slice(0, SHOWN_LENGTH)}…` : text,
    // Not every edit has words that could be copied.
    actions: text ? actions : [],
  });
}
