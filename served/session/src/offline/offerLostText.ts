import { toastStore } from "@zorvy/design-system/core";
import { excerptOf } from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";
import type { EditSummary } from "@zorvy/instructions";
import { logger, service } from "@zorvy/signals";
import { describeEdit, describeWriting } from "./describeEdit.ts";
import { GrowingNotice } from "./GrowingNotice.ts";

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

/** The notice of edits that have no words to be copied. It passes like others. */
class RefusalNotice extends GrowingNotice {
  readonly id = "refused-edits";
}

const refusalNotice = service(RefusalNotice);

interface OfferOptions {
  /** The edits that the text belongs to, or that had none. The notice says which they were. */
  readonly edits?: readonly EditSummary[];
  /** Is told when the text isn't needed any more. */
  readonly onDone?: () => void;
  /** What an earlier offer has returned, whose text has gone on. */
  readonly id?: string | undefined;
}

/** Tells the user that something could not be put into the document, and lets him copy its text if it has any. */
export function offerLostText(text: string, { edits = [], onDone = () => {}, id }: OfferOptions = {}): string {
  const copy = async () => {
    try {
      await navigator.clipboard.writeText(text);
      onDone();
    } catch (error) {
      logger.warn("The text of unsent edits could not be copied", "offline", { error });
      offerLostText(text, { edits, onDone });
    }
  };
  const actions = [
    { text: t("copy"), testId: "copy-lost-text", onClick: () => void copy() },
    { text: t("discard"), onClick: onDone },
  ];
  // Where there is no text, the notice says below why that is.
  const told = text ? edits.map((edit): EditSummary => ({ cause: "other", ...edit })) : edits;
  const described = [...new Set(told.flatMap((edit) => describeEdit(edit) ?? []))];
  const lost = text ? described : refusalNotice.add(described);
  const title = lost.length === 1 ? lost[0]! : (text && describeWriting(edits)) || t("title");
  const content = text || [...(lost.length > 1 ? lost.map((edit) => `${edit}.`) : []), t("conflict")].join(" ");
  return toastStore.create({
    // Words that are still to be copied stay when others are lost.
    id: id ?? (text ? undefined : refusalNotice.id),
    feedback: text ? "danger" : "warning",
    title,
    children: excerptOf(content, id !== undefined),
    // Not every edit has words that could be copied.
    actions: text ? actions : [],
  });
}
