/*
 * Shows a notice with the beginning of a text, while its button copies the whole text. The notice
 * has no time limit, and a failed copy leads to a new one.
 */
import { toastStore } from "@zorvy/design-system/core";
import { createMessages } from "@zorvy/i18n";
import { logger } from "@zorvy/signals";
import { shortenText } from "./shortenText.ts";

const { t } = createMessages({
  title: {
    ru: "Напечатанное не попало в документ",
    en: "What you typed isn’t in the document",
    tr: "Yazdıklarınız belgeye eklenmedi",
    kk: "Терген мәтініңіз құжатқа қосылмады",
  },
  copy: { ru: "Скопировать текст", en: "Copy text", tr: "Metni kopyala", kk: "Мәтінді көшіру" },
});

/** Shows a notice with typed text that couldn't be inserted into the document, and a button for copying it. */
export function showUninsertedText(text: string): void {
  const copy = () =>
    navigator.clipboard.writeText(text).catch((error) => {
      logger.warn("The typed text could not be copied", "desktop", { error });
      // Offers the text again, so that a refused clipboard write doesn't end the chance to copy
      // it.
      showUninsertedText(text);
    });
  toastStore.create({
    feedback: "warning",
    title: t("title"),
    children: shortenText(text),
    timeout: Infinity,
    actions: [{ text: t("copy"), testId: "copy-typed-text", onClick: () => void copy() }],
  });
}
