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
  conflict: {
    ru: "Их нельзя совместить с изменениями другого пользователя.",
    en: "They can’t be combined with another user’s changes.",
    tr: "Başka bir kullanıcının değişiklikleriyle bir arada olamıyorlar.",
    kk: "Оларды басқа пайдаланушының өзгерістерімен біріктіру мүмкін емес.",
  },
  copy: { ru: "Скопировать текст", en: "Copy text", tr: "Metni kopyala", kk: "Мәтінді көшіру" },
  discard: { ru: "Удалить", en: "Delete", tr: "Sil", kk: "Жою" },
});

const SHOWN_LENGTH = 200;

interface OfferOptions {
  /** Is told when the text isn't needed any more. */
  readonly onDone?: () => void;
  /** What an earlier offer has returned, whose text has gone on. */
  readonly id?: string | undefined;
}

/** Lets the user copy what could not be put into the document. Without a text he is only told. */
export function offerLostText(text: string, { onDone = () => {}, id }: OfferOptions = {}): string {
  const copy = async () => {
    try {
      await navigator.clipboard.writeText(text);
      onDone();
    } catch (error) {
      logger.warn("The text of unsent edits could not be copied", "offline", { error });
      offerLostText(text, { onDone });
    }
  };
  const actions = [
    { text: t("copy"), testId: "copy-lost-text", onClick: () => void copy() },
    { text: t("discard"), onClick: onDone },
  ];
  return toastStore.create({
    // Words that are still to be copied stay when others are lost.
    id: id ?? (text ? undefined : "lost-edits-toast"),
    feedback: "danger",
    title: t("title"),
    children: text.length > SHOWN_LENGTH ? `${text.slice(0, SHOWN_LENGTH)}…` : text || t("conflict"),
    // Not every edit has words that could be copied.
    actions: text ? actions : [],
  });
}
