import { toastStore } from "@zorvy/design-system/core";
import type { EventCommandManager } from "@zorvy/document-crdt";
import { createMessages } from "@zorvy/i18n";
import { service } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";
import { GrowingNotice } from "../offline/GrowingNotice.ts";

const { t } = createMessages({
  title: {
    ru: "Вы и другой пользователь заменили одно и то же",
    en: "You and another user replaced the same words",
    tr: "Siz ve başka bir kullanıcı aynı sözcükleri değiştirdiniz",
    kk: "Сіз бен басқа пайдаланушы бір сөздерді ауыстырдыңыз",
  },
  both: {
    ru: "Теперь в тексте стоят оба варианта. Другой пользователь написал: {texts}",
    en: "The text has both versions now. The other user wrote {texts}",
    tr: "Metinde şimdi iki sürüm de var. Diğer kullanıcının yazdığı: {texts}",
    kk: "Енді мәтінде екі нұсқа да тұр. Басқа пайдаланушы жазғаны: {texts}",
  },
  quoted: { ru: "«{text}»", en: "“{text}”", tr: "“{text}”", kk: "«{text}»" },
});

/** By then all have written their words to the end, and what has come after a time without a network is there. */
const DELAY = 3000;
const SHOWN_TEXTS = 3;
const SHOWN_LENGTH = 40;

/** Whoever was away while it came has to look at it, too, so it stays. */
class ReplacementNotice extends GrowingNotice {
  readonly id = "replaced-together";
}

const replacementNotice = service(ReplacementNotice);

/**
 * From now on, tells the user where others have replaced the same words as he, so that the new ones of both stand side by side. Returns what
 * ends that.
 */
export function tellOfReplacements(manager: EventCommandManager): () => void {
  let stopTimer = () => {};
  const unsubscribe = manager.replacedTogether(() => {
    stopTimer();
    stopTimer = startTimer(() => tell(manager.takeReplacements()), DELAY);
  });
  return () => {
    unsubscribe();
    stopTimer();
  };
}

function tell(texts: readonly string[]): void {
  if (!texts.length) return;
  const all = replacementNotice.add(texts);
  const shown = all.slice(0, SHOWN_TEXTS).map((text) => t("quoted", { text: shortened(text) }));
  toastStore.create({
    id: replacementNotice.id,
    feedback: "warning",
    title: t("title"),
    children: `${t("both", { texts: shown.join(", ") })}${all.length > shown.length ? "…" : "."}`,
    timeout: Infinity,
  });
}

function shortened(text: string): string {
  return text.length > SHOWN_LENGTH ? `${text.slice(0, SHOWN_LENGTH)}…` : text;
}
