import type { EventCommandManager, WordsBeside } from "@zorvy/document-crdt";
import { createMessages } from "@zorvy/i18n";
import { debounce } from "@zorvy/utils";
import { PlacesNotice, quoted } from "./PlacesNotice.ts";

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
  places: {
    ru: "Таких мест: {count}.",
    en: "Places like this: {count}.",
    tr: "Böyle yerlerin sayısı: {count}.",
    kk: "Мұндай орындар саны: {count}.",
  },
});

/** By then all have written their words to the end, and what has come after a time without a network is there. */
const DELAY = 3000;
const SHOWN_TEXTS = 3;

/**
 * From now on, tells the user where others have replaced the same words as he, so that the new ones of both stand side by side. Returns what
 * ends that.
 */
export function tellOfReplacements(manager: EventCommandManager): () => void {
  const notice = new PlacesNotice<WordsBeside>(manager, {
    id: "replaced-together",
    describe: (places) => ({ title: t("title"), children: describe(places) }),
    holds: ({ range }) => range !== undefined,
    show: (words) => manager.showWords(words),
  });
  const tellSoon = debounce(() => notice.tell(manager.takeReplacements()), DELAY);
  const unsubscribe = [manager.news.replacedTogether(tellSoon), notice.follow()];
  return () => {
    for (const stop of unsubscribe) stop();
    tellSoon.cancel();
  };
}

function describe(places: readonly WordsBeside[]): string {
  const all = [...new Set(places.map(({ text }) => text))];
  const shown = all.slice(0, SHOWN_TEXTS).map(quoted);
  const both = `${t("both", { texts: shown.join(", ") })}${all.length > shown.length ? "…" : "."}`;
  return places.length > 1 ? `${both} ${t("places", { count: places.length })}` : both;
}
