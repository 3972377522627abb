import { toastStore } from "@zorvy/design-system/core";
import type { EventCommandManager } from "@zorvy/document-crdt";
import { createMessages } from "@zorvy/i18n";
import { service } from "@zorvy/signals";
import { debounce } from "@zorvy/utils";
import { GrowingNotice } from "../offline/GrowingNotice.ts";
import { shortened } from "./tellOfReplacements.ts";

const { t } = createMessages({
  title: {
    ru: "Другой пользователь удалил строку или абзац, где вы писали",
    en: "Another user deleted the row or paragraph you were writing in",
    tr: "Başka bir kullanıcı, yazdığınız satırı veya paragrafı sildi",
    kk: "Басқа пайдаланушы сіз жазып жатқан жолды немесе абзацты жойды",
  },
  left: {
    ru: "Ваши слова остались: «{text}».",
    en: "Your words are still there: “{text}”.",
    tr: "Sözcükleriniz hâlâ yerinde: “{text}”.",
    kk: "Сіздің сөздеріңіз орнында қалды: «{text}».",
  },
});

/** By then whoever writes something else in the place of what he has deleted has begun to. */
const DELAY = 3000;

class LoneWordsNotice extends GrowingNotice {
  readonly id = "words-left-alone";
}

const loneWordsNotice = service(LoneWordsNotice);

/** From now on, tells the user where others have deleted all around what he was writing. Returns what ends that. */
export function tellOfLoneWords(manager: EventCommandManager): () => void {
  const tellSoon = debounce(() => tell(manager.takeLoneWords()), DELAY);
  const unsubscribe = manager.news.leftAlone(tellSoon);
  return () => {
    unsubscribe();
    tellSoon.cancel();
  };
}

function tell(texts: readonly string[]): void {
  if (!texts.length) return;
  toastStore.create({
    id: loneWordsNotice.id,
    feedback: "warning",
    title: t("title"),
    children: t("left", { text: shortened(loneWordsNotice.add(texts).join(" … ")) }),
    timeout: Infinity,
  });
}
